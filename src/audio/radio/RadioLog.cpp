/*
 * Passes messages on only if the environment variable exists, whatever its value; this is looked
 * up once, at the first call.
 */
#include "audio/radio/RadioLog.h"

#include "engine/core/Game.h"

namespace game::audio {

void LogRadio(const std::string& message) {
    static const bool s_isWanted = std::getenv("PLIMVALE_RADIO_LOG");
    if (s_isWanted) game::LogInfo(message);
}

}  // namespace game::audio
