#include "events/kinds/league/LeaguesDataProvider.h"

#include "engine/core/Random.h"
#include "events/hub/EventManager.h"
#include "events/kinds/league/LeaguesRewardsConfigLoader.h"
#include "framework/data/StoredFields.h"
#include "framework/data/StringUtils.h"
#include "framework/ui/localisation/Localizer.h"
#include "meta/player/PlayerProfile.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/LeagueAssets.h"

namespace game::events::league {

// --- what the player has seen

void LeaguesUserData::Describe(Fields& f) {
    STORED(LastSeenRank, TutorialShown, HighestSeenRank, SagaUnlockLevel, BadgeFrameAutoEnableFulfilled);
}

std::optional<std::string> UserDataDecoratorContainer::GetStringEventState(const std::string& key) {
    auto value = m_userData->GetString(key);
    return value.empty() ? std::nullopt : std::optional(value);
}

int UserDataDecoratorContainer::GetInt(const std::string& key) {
    return data::StringUtils::ParseInt(GetStringEventState(key).value_or("")).value_or(-1);
}

void UserDataDecoratorContainer::SetEventStateValue(const std::string& key, const std::string& value) {
    m_userData->Set(key, value);
}

LeaguesUserData LeaguesDataContainerAdapter::GetLeaguesUserData() {
    auto text = m_container->GetStringEventState(LeaguesKey);
    if (!text) return {};
    try {
        return FromJson<LeaguesUserData>(*text);
    } catch (const Error& problem) {
        LogWarning(std::string("What was seen of the leagues cannot be read: ") + problem.what());
        return {};
    }
}

template <class T> void LeaguesDataContainerAdapter::Change(T LeaguesUserData::* field, T value) {
    auto data = GetLeaguesUserData();
    if (std::exchange(data.*field, value) != value) m_container->SetEventStateValue(LeaguesKey, ToJson(data));
}

void LeaguesDataContainerAdapter::SetLastSeenRank(int rank) { Change(&LeaguesUserData::LastSeenRank, rank); }

void LeaguesDataContainerAdapter::SetHighestRankSeen(int rank) {
    if (rank > GetHighestRankSeen()) Change(&LeaguesUserData::HighestSeenRank, rank);
}

void LeaguesDataContainerAdapter::SetTutorialShown(bool shown) { Change(&LeaguesUserData::TutorialShown, shown); }

void LeaguesDataContainerAdapter::SetSagaUnlockLevel(int level) { Change(&LeaguesUserData::SagaUnlockLevel, level); }

void LeaguesDataContainerAdapter::SetBadgeFrameAutoEnableFulfilled(bool fulfilled) {
    Change(&LeaguesUserData::BadgeFrameAutoEnableFulfilled, fulfilled);
}

// --- the league

Ref<LeaguesEvent> LeaguesDataProvider::GetLeaguesEvent(bool includeInactive) {
    if (!includeInactive) return m_leaguesEventManager->GetCurrentEvent();
    auto& all = m_leaguesEventManager->Events();
    return all.empty() ? nullptr : all.front().As<LeaguesEvent>();
}

int LeaguesDataProvider::GetLeaderboardCurrentPosition() {
    auto evt = GetLeaguesEvent();
    return evt ? evt->position : 0;
}

// --- ranks

int LeaguesDataProvider::GetCurrentRankId() {
    auto evt = GetLeaguesEvent();
    return evt ? evt->rankConfig.rankId : std::max(m_container->GetLastSeenRank(), 1);
}

std::optional<int> LeaguesDataProvider::GetRankIdUnlockedAtEnd() {
    auto evt = GetLeaguesEvent();
    return evt && evt->nextCycleRankConfig ? std::optional(evt->nextCycleRankConfig->rankId) : std::nullopt;
}

LeaguesRankEndState LeaguesDataProvider::GetRankEndState() {
    int current = GetCurrentRankId(), next = GetRankIdUnlockedAtEnd().value_or(current);
    using enum LeaguesRankEndState;
    return next > current ? RankUp : next < current ? RankDown : SameRank;
}

LeagueRankState LeaguesDataProvider::GetRankState(int rankId, std::optional<int> currentRankOverride) {
    int current = currentRankOverride ? *currentRankOverride : GetCurrentRankId();
    using enum LeagueRankState;
    return rankId < current ? Unlocked : rankId > current ? Locked : Selected;
}

int LeaguesDataProvider::GetMaxRankToShow() {
    auto evt = GetLeaguesEvent();
    return evt ? evt->maxRankToShow : 0;
}

bool LeaguesDataProvider::AvatarFrameEnabled() {
    if (m_gameParameters->Data()->leaguesEventForceDisable) return false;
    return m_container->GetLastSeenRank() > 1 && GetLeaguesEvent();
}

contracts::ILeagueAnalytics::LeagueRank LeaguesDataProvider::GetLeagueRank() {
    auto evt = GetLeaguesEvent();
    return evt ? LeagueRank{evt->rankConfig.rankName, evt->rankConfig.rankId} : LeagueRank();
}

// --- looks

Ref<skins::LeagueEventTemplates> LeaguesDataProvider::GetTemplates() {
    auto evt = GetLeaguesEvent();
    auto skin = evt ? m_eventManager->GetEventSkin(evt) : nullptr;
    if (skin && !skin->LeagueEventTemplates) LogError("The league " + evt->Id() + " has no templates.");
    return skin ? skin->LeagueEventTemplates : nullptr;
}

Ref<skins::LeagueRanksConfig> LeaguesDataProvider::GetRankConfig() {
    auto evt = GetLeaguesEvent();
    auto skin = evt ? m_eventManager->GetEventSkin(evt) : nullptr;
    if (skin && skin->LeagueRanksConfig) return skin->LeagueRanksConfig;
    return Assets::Get<skins::LeagueRanksConfig>("events/league/Ranks");
}

Ref<skins::LeagueRank> LeaguesDataProvider::GetRankByRankId(int rankId) {
    return GetRankConfig()->GetRankByRankId(rankId, GetMaxRankToShow());
}

std::string LeaguesDataProvider::GetRankNameLocalized(int rankId) {
    return ui::Localizer::Localize("EVENTS/LEAGUES_EVENT/LeagueRank_" + std::to_string(rankId));
}

std::string LeaguesDataProvider::GetRankTitle(int rankId) {
    return ui::Localizer::Localize("EVENTS/LEAGUES_EVENT/LeagueTitle", {{"rank", GetRankNameLocalized(rankId)}});
}

// --- leaderboards

Leaderboard LeaguesDataProvider::FilledBoard(const LeaguesEvent& evt) {
    Leaderboard board = *evt.leaderboard;
    int missing = std::min(evt.rankConfig.groupSize, LeaguesEvent::MOST_ROWS) - static_cast<int>(board.players.size());
    for (int i = 0; i < missing; ++i) {
        auto& player = board.players.emplace_back();
        player.avatar = m_badgeSpriteMapping->GetRandomPlayerBadgeId();
        player.playerTag = std::to_string(i) + "_tag";
        player.score = -(i + 1);
    }
    return board;
}

// The old place is found by the order in which the server ranks players, so that both agree also among equal scores.
int LeaguesDataProvider::PositionWith(Leaderboard board, int score) {
    auto tag = m_playerProfile->GetPlayerTag();
    for (auto& player : board.players)
        if (player.playerTag == tag) player.score = score;
    board.Sort();
    return board.GetPlayerPosition(tag);
}

LeaguesDataProvider::BoardModel LeaguesDataProvider::GetLeaguesLeaderboardModel(std::optional<int> overrideScore) {
    auto evt = GetLeaguesEvent();
    if (!evt || !evt->leaderboard) return nullptr;
    auto tag = m_playerProfile->GetPlayerTag();
    int score = overrideScore.value_or(evt->score);
    auto board = FilledBoard(*evt);
    auto own = std::ranges::find(board.players, tag, &records::Player::playerTag);
    if (own != board.players.end()) own->score = score;
    board.Sort();

    BoardModel model;
    int position = board.GetPlayerPosition(tag);
    if (m_coreManager->IsOnCoreScene()) {
        auto levelModel = New<LeaguesLeaderboardLevelCompleteModel>();
        int old = PositionWith(board, m_leaguesEventManager->FlagsOf(evt).lastSeenScore);
        levelModel->PlayerOldPositionOneBased = old;
        if (position > 0 && old > position) {  // The row begins at its old place.
            auto first = board.players.begin() + position - 1;
            std::rotate(first, first + 1, board.players.begin() + old);
        }
        evt->position = position;
        model = levelModel;
    } else {
        model = New<LeaguesLeaderboardControlModel>();
    }
    model->Leaderboard = std::move(board);
    model->LeaderboardRewards = m_rewards->Rewards();
    model->EventEnded = m_eventManager->HasEventEnded(evt);
    model->PlayerPositionOneBased = position;
    model->PlayerLocalScore = score;
    return model;
}

LeaguesDataProvider::BoardModel LeaguesDataProvider::GetLeaderboardTutorialModel() {
    constexpr int LOWEST_SCORE = 10, HIGHEST_SCORE = 2199;
    auto model = GetLeaguesLeaderboardModel();
    if (!model) return nullptr;
    for (auto& player : model->Leaderboard->players) {
        if (!player.name.empty()) continue;
        player.playerLevel = -1;
        player.name = player::PlayerProfile::GetRandomName();
        player.score = Random::Shared().Range(LOWEST_SCORE, HIGHEST_SCORE + 1);
    }
    model->Leaderboard->Sort();
    model->PlayerPositionOneBased = model->Leaderboard->GetPlayerPosition(m_playerProfile->GetPlayerTag());
    return model;
}

static void InstallLeagueData(Container& c) {
    c.Single<LeaguesDataContainerAdapter, contracts::ILeaguesDataContainer>();
    c.Single<LeaguesDataProvider, contracts::ILeaguesDataProvider, contracts::ILeagueAnalytics>();
}

INSTALLER("App", InstallLeagueData, 1035);

}  // namespace game::events::league
