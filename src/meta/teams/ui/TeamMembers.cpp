#include "meta/teams/ui/TeamMembers.h"

#include "audio/Core.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/data/StringUtils.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "meta/player/PlayerProfile.h"
#include "meta/shell/widgets/EmblemOverlay.h"
#include "meta/shell/widgets/FrameBadge.h"
#include "meta/teams/TeamManager.h"
#include "meta/teams/ui/TeamPopups.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IHomePopups.h"
#include "shared/contracts/IProfileSources.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::events {
class SeasonPassEvent;
}

namespace game::teams {

using data::StringUtils;
using records::Member;

std::string MemberCountText(const Team& team) {
    return std::to_string(team.members.size()) + "/" + std::to_string(TeamManager::MaxMemberCount);
}

bool ShowsGoldenNames(contracts::IEventQuery& query) {
    auto event = query.GetEndedOrCurrentEvent<events::SeasonPassEvent>();
    auto pass = event && !query.HasEventEnded(event) ? event.As<contracts::ISeasonPassPurchase>() : nullptr;
    return pass && pass->ValueBasedInfo();
}

// --- The row

void TeamMemberBlock::FillList(const Ref<Entity>& root, const Ref<TeamMemberBlock>& rowTemplate,
                               const Ref<Container>& services, const Team& team, const std::string& localTag,
                               const OnClick& onClick) {
    root->ClearChildren();
    auto members = team.members;
    std::ranges::stable_sort(members, Member::TeamMemberComparer);
    for (int position = 0; auto& member : members) {
        auto row = Instantiate(rowTemplate, root, services);
        bool isLocal = !localTag.empty() && member->playerTag == localTag;
        row->SetMemberInfo(*member, ++position, isLocal);
        auto button = row->Find<Button>();
        if (!button) continue;
        if (onClick && !isLocal)
            button->OnClick().Add([onClick, member] { onClick(member); });
        else
            button->SetEnabled(false);
    }
}

void TeamMemberBlock::Describe(Fields& f) {
    STORED(m_name, m_helpsCount, m_levelCount, m_nimbraPeakTrophiesCount, Position, m_badge, m_leaderIcon, m_levelInfo,
           m_levelInfoNimbraPeak, m_emblemContainer, m_rowBackground, m_emblemImage, m_localPlayerBackground,
           m_otherPlayerBackground, m_goldenNameStateSwitcher);
}

void TeamMemberBlock::SetMemberInfo(const Member& member, int position, bool localPlayer) {
    m_name->SetText(StringUtils::ValidateString(member.name));
    m_helpsCount->SetText(std::to_string(member.livesSent));
    m_levelCount->SetText(std::to_string(member.sagaLevel));
    m_nimbraPeakTrophiesCount->SetText(std::to_string(member.nimbraPeakScore));
    m_leaderIcon->SetActive(member.role == records::Role::leader);
    ShowAvatar(member, localPlayer);
    m_rowBackground->SetSprite(localPlayer ? m_localPlayerBackground : m_otherPlayerBackground);
    if (m_levelInfo) m_levelInfo->SetActive(!member.IsPlayerInNimbraPeak());
    if (m_levelInfoNimbraPeak) m_levelInfoNimbraPeak->SetActive(member.IsPlayerInNimbraPeak());
    Position->Owner()->SetActive(position >= 1);
    Position->SetText(std::to_string(position));
    ShowGoldenName(member, localPlayer);
    m_level = member.playerLevel;
    m_medals = {member.medals};
    m_onContentUpdate();
}

void TeamMemberBlock::ShowAvatar(const Member& member, bool localPlayer) {
    auto badge = m_badgeSpriteMapping->GetPlayerBadge(member.avatar);
    m_badge->SetBadge(badge, New<records::BadgeDataExtra>(member.avatarFrameType, member.rankId, badge));
    m_badge->SetNimbraPeakCrown(member.nimbraPeakData.value_or(records::NimbraPeakPlayerData()));
    auto emblem = !localPlayer ? member.badge : m_albumEmblemService ? m_albumEmblemService->GetEquippedBadgeId() : "";
    shell::EmblemOverlay::Refresh(m_emblemContainer, m_emblemImage, emblem, m_emblemSpriteMapping,
                                  m_nimbraAlbumDataProvider);
}

void TeamMemberBlock::ShowGoldenName(const Member& member, bool localPlayer) {
    if (!m_goldenNameStateSwitcher || !ShowsGoldenNames(*m_eventQuery)) return;
    bool isGolden = localPlayer ? m_playerProfile->HasGoldenNameLocal()
                                : member.HasGoldenName(bases::ClientOperationManagerBase::ServerUtcTimeSeconds());
    m_goldenNameStateSwitcher->ChangeState(isGolden ? "Golden" : "Default");
}

// --- The tab

void MyTeamTab::Describe(Fields& f) {
    STORED(m_badge, m_teamName, m_memberCount, m_memberBlockExample, m_memberListRoot);
}

void MyTeamTab::OnEnabled() {
    Refresh();
    m_teamManager->Refresh();
    m_subscription = m_teamManager->RaiseTeamUpdated().Add(this, &MyTeamTab::Refresh);
}

void MyTeamTab::OnDisabled() { m_subscription.Dispose(); }

void MyTeamTab::Refresh() {
    if (!m_teamManager->HasTeam()) return;
    UpdateTeamDetails(*m_teamManager->OwnTeam);
    UpdateMemberList(*m_teamManager->OwnTeam);
}

void MyTeamTab::UpdateTeamDetails(const Team& team) {
    m_badge->SetTeamBadge(team.emblem);
    m_teamName->SetText(StringUtils::ValidateString(team.name));
}

void MyTeamTab::UpdateMemberList(const Team& team) {
    TeamMemberBlock::FillList(m_memberListRoot, m_memberBlockExample, m_diContainer, team, m_teamManager->OwnTag(),
                              {this, &MyTeamTab::OnMemberBlockClicked});
    m_memberCount->SetText(MemberCountText(team));
}

void MyTeamTab::OnMemberBlockClicked(const Ref<Member>& member) {
    if (auto parameters = m_gameParameters->Data(); parameters && parameters->PlayerSafetyEnabled) {
        if (auto popup = ui::PopupHost::Show<contracts::IPlayerProfilePopup>())
            popup->Setup({.name = member->name,
                          .avatar = member->avatar,
                          .tag = member->playerTag,
                          .ownTeam = true,
                          .member = member,
                          .fromMemberList = true});
    } else if (auto menu = ui::PopupHost::ShowToolTip<TeamMiniPopup>(member->playerTag)) {
        menu->Setup(member, TeamMiniPopup::TeamContext::MemberList);
    }
    audio::Core::PostEvent("ui/ui_select");
}

COMPONENT(TeamMemberBlock);
COMPONENT(MyTeamTab);

}  // namespace game::teams
