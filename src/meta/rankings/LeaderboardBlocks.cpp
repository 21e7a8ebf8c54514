#include "meta/rankings/LeaderboardBlocks.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/data/StringUtils.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "meta/player/PlayerProfile.h"
#include "meta/shell/widgets/EmblemOverlay.h"
#include "meta/shell/widgets/FrameBadge.h"
#include "meta/teams/TeamManager.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IHomePopups.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/INimbraAlbum.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/ITeamInfoPopup.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/popups/SpinnerPopup.h"
#include "shared/ui/tooltips/ToolTipKinds.h"

namespace game::events {
class SeasonPassEvent;
}

namespace game::rankings {

using data::StringUtils;
using ui::PopupHost;

static std::string Capped(int64_t number, int limit) {
    return number < limit ? std::to_string(number) : std::to_string(limit - 1) + "+";
}

// --- What both kinds share

void LeaderboardCommonBlock::Describe(Fields& f) {
    STORED(m_name, m_levelCount, m_badge, m_rowBackground, m_localPlayerBackground, m_otherPlayerBackground, Position,
           m_positionUp, m_positionDown, m_positionSame, m_positionUpCount, m_positionDownCount, m_placeMedal,
           m_placeMedals, m_toggleableSceneObjects, ShowTeamLocalizationKey);
    f.Operation("OnClickRow", this, &LeaderboardCommonBlock::OnClickRow);
}

void LeaderboardCommonBlock::SetEntry(const LeaderboardEntry&, int, bool) { throw Error("No entry template defined"); }

void LeaderboardCommonBlock::SetPositionInfo(int lastPosition, int position) {
    constexpr int MAX_POSITION_SHOWN = 10000, MAX_CHANGE_SHOWN = 100;
    Position->SetText(Capped(position, MAX_POSITION_SHOWN));
    bool hasMedal = position >= 1 && position <= std::ssize(m_placeMedals);
    m_placeMedal->Owner()->SetActive(hasMedal);
    if (hasMedal) m_placeMedal->SetSprite(m_placeMedals[static_cast<std::size_t>(position - 1)]);

    bool isKnown = lastPosition != 0;
    int64_t climb = int64_t{lastPosition} - position;
    m_positionUp->SetActive(isKnown && climb > 0);
    m_positionDown->SetActive(isKnown && climb < 0);
    m_positionSame->SetActive(isKnown && climb == 0);
    m_positionUpCount->SetText(Capped(climb, MAX_CHANGE_SHOWN));
    m_positionDownCount->SetText(Capped(-climb, MAX_CHANGE_SHOWN));
}

void LeaderboardCommonBlock::SetLocalEntry(bool local) {
    m_rowBackground->SetSprite(local ? m_localPlayerBackground : m_otherPlayerBackground);
}

void LeaderboardCommonBlock::ToggleEverything(bool toggle) {
    m_rowBackground->SetEnabled(toggle);
    for (auto& object : m_toggleableSceneObjects) object->SetActive(toggle);
}

void LeaderboardCommonBlock::OnClickRow() {
    if (!HasTeamId()) return;
    if (auto menu = PopupHost::ShowToolTip<ui::ButtonToolTip>("LeaderboardRow_" + Position->Text()))
        menu->AddGreenButton(ShowTeamLocalizationKey.Value,
                             [manager = Ref(m_teamManager), id = m_teamId] { ShowTeam(manager, id); });
}

// It does not use the row, which may be scrolled away and destroyed before the answer comes.
void LeaderboardCommonBlock::ShowTeam(const Ref<teams::TeamManager>& teamManager, const std::string& teamId,
                                      bool disableJoin) {
    auto spinner = PopupHost::Show<ui::SpinnerPopup>(std::string());
    teamManager->GetTeam(teamId, [spinner, disableJoin](const Ref<records::Team>& team) {
        if (auto banner = team ? PopupHost::Show<contracts::ITeamInfoPopup>() : nullptr)
            banner->ShowTeamBanner(team, /*enableOverlay=*/true, disableJoin);
        if (spinner) spinner->Close();
    });
}

// --- A team

void LeaderboardTeamBlock::OnEnabled() { m_badge->SetNimbraPeakCrown(/*showCrown=*/false, /*ignoreEventFlag=*/false); }

void LeaderboardTeamBlock::SetEntry(const LeaderboardEntry& entry, int position, bool local) {
    auto& team = std::get<LeaderboardTeamScore>(entry);
    ToggleEverything(!team.Name.empty());
    if (!team.Name.empty()) SetTeamInfo(team, position, local);
}

void LeaderboardTeamBlock::SetTeamInfo(const LeaderboardTeamScore& team, int position, bool ownTeam) {
    m_name->SetText(StringUtils::ValidateString(team.Name));
    m_levelCount->SetText(std::to_string(team.totalScore));
    m_teamId = team.TeamId;
    m_badge->SetTeamBadge(team.Emblem);
    SetLocalEntry(ownTeam);
    SetPositionInfo(team.LastPosition, position);
}

void LeaderboardTeamBlock::OnClickRow() {
    if (HasTeamId()) ShowTeam(m_teamManager, m_teamId);
}

// --- A player

void LeaderboardPlayerBlock::Describe(Fields& f) {
    LeaderboardCommonBlock::Describe(f);
    STORED(m_teamName, m_nimbraPeakCount, m_uiPlayerMedalsContainer, m_levelInfo, m_levelInfoNimbraPeak,
           m_goldenNameStateSwitcher, m_emblemContainer, m_emblemImage);
}

void LeaderboardPlayerBlock::SetEntry(const LeaderboardEntry& entry, int position, bool local) {
    auto& player = std::get<LeaderboardPlayerScore>(entry);
    m_player.reset();
    m_teamId.clear();
    ToggleEverything(!player.Tag.empty());
    if (player.Tag.empty())
        RefreshEmblem("");
    else
        SetPlayerInfo(player, position, local);
}

void LeaderboardPlayerBlock::SetPlayerInfo(const LeaderboardPlayerScore& player, int position, bool localPlayer) {
    m_player = player;
    m_nimbraPeakCount->SetText(std::to_string(player.NimbraPeakScore));
    m_levelCount->SetText(std::to_string(player.SagaScore));
    HandleGoldenName(player, localPlayer);
    localPlayer ? ShowOwnProfile() : ShowOtherProfile(player);
    m_teamName->Owner()->SetActive(!m_teamId.empty());
    m_uiPlayerMedalsContainer->Owner()->SetActive(m_medals.GetTotalMedalCount() != 0);

    bool isOnPeak = m_nimbraPeakManager->CachedMaxSagaLevel() < player.SagaScore;
    if (m_levelInfo) m_levelInfo->SetActive(!isOnPeak);
    if (m_levelInfoNimbraPeak) m_levelInfoNimbraPeak->SetActive(isOnPeak);
    SetLocalEntry(localPlayer);
    SetPositionInfo(player.LastPosition, position);
    RefreshEmblem(!localPlayer ? player.Badge : m_albumEmblemService ? m_albumEmblemService->GetEquippedBadgeId() : "");
    m_onContentUpdate();
}

// The profile on the device may be newer than the server's entry.
void LeaderboardPlayerBlock::ShowOwnProfile() {
    m_name->SetText(m_playerProfile->GetPlayerName());
    if (m_teamManager->HasTeam()) {
        m_teamName->SetText(m_teamManager->OwnTeam->name);
        m_teamId = m_teamManager->OwnTeam->teamId;
    }
    auto badge = m_badgeSpriteMapping->GetPlayerBadge(m_playerProfile->GetPlayerAvatar());
    m_badge->SetBadge(badge, m_playerProfile->GetBadgeDataExtra(badge));
    m_badge->SetNimbraPeakCrown(m_playerProfile->GetNimbraPeakData());
    m_level = m_coreProgress->PlayerLevel();
    m_medals = m_playerProfile->GetEventMedals();
}

void LeaderboardPlayerBlock::ShowOtherProfile(const LeaderboardPlayerScore& player) {
    m_name->SetText(StringUtils::ValidateString(player.Nick));
    if (player.TeamInfo) {
        m_teamName->SetText(StringUtils::ValidateString(player.TeamInfo->Name));
        m_teamId = player.TeamInfo->TeamId;
    }
    auto badge = m_badgeSpriteMapping->GetPlayerBadge(player.Avatar);
    m_badge->SetBadge(badge, New<records::BadgeDataExtra>(player.avatarFrameType, player.rankId, badge));
    m_badge->SetNimbraPeakCrown(player.NimbraPeakPlayerData);
    m_level = player.Level;
    m_medals = {player.medals};
}

bool LeaderboardPlayerBlock::HasActiveSeasonPass(int64_t seasonPassExpiry) {
    return bases::ClientOperationManagerBase::ServerUtcTimeSeconds() < seasonPassExpiry / 1000;
}

void LeaderboardPlayerBlock::HandleGoldenName(const LeaderboardPlayerScore& player, bool localPlayer) {
    auto event = m_eventQuery->GetEndedOrCurrentEvent<events::SeasonPassEvent>();
    auto pass = event && !m_eventQuery->HasEventEnded(event) ? event.As<contracts::ISeasonPassPurchase>() : nullptr;
    if (!m_goldenNameStateSwitcher || (pass && !pass->ValueBasedInfo())) return;
    bool isGolden = localPlayer ? m_playerProfile->HasGoldenNameLocal() : HasActiveSeasonPass(player.SeasonPassExpiry);
    m_goldenNameStateSwitcher->ChangeState(isGolden ? "Golden" : "Default");
}

void LeaderboardPlayerBlock::RefreshEmblem(const std::string& badgeId) {
    shell::EmblemOverlay::Refresh(m_emblemContainer, m_emblemImage, badgeId, m_emblemSpriteMapping,
                                  m_albumDataProvider);
}

void LeaderboardPlayerBlock::OnClickRow() {
    if (!m_player) return;
    auto parameters = m_gameParameters->Data();
    if (!parameters || !parameters->PlayerSafetyEnabled) return LeaderboardCommonBlock::OnClickRow();
    if (HasTeamId()) return ShowProfileOfMember(m_player->Tag);
    if (auto popup = PopupHost::Show<contracts::IPlayerProfilePopup>())
        popup->Setup({.name = m_player->Nick,
                      .avatar = m_player->Avatar,
                      .tag = m_player->Tag,
                      .avatarFrameType = m_player->avatarFrameType,
                      .rankId = m_player->rankId,
                      .badge = m_player->Badge});
}

void LeaderboardPlayerBlock::ShowProfileOfMember(const std::string& tag) {
    m_teamManager->GetTeam(m_teamId, [self = Ref(this), tag](const Ref<records::Team>& team) {
        // Nothing blocks the screen meanwhile, so the player may have left the list or tapped twice.
        if (!self || !self->Owner()->IsActive() || PopupHost::IsPopupOpen<contracts::IPlayerProfilePopup>()) return;
        auto member = team ? team->FindMember(tag) : nullptr;
        auto popup = member ? PopupHost::Show<contracts::IPlayerProfilePopup>() : nullptr;
        if (!popup) return;
        auto own = self->m_teamManager->MyTeam();
        popup->Setup({.name = member->name,
                      .avatar = member->avatar,
                      .tag = member->playerTag,
                      .ownTeam = own && own->tag == team->tag,
                      .member = member,
                      .teamId = team->teamId});
    });
}

COMPONENT(LeaderboardCommonBlock);
COMPONENT(LeaderboardTeamBlock);
COMPONENT(LeaderboardPlayerBlock);

}  // namespace game::rankings
