// Random numbers for decoration. They are separate from the shared generator, so the UI cannot change how a level
// plays.
#pragma once
#include "engine/core/Random.h"

namespace game::ui {

Random& LooksDice();

}  // namespace game::ui
