#include "meta/teams/ui/TeamPopups.h"

#include "engine/scene/Scene.h"
#include "engine/text/Markup.h"
#include "engine/ui/LayoutGroup.h"
#include "framework/data/StoredFields.h"
#include "framework/data/StringUtils.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/popups/UIAnimSequencePlayer.h"
#include "meta/choices/TeamCountryMapping.h"
#include "meta/shell/widgets/FrameBadge.h"
#include "meta/teams/ChatBlockHandler.h"
#include "meta/teams/TeamManager.h"
#include "meta/teams/ui/LeaderPopups.h"
#include "meta/teams/ui/TeamJoinHandler.h"
#include "meta/teams/ui/TeamMembers.h"
#include "meta/teams/ui/TeamNavigation.h"
#include "platform/sdk/FeatureEligibilityHelper.h"
#include "shared/bases/PlayerProfileBase.h"
#include "shared/contracts/IHomePopups.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/signals/TutorialSignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/popups/ConfirmationPopup.h"

namespace game::teams {
namespace {

using data::StringUtils;
using records::Member;
using ui::PopupHost;

void SetValue(const Ref<RichText>& label, const std::string& text) {
    if (label) label->SetText(text);
}

int64_t TeamScore(const Team& team) {
    int64_t score = 0;
    for (auto& member : team.members) score += member->sagaLevel;
    return score;
}

}  // namespace

// --- The banner

void TeamInfo::Describe(Fields& f) {
    STORED(m_countryMapping, m_teamName, m_teamDescription, m_teamTag, m_memberCount, m_requiredLevel, m_weeklyHelps,
           m_teamScore, m_teamType, m_teamRegion, m_badge, m_leaveButton, m_joinButton, m_editButton);
    f.Operation("InfoButton", this, &TeamInfo::InfoButton);
}

bool TeamInfo::IsOwnTeam(const Team& team) const {
    return m_teamManager->HasTeam() && m_teamManager->OwnTeam->tag == team.tag;
}

void TeamInfo::ShowTeamBanner(const Team& team) {
    SetValue(m_teamName, StringUtils::ValidateString(team.name));
    SetValue(m_teamDescription, StringUtils::ValidateString(team.description));
    SetValue(m_teamTag, team.tag);
    SetValue(m_memberCount, MemberCountText(team));
    SetValue(m_requiredLevel, std::to_string(team.requiredPlayerLevel));
    SetValue(m_weeklyHelps, std::to_string(team.GetWeeklyHelpsSum()));
    SetValue(m_teamScore, std::to_string(TeamScore(team)));
    if (m_teamRegion) m_teamRegion->SetText(m_countryMapping->GetLocalizationKey(team.country, /*showAny=*/false));
    bool isOpen = team.type == records::TeamType::open;
    if (m_teamType) m_teamType->SetText(isOpen ? TeamManager::OpenTeamType : TeamManager::ClosedTeamType);
    if (m_badge) m_badge->SetTeamBadge(team.emblem);

    bool isOwn = IsOwnTeam(team);
    runtime::Show(m_leaveButton, isOwn);
    runtime::Show(m_joinButton, !isOwn);
    runtime::Show(m_editButton, isOwn && m_teamManager->OwnTeam->LocalPlayerIsLeader());
}

void TeamInfo::InfoButton() { PopupHost::Show<TeamInfoPopup>(); }

void TeamInfoPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_backgroundOverlay, m_spinner, m_memberList, m_memberTemplate, m_joinHandler);
    f.Operation("JoinTeam", this, &TeamInfoPopup::JoinTeam);
    f.Operation("LeaveTeam", this, &TeamInfoPopup::LeaveTeam);
    f.Operation("EditTeam", this, &TeamInfoPopup::EditTeam);
}

void TeamInfoPopup::OnStart() {
    Popup::OnStart();
    if (!m_team) ShowTeamBanner(m_teamManager->OwnTeam, /*enableOverlay=*/false, /*disableJoin=*/false);
}

void TeamInfoPopup::ShowTeamBanner(const Ref<Team>& team, bool enableOverlay, bool disableJoin) {
    if (!team) return;
    m_team = team;
    m_spinner->SetActive(false);
    m_backgroundOverlay->SetActive(enableOverlay);
    m_backgroundOverlay->SetFirstSibling();
    auto banner = Find<TeamInfo>();
    banner->ShowTeamBanner(*team);
    if (auto& join = banner->JoinButton()) {
        if (m_coreProgress->CurrentSagaLevel() < m_gameParameters->Data()->TeamRequiredSagaLevel)
            join->SetActive(false);
        m_joinHandler->ShowJoinState(*team, join);
        join->Parent()->SetActive(!disableJoin &&
                                  (m_teamManager->HasTeam() || sdk::FeatureEligibilityHelper::IsEligibleText()));
    }
    UpdateMemberList();
}

