// Clock: the one time source of the audio engine. It does not follow the game's time scale.
#pragma once
#include "engine/core/Time.h"

namespace game::audio {

struct Clock {
    static double Now() { return Time::Unscaled(); }  // Seconds since the start.
};

}  // namespace game::audio
