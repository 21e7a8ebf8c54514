// How far the player has come at certain shares of the moves. LevelGoals makes one for each attempt, when the scene has
// a Factory<SingleLevelProgressionStatistics>.
#pragma once
#include "engine/core/Ref.h"
#include "foundation/records/enums/MoveEnums.h"

namespace game::level {

class TevikLevel;

class SingleLevelProgressionStatistics : public Object {
public:
    virtual void Init(const Ref<TevikLevel>& level) = 0;
    virtual void Reset() = 0;                                // the level has ended
    virtual float NextMovesPercentageThreshold() const = 0;  // 0 to 1; -1 when all are reached
    virtual void OnGoalCompleted(int goalIndex, int movesAmount) = 0;
    virtual void AddGoalsCompletedAtExtraMoves(records::MoveEventSource source, float goalsCompleted) = 0;
    virtual float GetCompletedGoalsPercentage() = 0;  // 0 to 1
};

}  // namespace game::level
