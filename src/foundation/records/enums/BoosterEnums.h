// Enumerations for booster birds and their blasts.
// Their names and numbers appear in stored data, in requests and in analytics, so they must not change.
#pragma once
#include "engine/core/Enum.h"

namespace game::records {

ENUM(BirdType, None = -1, Rusk, Quillo, Gusk)
ENUM(BlastFlag, None, Horizontal, Vertical, FourWay, Circle)
FLAGS(BlastFlag)
ENUM(BoosterActionType, None = -1, Appear, Merge, Fuze, Attack)
ENUM(BoosterActivationType, UserActivated, ChainReaction)
ENUM(BoosterFormType, Matched, Fused, WinStreak, PreLevel, Unfrozen, PrePlaced)
ENUM(BoosterType, Rusk, MediumRusk, BigRusk, Quillo, MediumQuillo, BigQuillo, Gusk, MediumGusk, BigGusk, Hatchling)
ENUM(PreLevelBoosterID, Undefined, Booster1, Booster2, Booster3)

}  // namespace game::records
