// The popup in which the player changes name, avatar, frame and emblem, and sees level and medals.
#pragma once
#include "engine/core/Curve.h"
#include "foundation/records/enums/SocialEnums.h"
#include "framework/ui/controls/PopupControlBase.h"
#include "shared/Forward.h"
#include "shared/contracts/IHomePopups.h"

namespace game::contracts {
class IAvatarFrameProvider;
}  // namespace game::contracts

namespace game::shell {
class FrameBadge;
}

namespace game::ui {
class ToggleSwitchAnimated;
class UIPlayerMedalsContainer;
}  // namespace game::ui

namespace game::player {

class PlayerProfile;

class EditProfilePopup : public ui::PopupControlBase, public contracts::IEditProfilePopup {
public:
    static constexpr int MinPlayerNameLength = 2;

    void Describe(Fields& f) override;
    void Init(const Ref<ui::PopupHost>& host, const Content& content) override;
    void OnEnabled() override;

    void SetNameLabels(const std::string& name);
    void SetupFramePreview();
    void RefreshEmblem();
    void OnEmblemSlotPressed();
    void OnLeaguesAvatarToggleSwitch(bool isOn);
    void EditPic();
    void RandomiseName();
    void Save();
    void ValidatePlayerName();
    void OnXpBarPressed();

private:
    void ShowAvatar(int id);
    void ShowLevel();
    int XpForNextLevel() const;
    Task<> RefreshEmblemWhenReadyAsync();

    Ref<shell::FrameBadge> m_profileBadge;
    Ref<RichText> m_profileName, m_playerLevelText;
    Ref<InputField> m_profileNameInput;
    Ref<Entity> m_profileNameInputEditImage, m_emblemSectionRoot;
    Ref<ui::UIPlayerMedalsContainer> m_medalsContainer;
    Ref<Image> m_playerProgressFill, m_framePreviewImage, m_emblemImage;
    Curve m_xpFillCurve;
    Ref<ui::ToggleSwitchAnimated> m_leaguesAvatarToggleSwitch;
    Ref<ui::CompositeStateSwitcher> m_leaguesFrameSelectionSwitcher;
    Ref<Button> m_emblemSlotButton;
    std::string m_errorNameTooShortKey;

    records::AvatarFrameType m_currentSelectedFrameType = records::AvatarFrameType::Default;
    Ref<contracts::IAvatarFrameProvider> m_leaguesAvatarFrameProvider;

    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
    Inject<PlayerProfile> m_playerProfile;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<Factory<contracts::IAvatarFrameProvider, records::AvatarFrameType>> m_avatarFramesProviderFactory;
    Inject<contracts::ILeaguesDataProvider> m_leaguesDataProvider;
    Inject<contracts::IAlbumEmblemService> m_albumEmblemService{Optional};
    Inject<contracts::INimbraAlbumEmblemSpriteMapping> m_emblemSpriteMapping{Optional};
    Inject<contracts::INimbraAlbumDataProvider> m_nimbraAlbumDataProvider{Optional};
};

}  // namespace game::player
