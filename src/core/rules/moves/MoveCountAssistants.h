// They change the moves that a level starts with, each for one feature. All are optional.
#pragma once
#include "engine/core/Ref.h"
#include "shared/contracts/Parameters.h"

namespace game::level {
class LevelGoalsDataRuntime;
}

namespace game::rules {

class LevelGoalsSuperBombMoveCountAssistant {
public:
    virtual ~LevelGoalsSuperBombMoveCountAssistant() = default;
    virtual void OnLevelGoalsInit(const Ref<level::LevelGoalsDataRuntime>& currentGoals, bool superBombActive) = 0;
};

class LevelGoalsExpertModeMoveCountAssistant {
public:
    virtual ~LevelGoalsExpertModeMoveCountAssistant() = default;
    virtual void OnLevelGoalsInit(const Ref<level::LevelGoalsDataRuntime>& currentGoals) = 0;
};

class LevelGoalsWinStreakMoveCountAssistant {
public:
    virtual ~LevelGoalsWinStreakMoveCountAssistant() = default;
    virtual void OnLevelGoalsInit(const Ref<level::LevelGoalsDataRuntime>& currentGoals) = 0;
    virtual void AppendWinStreakMoveCountInfo(contracts::Parameters& parameters) = 0;
};

}  // namespace game::rules
