// What a bubble was blasted by: each kind has its own way of bursting it.
#pragma once
#include "engine/core/Enum.h"

namespace game::boosters {

ENUM(ExplodedBy, None, TNT, Gem, Booster, Hatchling, FireSpirit, BoomClam, MegaBomb, StreakBoosterBot)

}  // namespace game::boosters
