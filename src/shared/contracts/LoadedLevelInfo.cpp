#include "shared/contracts/LoadedLevelInfo.h"

#include "engine/core/Game.h"
#include "foundation/records/Levels.h"

namespace game::contracts {

records::DifficultyLabelType LoadedLevelInfo::DifficultyLabel() const {
    if (LevelData) return LevelData->LevelGoalData()->DifficultyLabel;
    LogError("LoadedLevelInfo.DifficultyLabel was read before LevelData was set.");
    return records::DifficultyLabelType::Normal;
}

int LoadedLevelInfo::Difficulty() const {
    if (LevelData) return LevelData->LevelGoalData()->Difficulty;
    LogError("LoadedLevelInfo.Difficulty was read before LevelData was set.");
    return 0;
}

bool LoadedLevelInfo::IsRewardLevel() const {
    auto goals = LevelData ? LevelData->LevelGoalData() : nullptr;
    return goals && std::any_of(goals->Goals.begin(), goals->Goals.end(),
                                [](auto& goal) { return goal.Type == records::GoalType::Reward; });
}

}  // namespace game::contracts
