// Enumerations for levels, their goals and their difficulty.
// Their names and numbers appear in stored data, in requests and in analytics, so they must not change.
#pragma once
#include "engine/core/Enum.h"

namespace game::records {

ENUM(CoreEvents, LoadCurrentSagaLevel)
ENUM(DifficultyLabelType, Normal, Hard, VeryHard, Tutorial)
ENUM(DifficultySkinTarget, InGameUI = 1, PowerupButtons)
ENUM(GoalType, Rescue, Collect, Reward)
ENUM(LevelContentType, None = -1, BuiltIn, OsprinAssets)
ENUM(LevelType, EditorMode, Saga, NimbraPeak, ExpertMode)
ENUM(SpawnDefinitionsAdjustType, Reset, SmallGroups, Grouped, Mixed)

}  // namespace game::records
