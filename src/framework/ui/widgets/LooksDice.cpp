/*
 * Holds the one generator for decoration, seeded with 1 at the start and at each static reset, so
 * its sequence repeats.
 */
#include "framework/ui/widgets/LooksDice.h"

#include "engine/core/Game.h"

namespace game::ui {

static Random s_dice(1);

STATIC_RESET(ReseedLooksDice) { s_dice.Seed(1); }

Random& LooksDice() { return s_dice; }

}  // namespace game::ui
