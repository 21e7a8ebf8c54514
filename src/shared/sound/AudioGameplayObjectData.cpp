/*
 * Describes the sound assets by field and turns an impact speed into a volume and a screen height
 * into a pitch. The height goes through a curve to semitones and then to a pitch factor.
 */
#include "shared/sound/AudioGameplayObjectData.h"

#include "engine/core/Game.h"

namespace game::sound {

void AudioCollisionData::Describe(Fields& f) {
    f("CollisionThresholdMin", CollisionThresholdMin)("CollisionThresholdMax", CollisionThresholdMax);
    f("CollisionCooldown", CollisionCooldown)("VolumeFactor", VolumeFactor)("VolumeCurve", VolumeCurve);
    f("PitchCollisionByRelativePositionInViewport", PitchCollisionByRelativePositionInViewport);
    f("PitchMin", PitchMin)("PitchMax", PitchMax)("PitchCurve", PitchCurve);
}

float AudioCollisionData::SemitoneToPitchRange(float semitones) {
    semitones = std::clamp(semitones, -36.0f, 36.0f);
    // Thus +6 gives 1.5, +36 gives 4 and -18 gives 0.5; the clamp keeps the result from falling
    // below 0.
    return 1 + semitones / (semitones > 0 ? 12 : 36);
}

float AudioCollisionData::EvaluateVolumeFromDelta(float delta) const {
    // A maximum of 0 or less means full strength and avoids the division. With 5, a speed of 2
    // reads the curve at 0.4.
    float strength = CollisionThresholdMax > 0 ? Clamp01(delta / CollisionThresholdMax) : 1;
    return VolumeCurve.Evaluate(strength) * VolumeFactor;
}

float AudioCollisionData::EvaluateSemitonesFromNormalizedValue(float normalizedValue) const {
    return PitchMin + (PitchMax - PitchMin) * Clamp01(PitchCurve.Evaluate(normalizedValue));
}

float AudioCollisionData::EvaluatePitchFromNormalizedValue(float normalizedValue) const {
    return SemitoneToPitchRange(EvaluateSemitonesFromNormalizedValue(normalizedValue));
}

void GameplayObjectEvent::Describe(Fields& f) {
    f("Type", Type)("AudioEvent", AudioEvent)("Delay", Delay)("Keys", Keys);
}

void AudioGameplayObjectData::Describe(Fields& f) { f("CollisionData", CollisionData)("Events", Events); }

CONFIG_ASSET(AudioCollisionData);
CONFIG_ASSET(AudioGameplayObjectData);

}  // namespace game::sound
