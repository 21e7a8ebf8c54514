// Counts what happens in levels, for this run alone.
#include "shared/bases/AttemptsHistory.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/PlaySignals.h"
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
        Signals::Connect<MatchablesMatchedEvent>(this, &PlayerStatistics::OnMatched);
        Signals::Connect<MatchablesBlastedEvent>(this, &PlayerStatistics::OnBlasted);
        Signals::Connect<BoosterFormedEvent>(this, &PlayerStatistics::OnBoosterFormed);
        Signals::Connect<BoosterActivatedEvent>(this, &PlayerStatistics::OnBoosterActivated);
        Signals::Connect<PowerUpUsedEvent>(this, &PlayerStatistics::OnPowerUpUsed);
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
            data->AttempsAnalytics = data->Attempts + 1;
        }
    }

    void OnMove(MoveCountEvent& e) {
        using enum records::MoveEventType;
        if (e.Type == Remove && m_history.Last()) m_history.Last()->MovesUsed += e.Moves;
        if (e.Type == Remove) Count(StatType::MovesUsed, 0, e.Moves);
        if (e.Type == Add || e.Type == PlusMovesBlock) Count(StatType::MovesAcquired, 0, e.Moves);
        if (e.Type == PlusMovesBlock) Count(StatType::MovesAddedMedallion, 0, e.Moves);
        if (e.Type != Add) return;
        if (e.Moves == 3) Count(StatType::Plus3MovesAcquired);
        if (e.Moves > 4) Count(StatType::Plus5MovesAcquired);
        if (e.Source == records::MoveEventSource::Purchase) Count(StatType::MovesAddedCoins, 0, e.Moves);
    }

    void OnMatched(MatchablesMatchedEvent* e) {
        if (!e) return;
        Count(StatType::BallCollected1, e->MatchIndex, e->Amount);
        Count(StatType::Match2Count, std::clamp(e->Amount, 2, 10) - 2);
    }

    void OnBlasted(MatchablesBlastedEvent* e) {
        if (!e) return;
        for (int color = 0; int amount : e->matchableAmounts) Count(StatType::BallCollected1, color++, amount);
    }

    void OnBoosterFormed(BoosterFormedEvent* e) {
        if (e) CountBird(StatType::Booster1SpawnedS, e->Type, e->Level);
    }

    void OnBoosterActivated(BoosterActivatedEvent* e) {
        if (e) CountBird(StatType::Booster1BlownS, static_cast<int>(e->BirdType), e->Level);
    }

    void OnPowerUpUsed(PowerUpUsedEvent& e) {
        using enum records::InventoryEnums::PowerUpItemID;
        for (int offset = 0; auto id : {CherryBomb, Hammer, Shuffle, ChargedBooster})
            Count(StatType::PowerUp1Used, offset++, id == e.itemID ? e.amount : 0);
    }

    void CountBird(StatType first, int bird, int size) {
        if (bird >= 0 && bird < 3) Count(first, 3 * bird + std::clamp(size, 0, 2));
    }

    // The statistics of one group have consecutive numbers.
    void Count(StatType first, int offset = 0, int amount = 1) {
        IncreaseStat(static_cast<StatType>(Bits(first) + offset), amount, /*isTotalStat=*/false);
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
    Ref<bases::AttemptsHistory> AttemptsHistory() override { return m_statistics->GetAttemptsHistory(); }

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

private:
    Inject<IPlayerStatistics> m_statistics;
};

void InstallPlayerStatistics(Container& c) {
    c.Single<PlayerStatistics, IPlayerStatistics>();
    c.Single<LevelCompletion, ILevelCompletionStatistics>();
}

STAND_IN(InstallPlayerStatistics);

}  // namespace
}  // namespace game::standins
