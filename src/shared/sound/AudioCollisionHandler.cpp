/*
 * Turns physics contacts into sounds. ProcessCollision rejects a contact by cooldown, then by
 * impact speed, then by screen position; HandleAudio posts the event and adjusts the volume and
 * pitch of the playbacks it launched. The cooldown belongs to the data asset, so objects that
 * share an asset also share its silence.
 */
#include "shared/sound/AudioCollisionHandler.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/physics/Contact.h"
#include "shared/sound/AudioGameplaySystem.h"

namespace game::sound {

void AudioCollisionHandler::ProcessCollision(const Ref<Component>& component, const Contact& collision) {
    auto source = component.As<contracts::IAudioCollisionSource>();
    if (!source)
        return LogError("Cannot process collision for component " + component->Class().Name() + " on object " +
                        component->Owner()->Name() + " as it does not implement IAudioCollidable");
    auto data = source->AudioData().As<AudioGameplayObjectData>();
    if (!data || !data->CollisionData) return;
    auto cooldown = m_collisionCooldownLookup.find(data.Get());
    if (cooldown != m_collisionCooldownLookup.end() && cooldown->second > Time::Now()) return;
    float delta = std::abs(collision.speed);
    // A hit that is too soft or off screen returns before HandleAudio, so it does not start a
    // cooldown that would mute a harder one.
    if (delta < data->CollisionData->CollisionThresholdMin) return;
    auto object = component->Owner();
    // The negative pad narrows the screen: with -0.02, heights from 0.02 to just below 0.98 pass.
    if (m_gameplaySystem->IsPositionInViewport(object->Position(), ViewportPad)) HandleAudio(object, data, delta);
}

void AudioCollisionHandler::HandleAudio(const Ref<Entity>& object, const Ref<AudioGameplayObjectData>& data,
                                        float delta) {
    auto* event = m_gameplaySystem->ResolveEvent(data, records::AudioGameplayTrigger::Collision);
    if (!event) return;
    auto& tuning = *data->CollisionData;
    float height = m_gameplaySystem->NormalizePositionToViewport(object->Position()).y;
    // This share replaces the part of the volume that VolumeFactor sets aside. With a factor of
    // 0.2 and a combined volume of 1, a share of 0.05 gives 0.85 and a share of 0.2 gives 1.
    float share = tuning.EvaluateVolumeFromDelta(delta);
    auto result = audio::Core::PostEvent(event->AudioEvent, object, event->Delay);
    m_collisionCooldownLookup[data.Get()] = Time::Now() + tuning.CollisionCooldown;
    for (auto& instance : result->GetLaunchedPlaybackInstances()) {
        // A negative factor would make the softest hits of a quiet node louder again.
        float factor = share + instance->GetCombinedValue(audio::FloatParameter::Volume) - tuning.VolumeFactor;
        instance->SetVolume(std::max(factor, 0.0f));
        if (tuning.PitchCollisionByRelativePositionInViewport)
            instance->SetPitch(tuning.EvaluatePitchFromNormalizedValue(height));
    }
}

}  // namespace game::sound
