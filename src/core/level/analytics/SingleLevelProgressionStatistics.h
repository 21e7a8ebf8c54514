// SingleLevelProgressionStatistics records how far one attempt has come at each tenth of the moves, and at each
// purchase of extra moves. LevelGoals creates it and says when a tenth is reached.
#pragma once
#include "core/level/analytics/RemainingWork.h"
#include "engine/core/Container.h"
#include "foundation/records/enums/MoveEnums.h"
#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"

namespace game::level {

ENUM(CompletionMetrics, None, LevelGoals, LevelProgress, LevelHp)

class SingleLevelProgressionStatistics {
public:
    ~SingleLevelProgressionStatistics() { Reset(); }

    void Init(const Ref<TevikLevel>& level);
    void Reset();  // No more snapshots are taken.

    // These are shares of the moves, from 0 to 1. The next one is -1 when all snapshots are taken.
    float NextMovesPercentageThreshold() const;
    float CurrentMovesPercentageThreshold() const;

    void OnGoalCompleted(int goalIndex, int movesAmount);
    void AddGoalsCompletedAtExtraMoves(records::MoveEventSource source, float goalsCompleted);

    const std::vector<int>& MovesUsedPerGoal() const { return m_movesUsedPerGoal; }

    // These are shares from 0 to 1. A measure that started at 0 reports 0.
    float GetCompletedGoalsPercentage() { return GetCompletionPercentage(CompletionMetrics::LevelGoals); }

    float GetCompletionPercentage(CompletionMetrics metric);
    std::string GetCompletionPercentageString(CompletionMetrics metric);  // In whole percent, rounded down.

    RemainingWork GetRemainingCompletionValues();
    contracts::Parameters GetLevelSummaryAnalytics();
    std::string GetLevelDebugInfo() const;

private:
    void TakeSnapshot();

    Inject<parameters::GameParametersBase> m_gameParameters;
    Ref<TevikLevel> m_tevikLevel;
    bool m_isInit = false, m_completionMetricsEnabled = false;
    Token m_thresholdSubscription;
    RemainingWork m_initial;
    std::vector<RemainingWork> m_snapshots;
    std::vector<float> m_goalsCompletedAtExtraMovesPurchase;
    float m_goalsCompletedAtExtraMovesVideoAd = 0;
    std::vector<int> m_movesUsedPerGoal;
};

}  // namespace game::level
