#include "meta/player/ui/PlayerCards.h"

#include "engine/text/Markup.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/player/PlayerProfile.h"
#include "meta/safety/SafetyPopups.h"
#include "meta/shell/widgets/EmblemOverlay.h"
#include "meta/shell/widgets/FrameBadge.h"
#include "meta/teams/ChatBlockHandler.h"
#include "meta/teams/TeamManager.h"
#include "meta/teams/ui/TeamMembers.h"
#include "meta/teams/ui/TeamPopups.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/contracts/INimbraAlbum.h"
#include "shared/ui/popups/ConfirmationPopup.h"

namespace game::player {

using ui::PopupHost;

static teams::TeamManager::Callback WhateverTheAnswer(Action<> action) {
    return [action](auto&&...) {
        if (action) action();
    };
}

void PlayerCardPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_reportButton, m_kickButton, m_promoteButton);
    STORED(m_kickTitleKey, m_kickMessageKey, m_promoteTitleKey, m_promoteMessageKey);
}

// The card may be gone before the question is answered, so the answer holds what it needs.
void PlayerCardPopup::AskToKick(Action<> onAnswer) {
    Ref<teams::TeamManager> manager = m_teamManager;
    ui::ConfirmationPopup::Show(m_kickTitleKey, m_kickMessageKey, [manager, member = m_member, onAnswer] {
        manager->KickMember(*member, WhateverTheAnswer(onAnswer));
    });
}

void PlayerCardPopup::AskToPromote(Action<> onAnswer) {
    Ref<teams::TeamManager> manager = m_teamManager;
    ui::ConfirmationPopup::Show(m_promoteTitleKey, m_promoteMessageKey, [manager, member = m_member, onAnswer] {
        manager->PromoteMember(*member, WhateverTheAnswer(onAnswer));
    });
}

// --- PlayerProfilePopup

void PlayerProfilePopup::Describe(Fields& f) {
    PlayerCardPopup::Describe(f);
    STORED(m_name, m_badge, m_showTeamButton, m_blockButton, m_unblockButton, m_emblemContainer, m_emblemImage);
    STORED(m_userBlocked, m_userUnBlocked);
    f.Operation("ReportPlayer", this, &PlayerProfilePopup::ReportPlayer);
    f.Operation("ShowTeam", this, &PlayerProfilePopup::ShowTeam);
    f.Operation("KickPlayer", this, &PlayerProfilePopup::KickPlayer);
    f.Operation("PromotePlayer", this, &PlayerProfilePopup::PromotePlayer);
    f.Operation("BlockPlayer", this, &PlayerProfilePopup::BlockPlayer);
    f.Operation("UnblockPlayer", this, &PlayerProfilePopup::UnblockPlayer);
}

void PlayerProfilePopup::Setup(const Player& player) {
    m_nickName = player.name;
    m_tag = player.tag;
    m_member = player.member;
    FindTeam(player);
    if (!m_member && m_team) m_member = m_team->FindMember(m_tag);

    bool isLocal = m_tag == m_playerProfile->GetPlayerTag();
    m_name->SetText(player.name);
    ShowAvatar(player, isLocal);
    ShowButtons(player, isLocal);
    FitPanelToButtons();
}

void PlayerProfilePopup::FindTeam(const Player& player) {
    if (player.ownTeam)
        m_team = m_teamManager->MyTeam();
    else if (m_member && !player.teamId.empty())
        m_teamManager->GetTeam(player.teamId, [self = Ref(this)](const Ref<records::Team>& team) {
            if (self) self->m_team = team;
        });
}

void PlayerProfilePopup::ShowAvatar(const Player& player, bool isLocal) {
    auto badge = m_badgeSpriteMapping->GetPlayerBadge(player.avatar);
    auto extras = m_member ? New<records::BadgeDataExtra>(m_member->avatarFrameType, m_member->rankId, badge)
                           : New<records::BadgeDataExtra>(player.avatarFrameType, player.rankId, badge);
    auto emblem = m_member ? m_member->badge : player.badge;
    if (isLocal) {
        extras = m_playerProfile->GetBadgeDataExtra(badge);
        emblem = m_albumEmblemService ? m_albumEmblemService->GetEquippedBadgeId() : "";
    }
    m_badge->SetBadge(badge, extras);
    shell::EmblemOverlay::Refresh(m_emblemContainer, m_emblemImage, emblem, m_emblemSpriteMapping,
                                  m_nimbraAlbumDataProvider);
}

