// Shows the player's own avatar with an emblem: to admire one that can be won, and to choose one that was.
#pragma once
#include "events/kinds/album/AlbumBook.h"
#include "framework/ui/controls/PopupControlBase.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/Forward.h"
#include "shared/contracts/IHomePopups.h"

namespace game::events::album {

class AlbumEmblemService;
class NimbraAlbumEmblemSpriteMapping;

class NimbraAlbumPlayerAvatarEmblemPreview : public Component {
public:
    void Describe(Fields& f) override;
    void SetPlayer(const std::string& name, int avatarId,
                   const Ref<Sprite>& emblem);  // Null leaves the emblem as it is.

private:
    Ref<RichText> m_playerNameText;
    Ref<ui::FrameBadgeBase> m_playerBadge;
    Ref<Image> m_emblemImage;
    Inject<records::IBadgeSpriteMapping> m_badges;
};

class NimbraAlbumEmblemPreviewPopup : public ui::PopupModelControlBase<NimbraAlbumGrandPrizeModel> {
public:
    void Describe(Fields& f) override;

protected:
    void OnModelUpdate(const Ref<NimbraAlbumGrandPrizeModel>& model) override;

private:
    Ref<Image> m_emblemImage;
    Ref<ui::LocalizedRichText> m_titleText, m_descriptionText;
    Ref<NimbraAlbumPlayerAvatarEmblemPreview> m_playerAvatarEmblemPreview;
    ui::LocalizationKey m_titleKey{"EVENTS/NIMBRA_ALBUM_GENERIC/EmblemPreviewTitle"},
        m_descriptionKey{"EVENTS/NIMBRA_ALBUM_GENERIC/EmblemPreviewSubtitle"},
        m_grandTitleKey{"EVENTS/NIMBRA_ALBUM_GENERIC/GrandEmblemTitle"},
        m_grandDescriptionKey{"EVENTS/NIMBRA_ALBUM_GENERIC/GrandEmblemSubtitle"};
    Inject<contracts::IPlayerProfile> m_playerProfile;
};

// --- choosing one

class EmblemSelectionItemView : public Component {
public:
    void Describe(Fields& f) override;
    // An empty id leaves the place empty. Without an action, the emblem is locked.
    void Show(const std::string& badgeId, const Ref<Sprite>& sprite, Action<> onChosen);
    void SetSelected(bool selected);

    const std::string& BadgeId() const { return m_badgeId; }

private:
    std::string m_badgeId;
    Ref<Image> m_emblemImage;
    Ref<Entity> m_selectedIndicator, m_lockedIndicator;
    Ref<Button> m_button;
};

class NimbraAlbumEmblemSelectionPopup : public ui::PopupControlBase, public contracts::IEmblemSelectionPopup {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

private:
    static constexpr std::size_t LeastPlaces = 20;

    void Add(const std::string& badgeId, bool isOwned);
    void Choose(const std::string& badgeId);

    Ref<EmblemSelectionItemView> m_itemTemplate;
    Ref<Entity> m_itemContainer;
    std::vector<Ref<EmblemSelectionItemView>> m_items;
    Inject<AlbumEmblemService> m_emblems;
    Inject<NimbraAlbumEmblemSpriteMapping> m_sprites;
    Inject<NimbraAlbumDataProvider> m_dataProvider;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
};

}  // namespace game::events::album
