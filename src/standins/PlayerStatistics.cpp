// Counts what happens for this run alone; every attempt at a level is the first.
#include "shared/bases/AttemptsHistory.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;
using records::LevelHistoryScope;
using records::StatType;

class PlayerStatistics : public Object, public IPlayerStatistics {
public:
    void IncreaseStat(StatType statType, int deltaCount, bool isTotalStat) override {
        m_counts[{isTotalStat, statType}] += deltaCount;
    }
    int GetStatCount(StatType statType, bool isTotalStat) override { return m_counts[{isTotalStat, statType}]; }
    void ProcessSessionStats(bool) override {}
    void ProcessLevelEndStats(const LevelCompleted&) override {}
    void ProcessOutOfMovesStats(int, records::LevelType, bool) override {}
    Ref<bases::AttemptsHistory> GetAttemptsHistory() override { return New<bases::AttemptsHistory>(); }
    Ref<bases::AttemptsHistory> GetAttemptsHistory(LevelHistoryScope) override { return GetAttemptsHistory(); }
    int GetFlockFrenzyMadeChainCount() override { return 0; }
    int GetFlockFrenzyLongestChain() override { return 0; }
    Ref<bases::ExtraMovesScreenStatistics> ExtraMovesScreenStats() override { return m_extraMoves; }
    void IncreaseEventCheatStat(const std::string&, int) override {}
    const Sequences& BoosterSequencesList() override { return m_sequences; }
    bool IsFirstTryAttempt(int, bool) override { return true; }
    bool IsCurrentLevelFirstTryAttempt() override { return true; }
    int GetBirdsSpawnedInLevel() override { return 0; }
    void ProcessAnalyticsLevelEndStats(const LevelCompleted&) override {}

private:
    std::map<std::pair<bool, StatType>, int> m_counts;
    Ref<bases::ExtraMovesScreenStatistics> m_extraMoves =
        New<bases::ExtraMovesScreenStatistics>(Ref<IPlayerStatistics>(this));
    Sequences m_sequences;
};

class LevelCompletion : public Object, public ILevelCompletionStatistics {
public:
    Ref<bases::AttemptsHistory> AttemptsHistory() override { return New<bases::AttemptsHistory>(); }
    Ref<bases::AttemptsHistory> GetAttemptsHistory(LevelHistoryScope) override { return AttemptsHistory(); }
    void RegisterLevelStarted(const BeforeStartLevelEvent&) override {}
    void RegisterMovesSpent(int, bool, records::LevelType, int) override {}
    void RegisterOutOfMovesShown(int, records::LevelType, bool) override {}
    bool TryRegisterLevelFinished(const LevelCompleted&) override { return true; }
    void UpdateSessionCompletedLevels() override {}
    void RegisterAdStarted(const signals::BeforeAdCoreEvent&) override {}
    void RegisterAdFinished(const signals::AdFinishedEvent&) override {}
    void UpdateAnalyticsAttempts(const LevelCompleted&) override {}
    void UpdateAnalyticsAttemptsOnReload() override {}
    void RegisterPurchaseEvent(const signals::IAPurchaseEvent&) override {}
};

void InstallPlayerStatistics(Container& c) {
    c.Single<PlayerStatistics, IPlayerStatistics>();
    c.Single<LevelCompletion, ILevelCompletionStatistics>();
}
STAND_IN(InstallPlayerStatistics);

}  // namespace
}  // namespace game::standins
