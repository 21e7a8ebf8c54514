// The cards of other players: the profile of anybody, and a team member's row with the leader's buttons.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"
#include "shared/contracts/IHomePopups.h"

namespace game::shell {
class FrameBadge;
}

namespace game::teams {
class TeamManager;
class TeamMemberBlock;
}  // namespace game::teams

namespace game::player {

class PlayerProfile;

class PlayerCardPopup : public ui::Popup {  // Holds what both cards share.
public:
    void Describe(Fields& f) override;

protected:
    // These ask for a confirmation first. The action runs when the server has answered.
    void AskToKick(Action<> onAnswer = {});
    void AskToPromote(Action<> onAnswer = {});

    Ref<Entity> m_reportButton, m_kickButton, m_promoteButton;
    Ref<records::Member> m_member;
    Ref<records::Team> m_team;
    Inject<teams::TeamManager> m_teamManager;

private:
    std::string m_kickTitleKey, m_kickMessageKey, m_promoteTitleKey, m_promoteMessageKey;
};

class PlayerProfilePopup : public PlayerCardPopup, public contracts::IPlayerProfilePopup {
public:
    void Describe(Fields& f) override;
    void Setup(const Player& player) override;  // A member of the own team may be left out, and is then found by tag.

    void ReportPlayer();
    void ShowTeam();
    void KickPlayer();
    void PromotePlayer();
    void BlockPlayer();
    void UnblockPlayer();

private:
    void ShowAvatar(const Player& player, bool isLocal);
    void FindTeam(const Player& player);
    void ShowButtons(const Player& player, bool isLocal);
    void FitPanelToButtons();

    Ref<RichText> m_name;
    Ref<shell::FrameBadge> m_badge;
    Ref<Entity> m_showTeamButton, m_blockButton, m_unblockButton, m_emblemContainer;
    Ref<Image> m_emblemImage;
    std::string m_userBlocked, m_userUnBlocked;
    std::string m_nickName, m_tag;

    Inject<PlayerProfile> m_playerProfile;
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
    Inject<contracts::IAlbumEmblemService> m_albumEmblemService{Optional};
    Inject<contracts::INimbraAlbumEmblemSpriteMapping> m_emblemSpriteMapping{Optional};
    Inject<contracts::INimbraAlbumDataProvider> m_nimbraAlbumDataProvider{Optional};
};

class PlayerInfoPopup : public PlayerCardPopup {
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<records::Team>& team, const Ref<records::Member>& member);

    void OnKickClicked();
    void OnPromoteClicked();

private:
    bool IsLocalPlayer() const;
    bool MayManageMember() const;

    Ref<teams::TeamMemberBlock> m_playerTemplate, m_player;
    Ref<Entity> m_memberBlockFrame;
};

}  // namespace game::player
