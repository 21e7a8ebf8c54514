// The assets that say how a kind of level object sounds. Examples are in content/core/sounds.
#pragma once
#include "engine/core/Curve.h"
#include "engine/scene/Assets.h"
#include "foundation/records/enums/AudioEnums.h"

namespace game::sound {

class AudioCollisionData : public ConfigAsset {
public:
    static float SemitoneToPitchRange(float semitones);  // Linear on each side of 0: +12 gives 2, -36 gives 0.

    void Describe(Fields& f) override;
    float EvaluateVolumeFromDelta(float delta) const;
    float EvaluatePitchFromNormalizedValue(float normalizedValue) const;
    float EvaluateSemitonesFromNormalizedValue(float normalizedValue) const;

    float CollisionThresholdMin = 2;  // The lowest impact speed that is heard.
    float CollisionThresholdMax = 5;  // The impact speed at the end of the volume curve.
    float CollisionCooldown = 0;      // Seconds, shared by all objects of a kind.
    float VolumeFactor = 0.2f;        // How much of the volume depends on the impact.
    Curve VolumeCurve;
    bool PitchCollisionByRelativePositionInViewport = false;
    float PitchMin = 0, PitchMax = 0;  // Semitones.
    Curve PitchCurve;                  // From the height on the screen to the share between PitchMin and PitchMax.
};

struct GameplayObjectEvent {
    void Describe(Fields& f);

    records::AudioGameplayTrigger Type = records::AudioGameplayTrigger::Custom;
    std::string AudioEvent;
    float Delay = 0;                  // Seconds.
    std::vector<std::string> Keys{};  // The animations or custom moments that this entry answers.
};

class AudioGameplayObjectData : public ConfigAsset {
public:
    void Describe(Fields& f) override;

    Ref<AudioCollisionData> CollisionData;  // Without it, collisions are silent.
    std::vector<GameplayObjectEvent> Events;
};

}  // namespace game::sound
