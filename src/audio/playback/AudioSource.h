// AudioSource: the reusable settings of one sound, and the voice of the mixer that plays them.
// The voice starts late in the frame, so the volume and pitch that a caller sets after a post hold from the first
// sample.
#pragma once
#include "audio/parameters/ParameterValue.h"
#include "engine/sound/Mixer.h"

namespace game::audio {

class StereoDelayEffect;

struct AudioSourceSettings {
    float Volume = 1, Pitch = 1, PanStereo = 0, StereoDelayPanning = 0;
    bool LoopClip = false, BypassEffects = false;
    int Priority = 0;
    AudioMixerGroup OutputAudioMixerGroup;

    // These shape how the position of the tracked object is heard. A curve that has keys replaces the plain value.
    float SpatialBlend = 0, Spread = 0, DopplerLevel = 0, MinDistance = 1, MaxDistance = 500;
    AudioRolloff Rolloff;
    Curve SpatialBlendCurve, SpreadCurve;

    bool IsPositional() const { return SpatialBlend > 0 || !SpatialBlendCurve.Empty(); }
};

struct Placement {                          // Where a sound is, as seen from the camera.
    float side = 0;                         // From -1 at the left edge of the view to 1 at the right edge.
    float distance = 0, recedingSpeed = 0;  // World units, and world units a second.
};

struct ReverbSettings {  // Levels are in millibels, times in seconds, and the last two in percent.
    float dryLevel, room, roomHF, roomLF, decayTime, decayHFRatio, reflectionsLevel, reflectionsDelay;
    float reverbLevel, reverbDelay, hfReference, lfReference, diffusion, density;
};

class AudioSource {
public:
    // Changes to the settings and filters reach a running voice with this call. Unusable numbers never do.
    void ApplySettings();

    void EnableLowPassFilter(float cutoffFrequency, float resonanceQualityFactor);
    void EnableHighPassFilter(float cutoffFrequency, float resonanceQualityFactor);
    void EnableEchoFilter(float decayRatio, float delaySeconds, float dryMix, float wetMix);
    void EnableDistortionFilter(float distortionLevel);
    void EnableReverbFilter(const ReverbSettings& reverb);
    void EnableChorusFilter(float dryMix, float wetMix1, float wetMix2, float wetMix3, float delayMilliseconds,
                            float rate, float depth);

    void DisableFilter(FilterKind kind) { m_filters[static_cast<std::size_t>(kind)].reset(); }

    bool IsAudioSourcePlaying() const { return m_active && (!m_voice || m_voice->IsPlaying()); }

    double PlaybackTime() const { return m_voice ? m_voice->Position() : m_startTime; }  // Seconds into the clip.

    void SetPlaybackTime(double seconds);

    bool IsVirtual() const { return m_isVirtual; }

    void SetVirtual(bool isVirtual);  // A virtual source runs on in silence.
    void StartPendingVoice(Mixer& mixer);

    AudioSourceSettings Settings;

protected:
    void PlaySource(float fade);
    void PauseSource(float fade);
    void StopSource(float fade);
    void ResetSource();

    Ref<Sound> m_clip;
    std::optional<Placement> m_placement;

private:
    struct Levels {
        float volume = 1, pitch = 1, pan = 0;
    };

    Levels ComputeLevels() const;
    FilterValues& EnableFilter(FilterKind kind);
    void ApplyEffects();

    std::array<std::optional<FilterValues>, static_cast<std::size_t>(FilterKind::Distortion) + 1> m_filters;
    std::shared_ptr<StereoDelayEffect> m_stereoDelay;
    std::optional<float> m_pendingFadeIn;  // It has a value while the start of the voice is still to come.
    double m_startTime = 0;
    bool m_active = false, m_isVirtual = false;

    Ref<Voice> m_voice;
    PlayOptions m_applied;  // What the voice was last told.
};

}  // namespace game::audio
