// Counts what happens in levels, for this run alone.
#include "shared/bases/AttemptsHistory.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;
using records::LevelHistoryScope;
using records::StatType;

class PlayerStatistics : public Object, public IPlayerStatistics, public IInitialize {
public:
    void Initialize() override {
        Signals::Connect<BeforeStartLevelEvent>(this, &PlayerStatistics::OnLevelStart);
        Signals::Connect<MoveCountEvent>(this, &PlayerStatistics::OnMove);
        Signals::Connect<LevelAttemptCounted>(this, &PlayerStatistics::OnAttemptCounted);
    }

    void IncreaseStat(StatType statType, int deltaCount, bool isTotalStat) override {
        m_counts[{isTotalStat, statType}] += deltaCount;
    }

    int GetStatCount(StatType statType, bool isTotalStat) override { return m_counts[{isTotalStat, statType}]; }

    void ProcessSessionStats(bool) override {}

    void ProcessLevelEndStats(const LevelCompleted& data) override {
        if (m_history.Last()) m_history.Last()->Completed = data.IsCompleted;
        m_history.LevelsCompletedConsecutive = data.IsCompleted ? m_history.LevelsCompletedConsecutive + 1 : 0;
    }

    void ProcessOutOfMovesStats(int, records::LevelType, bool) override {
        if (m_history.Last()) ++m_history.Last()->OoMFirstAttemptsSeen;
    }

    Ref<bases::AttemptsHistory> GetAttemptsHistory() override { return New<bases::AttemptsHistory>(m_history); }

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
    void OnLevelStart(BeforeStartLevelEvent& e) {
        constexpr int REMEMBERED = 20;
        m_extraMoves->Reset();
        std::erase_if(m_counts, [](auto& count) { return !count.first.first; });
        auto* data = m_history.Last();
        if (!data || data->Level != e.CurrentLevel || data->Completed) {
            m_history.RegisterAttempt({.Level = e.CurrentLevel});
            m_history.CleanUpAttemptsHistory(REMEMBERED);
        } else {
            ++data->LevelLaunches;
            data->MovesUsed = 0;
        }
    }

    void OnMove(MoveCountEvent& e) {
        if (e.Type == records::MoveEventType::Remove && m_history.Last()) m_history.Last()->MovesUsed += e.Moves;
    }

    void OnAttemptCounted() {
        if (m_history.Last()) ++m_history.Last()->Attempts;
    }

    std::map<std::pair<bool, StatType>, int> m_counts;  // of the whole run, or of this level
    bases::AttemptsHistory m_history;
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
