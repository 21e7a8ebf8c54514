// The levels of the audio log. An entry passes a threshold when its level is at least as high.
#pragma once
#include "engine/core/Enum.h"

namespace game::audio {

ENUM(LogLevel, Debug = 1, Info = 2, Warning = 4, Error = 8)

}  // namespace game::audio
