// Counts what happens in the current level and in this run, and decides whether an attempt is a first try.
// The counts are not stored on the device.
#pragma once
#include "engine/core/Container.h"
#include "engine/core/OrderedMap.h"
#include "shared/Forward.h"
#include "shared/contracts/IPlayerStatistics.h"

namespace game::player {

class LevelActionsStatistics;

class PlayerStatisticsFacade : public Object,
                               public contracts::IPlayerStatistics,
                               public IInitialize,
                               public IDisposable {
public:
    void Initialize() override;
    void Dispose() override;

    void IncreaseStat(records::StatType statType, int deltaCount, bool isTotalStat) override;
    int GetStatCount(records::StatType statType, bool isTotalStat) override;
    void ProcessSessionStats(bool applyToTotalStats) override;
    void ProcessLevelEndStats(const contracts::LevelCompleted& data) override;
    void ProcessAnalyticsLevelEndStats(const contracts::LevelCompleted& data) override;
    void ProcessOutOfMovesStats(int currentLevelNumber, records::LevelType mode, bool isRewardLevel) override;
    Ref<bases::AttemptsHistory> GetAttemptsHistory() override;
    Ref<bases::AttemptsHistory> GetAttemptsHistory(records::LevelHistoryScope scope) override;
    int GetFlockFrenzyMadeChainCount() override;
    int GetFlockFrenzyLongestChain() override;
    const Sequences& BoosterSequencesList() override;
    int GetBirdsSpawnedInLevel() override;
    bool IsFirstTryAttempt(int level, bool zeroBased) override;

    bool IsCurrentLevelFirstTryAttempt() override { return m_isFirstTryAttempt; }

    Ref<bases::ExtraMovesScreenStatistics> ExtraMovesScreenStats() override { return m_extraMovesScreenStats; }

    // Only a developer's build would count these.
    void IncreaseEventCheatStat(const std::string&, int) override {}

private:
    using Stats = OrderedMap<records::StatType, int>;

    void OnLevelStart(contracts::BeforeStartLevelEvent& e);
    void OnMoveCount(contracts::MoveCountEvent& e);
    void OnAdStarted(contracts::BeforeAdCoreEvent& e);
    void OnAdFinished(contracts::AdFinishedEvent& e);
    void OnPurchase(contracts::IAPurchaseEvent& e);
    bool WasForgiven(const records::LevelAttemptData& attempt);

    Inject<contracts::ILevelCompletionStatistics> m_levelCompletionStatistics;
    Inject<LevelActionsStatistics> m_actionsStatistics;
    Inject<Container> m_container;
    Stats m_sessionStatistics, m_totalStatistics;
    Ref<bases::ExtraMovesScreenStatistics> m_extraMovesScreenStats;
    std::vector<Token> m_subscriptions;
    bool m_isFirstTryAttempt = false;
};

}  // namespace game::player
