#include "meta/player/PlayerStatisticsFacade.h"

#include "engine/core/Game.h"
#include "meta/player/LevelActionsStatistics.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/contracts/IProtectedAttempts.h"
#include "shared/contracts/signals/PlatformSignals.h"

namespace game::player {

using namespace contracts;
using records::StatType;

void PlayerStatisticsFacade::Initialize() {
    using Self = PlayerStatisticsFacade;
    m_extraMovesScreenStats = New<bases::ExtraMovesScreenStatistics>(Ref<IPlayerStatistics>(this));
    m_subscriptions = m_actionsStatistics->Connect();
    m_subscriptions.insert(m_subscriptions.end(),
                           {Signals::Connect<contracts::BeforeAdCoreEvent>(this, &Self::OnAdStarted),
                            Signals::Connect<contracts::AdFinishedEvent>(this, &Self::OnAdFinished),
                            Signals::Connect<MoveCountEvent>(this, &Self::OnMoveCount),
                            Signals::Connect<BeforeStartLevelEvent>(this, &Self::OnLevelStart),
                            Signals::Connect<contracts::IAPurchaseEvent>(this, &Self::OnPurchase)});
}

void PlayerStatisticsFacade::Dispose() {
    for (auto& subscription : std::exchange(m_subscriptions, {})) subscription.Dispose();
}

void PlayerStatisticsFacade::OnLevelStart(BeforeStartLevelEvent& e) {
    m_isFirstTryAttempt = IsFirstTryAttempt(e.CurrentLevel, /*zeroBased=*/true);
    m_levelCompletionStatistics->RegisterLevelStarted(e);
    m_extraMovesScreenStats->Reset();
    // A new login leaves a level without ending it, and its counts must not go into the next one.
    m_sessionStatistics.Clear();
}

void PlayerStatisticsFacade::OnMoveCount(MoveCountEvent& e) {
    if (e.Type == records::MoveEventType::Remove && e.Moves > 0)
        m_levelCompletionStatistics->RegisterMovesSpent(e.CurrentLevel, e.IsRewardLevel, e.Mode, e.MovesLeft);
}

void PlayerStatisticsFacade::OnAdStarted(contracts::BeforeAdCoreEvent& e) {
    m_levelCompletionStatistics->RegisterAdStarted(e);
}

void PlayerStatisticsFacade::OnAdFinished(contracts::AdFinishedEvent& e) {
    m_levelCompletionStatistics->RegisterAdFinished(e);
}

void PlayerStatisticsFacade::OnPurchase(contracts::IAPurchaseEvent& e) {
    m_levelCompletionStatistics->RegisterPurchaseEvent(e);
}

void PlayerStatisticsFacade::IncreaseStat(StatType statType, int deltaCount, bool isTotalStat) {
    (isTotalStat ? m_totalStatistics : m_sessionStatistics)[statType] += deltaCount;
}

int PlayerStatisticsFacade::GetStatCount(StatType statType, bool isTotalStat) {
    return (isTotalStat ? m_totalStatistics : m_sessionStatistics).Get(statType);
}

void PlayerStatisticsFacade::ProcessSessionStats(bool applyToTotalStats) {
    if (applyToTotalStats)
        for (auto& [type, count] : m_sessionStatistics) m_totalStatistics[type] += count;
    m_sessionStatistics.Clear();
}

void PlayerStatisticsFacade::ProcessLevelEndStats(const LevelCompleted& data) {
    if (!m_levelCompletionStatistics->TryRegisterLevelFinished(data) || !data.IsCompleted) return;
    m_sessionStatistics[StatType::MovesLeft] += data.RemainingMoves;
    m_sessionStatistics[StatType::RewardCoins] += data.CollectedCoins;
    if (m_isFirstTryAttempt) ++m_totalStatistics[StatType::FirstTryWins];
}

void PlayerStatisticsFacade::ProcessAnalyticsLevelEndStats(const LevelCompleted& data) {
    m_levelCompletionStatistics->UpdateAnalyticsAttempts(data);
}

void PlayerStatisticsFacade::ProcessOutOfMovesStats(int currentLevelNumber, records::LevelType mode,
                                                    bool isRewardLevel) {
    m_levelCompletionStatistics->RegisterOutOfMovesShown(currentLevelNumber, mode, isRewardLevel);
}

Ref<bases::AttemptsHistory> PlayerStatisticsFacade::GetAttemptsHistory() {
    auto history = m_levelCompletionStatistics->AttemptsHistory();
    return history ? history : New<bases::AttemptsHistory>();
}

Ref<bases::AttemptsHistory> PlayerStatisticsFacade::GetAttemptsHistory(records::LevelHistoryScope scope) {
    return m_levelCompletionStatistics->GetAttemptsHistory(scope);
}

const IPlayerStatistics::Sequences& PlayerStatisticsFacade::BoosterSequencesList() {
    return m_actionsStatistics->BoosterSequencesList();
}

int PlayerStatisticsFacade::GetFlockFrenzyMadeChainCount() { return static_cast<int>(BoosterSequencesList().size()); }

int PlayerStatisticsFacade::GetFlockFrenzyLongestChain() {
    std::size_t longest = 0;
    for (auto& chain : BoosterSequencesList()) longest = std::max(longest, chain.size());
    return static_cast<int>(longest);
}

int PlayerStatisticsFacade::GetBirdsSpawnedInLevel() {
    int birds = 0;
    for (auto& [type, count] : m_sessionStatistics)
        if (type >= StatType::Booster1SpawnedS && type <= StatType::Booster3SpawnedL) birds += count;
    return birds;
}

bool PlayerStatisticsFacade::IsFirstTryAttempt(int level, bool zeroBased) {
    auto history = GetAttemptsHistory();
    int attempts = history->GetAttemptsAmount(level), threshold = zeroBased ? 0 : 1;
    if (attempts <= threshold) return true;
    auto* last = history->GetAttemptData(level);
    return last && attempts - 1 <= threshold && WasForgiven(*last);
}

bool PlayerStatisticsFacade::WasForgiven(const records::LevelAttemptData& attempt) {
    return std::ranges::any_of(m_container->ResolveAll<IProtectedAttempts>(), [&](auto& protection) {
        auto forgiven = protection->LastProtectedAttempt();
        return forgiven && forgiven->Equals(attempt);
    });
}

static void InstallPlayerStatistics(Container& c) {
    c.Single<PlayerStatisticsFacade, IPlayerStatistics>();
    c.Single<LevelActionsStatistics>();
}

// It is installed early, so that a signal is counted before other services hear it and read the counts.
INSTALLER("App", InstallPlayerStatistics, -100);

}  // namespace game::player
