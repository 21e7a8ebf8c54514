/*
 * Empties all connected channels on a static reset. The list itself stays, because a channel
 * registers only once, at its first Connect.
 */
#include "audio/radio/RadioChannel.h"

#include "engine/core/Game.h"

namespace game::audio {

static std::vector<void (*)()> s_clears;

void RadioBus::Register(void (*clear)()) { s_clears.push_back(clear); }

void RadioBus::Clear() {
    for (auto clear : s_clears) clear();
}

STATIC_RESET(ClearRadioChannels) { RadioBus::Clear(); }

}  // namespace game::audio
