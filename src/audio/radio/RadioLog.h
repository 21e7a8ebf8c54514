// The radio's routine messages. They go to the audio log and not to the console.
#pragma once
#include <string>

namespace game::audio {

void LogRadio(const std::string& message);

}  // namespace game::audio
