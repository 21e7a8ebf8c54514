/*
 * Releases the collected listeners and builds the handlers that post an audio event by name.
 */
#include "audio/radio/Bindable.h"

#include "audio/Core.h"
#include "engine/core/Game.h"

namespace game::audio {

void Bindable::Unbind() {
    for (auto& listener : m_listeners) listener.Dispose();
    m_listeners.clear();
}

Action<> Bindable::MakePoster(const std::string& eventName) {
    if (eventName.empty()) {
        LogWarning("Bind: Skipping bind. Str was null");
        return {};
    }
    // Captures a copy, since the handler outlives the argument.
    return [eventName] { Core::PostEvent(eventName); };
}

}  // namespace game::audio
