/*
 * Resolves what an object's data asset says about a trigger and posts the matching event on that
 * object. The entries of an asset are indexed by trigger type and key on first use, and later
 * lookups read that index. Positions are also converted to the viewport here, to tell whether
 * something is on screen.
 */
#include "shared/sound/AudioGameplaySystem.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/render/Camera.h"

namespace game::sound {

using audio::Core;

static constexpr auto KEY_BIRDPROOF = "gameplay/birdproof/block";

AudioGameplaySystem::Registration& AudioGameplaySystem::EnsureDataIsRegistered(
    const Ref<AudioGameplayObjectData>& data) {
    auto [entry, isNew] = m_eventRegistry.try_emplace(data.Get());
    auto& registration = entry->second;
    // An asset is indexed once, so later changes to its Events have no effect here.
    if (!isNew) return registration;
    registration.data = data;
    // A type without sub keys is filed under the empty key. One with sub keys but an empty list
    // gets no entry, and of two entries with the same type and key the later wins.
    for (auto& event : data->Events)
        for (auto& key : CanTypeUseSubKeys(event.Type) ? event.Keys : std::vector<std::string>{""})
            registration.events[{event.Type, key}] = {event.AudioEvent, event.Delay};
    return registration;
}

const AudioGameplaySystem::ResolvedEvent* AudioGameplaySystem::ResolveEvent(const Ref<AudioGameplayObjectData>& data,
                                                                            Trigger type, const std::string& key) {
    if (!data) return nullptr;
    auto& events = EnsureDataIsRegistered(data).events;
    auto found = events.find({type, CanTypeUseSubKeys(type) ? key : ""});
    return found == events.end() ? nullptr : &found->second;
}

Ref<audio::PostResult> AudioGameplaySystem::OnProcessEvent(const Ref<Component>& component, Trigger type,
                                                           const std::string& key) {
    auto object = component.As<contracts::IAudioGameplayObject>();
    auto data = object ? object->AudioData().As<AudioGameplayObjectData>() : nullptr;
    // Collisions are left to the collision handler, which calls ResolveEvent after its own checks
    // of speed and cooldown.
    if (!data || type == Trigger::Collision) return nullptr;
    auto* event = ResolveEvent(data, type, key);
    if (!event) {
        EnsureDataIsRegistered(data).loggedMissingEvents.emplace(type, key);
        return nullptr;
    }
    auto delay = event->Delay != 0 ? std::optional(event->Delay) : std::nullopt;
    return Core::PostEvent(event->AudioEvent, component->Owner(), delay);
}

void AudioGameplaySystem::OnBirdPowerBlocked(const Ref<Entity>& object) { Core::PostEvent(KEY_BIRDPROOF, object); }

bool AudioGameplaySystem::IsPositionInViewport(Vec2 position, Vec2 padding) {
    Vec2 at = NormalizePositionToViewport(position);
    return at.x >= -padding.x && at.x < 1 + padding.x && at.y >= -padding.y && at.y < 1 + padding.y;
}

Vec2 AudioGameplaySystem::NormalizePositionToViewport(Vec2 position) {
    auto camera = Camera::WithTag("MainCamera");
    // Without a main camera the result lies off screen, unless the padding is 1 or more on both
    // axes.
    return camera ? camera->ToViewport(position) : Vec2{-1, -1};
}

}  // namespace game::sound
