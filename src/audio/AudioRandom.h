// The audio engine's own random source. A level must play the same way whatever is heard of it.
#pragma once
#include "audio/parameters/Range.h"
#include "engine/core/Random.h"

namespace game::audio {

Random& AudioRandom();
float RandomIn(Range<float> range);  // Both bounds are included.

}  // namespace game::audio