void PlayerProfilePopup::ShowButtons(const Player& player, bool isLocal) {
    auto ownTeam = m_teamManager->MyTeam();
    bool isTeamMate = player.ownTeam && m_member && !isLocal;
    bool mayManage = isTeamMate && player.fromMemberList && ownTeam && ownTeam->LocalPlayerIsLeader();
    bool isBlocked = isTeamMate && m_teamManager->ChatBlockHandler()->IsBlocked(*m_member);
    m_reportButton->SetActive(!isLocal);
    m_showTeamButton->SetActive(m_member && !player.ownTeam);
    m_promoteButton->SetActive(mayManage);
    m_kickButton->SetActive(mayManage && m_member->role != records::Role::leader);
    m_blockButton->SetActive(isTeamMate && !isBlocked);
    m_unblockButton->SetActive(isBlocked);
}

// The template has room for two rows of two buttons.
void PlayerProfilePopup::FitPanelToButtons() {
    constexpr float ROW_HEIGHT = 148;
    auto buttons = m_reportButton->Parent();
    auto shown = std::ranges::count_if(buttons->Children(), [](auto& button) { return button->IsActiveSelf(); });
    Vec2 unused(0, ROW_HEIGHT * static_cast<float>(2 - (shown + 1) / 2));
    for (auto& box : {buttons, buttons->Parent()}) box->Rect().SetSizeDelta(box->Rect().SizeDelta() - unused);
}

void PlayerProfilePopup::ReportPlayer() {
    PopupHost::Show<safety::ReportPlayerPopup>()->Setup(m_nickName, m_tag, m_team ? m_team->teamId : "");
    Close();
}

void PlayerProfilePopup::ShowTeam() {
    if (!m_team) return;
    PopupHost::CloseAllIfVisible<teams::TeamInfoPopup>();
    PopupHost::Show<teams::TeamInfoPopup>()->ShowTeamBanner(m_team, /*enableOverlay=*/true, /*disableJoin=*/false);
    Close();
}

void PlayerProfilePopup::KickPlayer() {
    AskToKick();
    Close();
}

void PlayerProfilePopup::PromotePlayer() {
    AskToPromote();
    Close();
}

void PlayerProfilePopup::BlockPlayer() {
    m_teamManager->ChatBlockHandler()->BlockMember(*m_member);
    PopupHost::ShowFloatingText(m_userBlocked, {{"name", MarkedText::Escape(m_member->name)}});
    Close();
}

void PlayerProfilePopup::UnblockPlayer() {
    m_teamManager->ChatBlockHandler()->UnBlockMember(*m_member);
    PopupHost::ShowFloatingText(m_userUnBlocked, {{"name", MarkedText::Escape(m_member->name)}});
    Close();
}

// --- PlayerInfoPopup

void PlayerInfoPopup::Describe(Fields& f) {
    PlayerCardPopup::Describe(f);
    STORED(m_playerTemplate, m_memberBlockFrame);
    f.Operation("OnKickClicked", this, &PlayerInfoPopup::OnKickClicked);
    f.Operation("OnPromoteClicked", this, &PlayerInfoPopup::OnPromoteClicked);
}

void PlayerInfoPopup::Setup(const Ref<records::Team>& team, const Ref<records::Member>& member) {
    m_team = team;
    m_member = member;
    if (!m_player) {
        m_player = Instantiate(m_playerTemplate, m_memberBlockFrame, m_diContainer);
        auto& rect = m_player->Owner()->Rect();
        rect.SetAnchors({0, 0}, {1, 1});
        rect.SetSizeDelta({});
        rect.SetAnchoredPosition({});
    }
    m_player->SetMemberInfo(*member, /*position=*/-1, IsLocalPlayer());
    if (m_reportButton) m_reportButton->SetActive(false);
    m_kickButton->SetActive(MayManageMember());
    m_promoteButton->SetActive(MayManageMember());
}

bool PlayerInfoPopup::IsLocalPlayer() const {
    auto local = m_team->LocalPlayer();
    return local && local->playerTag == m_member->playerTag;
}

bool PlayerInfoPopup::MayManageMember() const {
    auto ownTeam = m_teamManager->MyTeam();
    return m_team && ownTeam && ownTeam->tag == m_team->tag && !IsLocalPlayer() && m_team->LocalPlayerIsLeader();
}

void PlayerInfoPopup::OnKickClicked() {
    if (MayManageMember()) AskToKick({static_cast<Popup*>(this), &Popup::Close});
}

void PlayerInfoPopup::OnPromoteClicked() {
    if (MayManageMember()) AskToPromote({static_cast<Popup*>(this), &Popup::Close});
}

COMPONENT(PlayerProfilePopup);
COMPONENT(PlayerInfoPopup);

}  // namespace game::player