void TeamInfoPopup::UpdateMemberList() {
    TeamMemberBlock::OnClick onClick;
    if (m_gameParameters->Data()->PlayerSafetyEnabled) onClick = {this, &TeamInfoPopup::ShowProfile};
    TeamMemberBlock::FillList(m_memberList, m_memberTemplate, m_diContainer, *m_team, m_teamManager->OwnTag(), onClick);
}

void TeamInfoPopup::ShowProfile(const Ref<Member>& member) {
    bool isOwn = Find<TeamInfo>()->IsOwnTeam(*m_team);
    if (auto popup = PopupHost::Show<contracts::IPlayerProfilePopup>())
        popup->Setup({.name = member->name,
                      .avatar = member->avatar,
                      .tag = member->playerTag,
                      .ownTeam = isOwn,
                      .member = member,
                      .fromMemberList = isOwn,
                      .teamId = m_team->teamId});
}

void TeamInfoPopup::JoinTeam() {
    if (m_team) m_joinHandler->JoinTeam(m_team, {this, &TeamInfoPopup::OnJoined});
}

void TeamInfoPopup::OnJoined(const TeamRequest::Response& response) {
    if (response.Success()) return Close();
    m_joinHandler->ShowJoinState(*m_team, Find<TeamInfo>()->JoinButton());
}

void TeamInfoPopup::LeaveTeam() { m_joinHandler->LeaveTeam({this, &TeamInfoPopup::OnLeft}); }

void TeamInfoPopup::OnLeft(const TeamRequest::Response& response) {
    if (!response.Success()) return;
    // A player who has been in a team does not need the announcement.
    m_playerProfile->Unlock(bases::PlayerProfileBase::UnlockType::Teams, 0);
    Close();
}

void TeamInfoPopup::EditTeam() {
    PopupHost::Show<EditTeamPopup>();
    Close();
}

// --- The menu of a member

void TeamMiniPopup::Describe(Fields& f) {
    ToolTip::Describe(f);
    STORED(ButtonKick, ButtonPromote, ButtonReport, ButtonBlock, ButtonUnBlock);
    f.Operation("Kick", this, &TeamMiniPopup::Kick);
    f.Operation("Promote", this, &TeamMiniPopup::Promote);
    f.Operation("Report", this, &TeamMiniPopup::Report);
    f.Operation("Block", this, &TeamMiniPopup::Block);
    f.Operation("UnBlock", this, &TeamMiniPopup::UnBlock);
}

void TeamMiniPopup::OnEnabled() {
    m_subscription = m_teamManager->RaiseTeamUpdated().Add(static_cast<ToolTip*>(this), &ToolTip::Close);
}

void TeamMiniPopup::OnDisabled() { m_subscription.Dispose(); }

void TeamMiniPopup::Setup(const Ref<Member>& member, TeamContext context, Action<> reportCallback,
                          Action<> /*kickCallback*/, Action<> /*promoteCallback*/, Action<> blockAction,
                          Action<> unBlockAction) {
    m_member = member;
    m_reportCallback = std::move(reportCallback);
    m_blockCallback = std::move(blockAction);
    m_unBlockCallback = std::move(unBlockAction);
    bool leads = m_teamManager->HasTeam() && m_teamManager->OwnTeam->LocalPlayerIsLeader();
    ButtonKick->SetActive(leads);
    ButtonPromote->SetActive(context == TeamContext::MemberList && leads && member->role != records::Role::leader);
    ButtonReport->SetActive(context == TeamContext::Chat);
    SetBlockButtons(*member);
}

void TeamMiniPopup::SetBlockButtons(const Member& member) {
    bool isBlocked = m_teamManager->ChatBlockHandler()->IsBlocked(member);
    ButtonBlock->SetActive(!isBlocked);
    ButtonUnBlock->SetActive(isBlocked);
}

void TeamMiniPopup::Confirm(const char* title, const char* message,
                            void (TeamManager::*request)(const Member&, TeamRequest::Callback)) {
    Close();
    ui::ConfirmationPopup::Show(title, message, [=, manager = Ref<TeamManager>(m_teamManager), member = m_member] {
        ((*manager).*request)(*member, {});
    });
}

void TeamMiniPopup::Kick() { Confirm("TEAMS/kickTitle", "TEAMS/kickConfirm", &TeamManager::KickMember); }

void TeamMiniPopup::Promote() { Confirm("TEAMS/promoteTitle", "TEAMS/promoteConfirm", &TeamManager::PromoteMember); }

void TeamMiniPopup::Report() {
    Close();
    if (m_reportCallback) m_reportCallback();
}

void TeamMiniPopup::Block() {
    Close();
    m_teamManager->ChatBlockHandler()->BlockMember(*m_member);
    Announce(m_blockCallback, "TEAMS/userBlocked");
}

void TeamMiniPopup::UnBlock() {
    Close();
    m_teamManager->ChatBlockHandler()->UnBlockMember(*m_member);
    Announce(m_unBlockCallback, "TEAMS/userUnblocked");
}

void TeamMiniPopup::Announce(const Action<>& callback, const char* messageKey) {
    if (callback) callback();
    PopupHost::ShowFloatingText(messageKey, {{"name", MarkedText::Escape(m_member->name)}});
}

// --- The announcement

void TeamsUnlockedPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_overlay, m_finger);
    f.Operation("StartSequence", this, &TeamsUnlockedPopup::StartSequence);
}

void TeamsUnlockedPopup::Setup(Action<> sequenceCompletedCallback) {
    Signals::Send(contracts::TutorialStepEvent{"MetaFeature", "TeamsUnlocked", 0});
    m_sequenceCompletedCallback = std::move(sequenceCompletedCallback);
    m_navigationState = SequencePhase::Popup;
    m_teamButton = Scenes::Find<TeamNavigationButton>();
    if (!m_teamButton) return;
    m_teamButtonParent = m_teamButton->Owner()->Parent();
    m_teamParentLayout = m_teamButtonParent->Find<HorizontalLayout>();
    m_teamButtonSiblingIndex = m_teamButton->Owner()->SiblingIndex();
}

void TeamsUnlockedPopup::StartSequence() {
    if (m_navigationState != SequencePhase::Popup) return;
    if (IsAppearing()) {  // The panel cannot leave before it has arrived.
        RaiseAppeared().Add(this, &TeamsUnlockedPopup::StartSequence);
        return;
    }
    m_navigationState = SequencePhase::TeamButton;
    if (!m_teamButton) return AdvanceFTUE();
    AnimSequencePlayer()->Play("TeamsUnlockedPoint", /*resetAfterPlay=*/false);
    m_teamParentLayout->SetEnabled(false);
    m_teamButton->SetDivisoryImageParent(m_teamButtonParent);
    m_teamButton->Owner()->SetParent(m_overlay, Keep::World);
    m_advanceTeam = m_teamButton->AddClickListener({this, &TeamsUnlockedPopup::OnTeamButtonPressed});
    m_teamButton->SetInteractable(true);
    m_finger->SetPosition(m_teamButton->Owner()->Rect().World().Center());
    m_finger->SetActive(true);
}

void TeamsUnlockedPopup::OnTeamButtonPressed() {
    ReturnTeamButton();
    if (auto page = Scenes::Find<TeamNavigation>()) page->ShowTeamJoinView(true);
    AdvanceFTUE();
}

void TeamsUnlockedPopup::AdvanceFTUE() {
    m_finger->SetActive(false);
    m_navigationState = SequencePhase::Done;
    CloseImmediate();
}

void TeamsUnlockedPopup::ReturnTeamButton() {
    m_advanceTeam.Dispose();
    if (!m_teamButton || m_teamButton->Owner()->Parent() != m_overlay || !m_teamButtonParent) return;
    m_teamButton->Owner()->SetParent(m_teamButtonParent, Keep::World);
    m_teamButton->Owner()->SetSiblingIndex(m_teamButtonSiblingIndex);
    m_teamButton->SetDivisoryImageParent(m_teamButton->Owner());
    m_teamParentLayout->SetEnabled(true);
}

// The host can also close the popup by force. The bar must get its tab back then, and the waiting step must end.
void TeamsUnlockedPopup::OnDisappeared() {
    ReturnTeamButton();
    Popup::OnDisappeared();
    if (auto callback = std::exchange(m_sequenceCompletedCallback, {})) callback();
}

COMPONENT(TeamInfo);
COMPONENT(TeamInfoPopup);
COMPONENT(TeamMiniPopup);
COMPONENT(TeamsUnlockedPopup);
COMPONENT(TeamPopup);

}  // namespace game::teams
