/*
 * Turns the settings of one sound into the levels and effects of a mixer voice. PlaySource only
 * notes a fade-in when there is no voice, and StartPendingVoice later creates the voice with the
 * settings of that moment. From then on ApplySettings compares fresh levels with m_applied and
 * sends only the differences. The Enable functions store checked filter values in m_filters, and
 * ApplyEffects carries them to the voice. StopSource without a fade lets the voice go, and
 * ResetSource then clears the rest.
 */
#include "audio/playback/AudioSource.h"

#include "audio/parameters/ParameterDefaults.h"
#include "audio/playback/StereoDelayEffect.h"
#include "engine/sound/AudioOutput.h"

namespace game::audio {
namespace {

using Float = FloatParameter;

constexpr float HIGHEST_GAIN = 16;     // The parameters have no upper limit, but sums of samples must stay finite.
constexpr float LONGEST_FADE = 3600;   // Seconds. The mixer counts the frames of a fade in an int.
constexpr float SPEED_OF_SOUND = 343;  // World units a second.

// NaN needs its own test, because std::clamp would pass it through. Infinity ends at a limit.
float Within(float value, float low, float high, float ifNotANumber) {
    return std::isnan(value) ? ifNotANumber : std::clamp(value, low, high);
}

// NaN becomes the parameter's default, and other values are held to its absolute range.
float Usable(Float parameter, float value) {
    if (std::isnan(value)) return ParameterDefaults::DefaultValue(parameter);
    return ParameterDefaults::GetDefaultsFor(parameter).Clamp(value);
}

float Gain(float value) { return Within(value, 0, HIGHEST_GAIN, 0); }

// Millibels are hundredths of a decibel, so -600 is passed on as -6. At -10000 and below the
// result is exactly 0, where the conversion would leave a tiny gain.
float MillibelGain(Float parameter, float millibels) {
    constexpr float SILENT = -10000;
    millibels = Usable(parameter, millibels);
    return millibels > SILENT ? ToGain(millibels / 100) : 0;
}

float DistanceGain(const AudioSourceSettings& settings, float distance) {
    // Distances that are negative or in the wrong order are repaired here. With 5 and 5 the
    // farthest becomes 5.01, so the linear rule does not divide by zero.
    float nearest = std::max(settings.MinDistance, 0.0f), farthest = std::max(settings.MaxDistance, nearest + 0.01f);
    float heard = std::clamp(distance, nearest, farthest);
    // With a MinDistance of 1, a sound at 4 gets 1/4. The fall ends at MaxDistance, so the sound
    // does not reach silence there. The test for 0 covers a sound at the listener with no
    // MinDistance.
    if (settings.Rolloff.Mode == AudioRolloffMode::Logarithmic) return heard > 0 ? nearest / heard : 1;
    if (settings.Rolloff.Mode == AudioRolloffMode::Custom && !settings.Rolloff.CustomCurve.Empty())
        return settings.Rolloff.CustomCurve.Evaluate(distance / farthest);
    // Also used for Custom with an empty curve. From 1 to 11, a distance of 6 gives 5/10, which is
    // half.
    return (farthest - heard) / (farthest - nearest);
}

}  // namespace

// A virtual source has no volume but keeps its pitch and pan. Without a placement, or for a sound
// that is not positional, the settings count as they are.
AudioSource::Levels AudioSource::ComputeLevels() const {
    Levels levels{m_isVirtual ? 0 : Settings.Volume, Settings.Pitch, Settings.PanStereo};
    if (m_placement && Settings.IsPositional()) {
        // A curve replaces the plain setting when it has keys. It is read at the distance divided
        // by MaxDistance, which is held above zero for the division.
        auto atDistance = [&](const Curve& curve, float plain) {
            return curve.Empty() ? plain
                                 : curve.Evaluate(m_placement->distance / std::max(Settings.MaxDistance, 0.01f));
        };
        float blend = Clamp01(atDistance(Settings.SpatialBlendCurve, Settings.SpatialBlend));
        float spread = std::clamp(atDistance(Settings.SpreadCurve, Settings.Spread), 0.0f, 360.0f);
        // Receding at 34.3 with full blend and a DopplerLevel of 1 gives 0.1, so the pitch is
        // divided by 1.1. The limits keep the change between half and double pitch.
        float speed = Within(blend * Settings.DopplerLevel * m_placement->recedingSpeed / SPEED_OF_SOUND, -0.5f, 1, 0);
        levels.volume *= Lerp(1.0f, DistanceGain(Settings, m_placement->distance), blend);
        // A spread of 0 keeps the whole side, 90 keeps half, and 360 swaps left and right.
        levels.pan += blend * m_placement->side * (1 - spread / 180);  // At 180 degrees it surrounds the listener.
        levels.pitch /= 1 + speed;
    }
    constexpr float HIGHEST_PITCH = 8;
    // If a setting or curve yields NaN, the sound is silent, at normal pitch or in the centre.
    return {Gain(levels.volume), Within(levels.pitch, 0, HIGHEST_PITCH, 1), Within(levels.pan, -1, 1, 0)};
}

void AudioSource::StartPendingVoice(Mixer& mixer) {
    if (!m_pendingFadeIn) return;
    auto levels = ComputeLevels();
    // This record must match what the voice receives, since ApplySettings leaves out values that
    // are equal to it. Taking the fade out of m_pendingFadeIn makes sure that one PlaySource
    // starts one voice.
    m_applied = {.bus = Settings.OutputAudioMixerGroup,
                 .volume = levels.volume,
                 .pitch = levels.pitch,
                 .pan = levels.pan,
                 .fadeIn = *std::exchange(m_pendingFadeIn, std::nullopt),
                 .from = m_startTime,
                 .loop = {.on = Settings.LoopClip}};
    m_voice = mixer.Play(m_clip, m_applied);
    ApplyEffects();
}

void AudioSource::ApplySettings() {
    if (!m_voice) return;
    auto [volume, pitch, pan] = ComputeLevels();
    auto& bus = Settings.OutputAudioMixerGroup;
    // std::exchange stores the new value and returns the old one, so each line updates the record
    // and tests for a change in one step.
    if (std::exchange(m_applied.volume, volume) != volume) m_voice->SetVolume(volume);
    if (std::exchange(m_applied.pitch, pitch) != pitch) m_voice->SetPitch(pitch);
    if (std::exchange(m_applied.pan, pan) != pan) m_voice->SetPan(pan);
    if (std::exchange(m_applied.loop.on, Settings.LoopClip) != Settings.LoopClip) m_voice->SetLoop(m_applied.loop);
    // No bus means the master bus, which must be named when a running voice moves back to it.
    if (std::exchange(m_applied.bus, bus) != bus) m_voice->SetBus(bus ? bus : AudioOutput::GetMixer().Master());
    ApplyEffects();
}

void AudioSource::ApplyEffects() {
    float stereoDelay = Within(Settings.StereoDelayPanning, -1, 1, 0);
    // Once made, the effect stays and is set to 0 instead of being removed. A voice that never
    // uses the delay gets no effect.
    if (m_stereoDelay) {
        m_stereoDelay->SetStereoDelayPanning(stereoDelay);
    } else if (stereoDelay != 0) {
        m_stereoDelay = std::make_shared<StereoDelayEffect>(stereoDelay);
        // The callback shares ownership, so the effect lives on with the voice after StopSource
        // drops m_stereoDelay.
        m_voice->SetProcess([effect = m_stereoDelay](Block block) { effect->ApplyStereoDelayPanning(block); });
    }

    // Leaves early only if no filter is wanted and the voice has none. Existing filters must still
    // be visited, because they may have to be switched off.
    if (m_voice->Filters().empty() && std::ranges::none_of(m_filters, &std::optional<FilterValues>::has_value)) return;
    // BypassEffects has no effect on a source that plays into a mixer group.
    bool bypassed = Settings.BypassEffects && !Settings.OutputAudioMixerGroup;
    for (auto& filter : m_voice->Filters())
        filter->SetEnabled(!bypassed && m_filters[static_cast<std::size_t>(filter->Kind())]);
    for (std::size_t kind = 0; kind < m_filters.size(); ++kind) {
        if (bypassed || !m_filters[kind]) continue;
        // A filter of this kind is reused if the voice has one, so repeated calls do not stack
        // filters.
        auto filter = m_voice->Find(static_cast<FilterKind>(kind));
        if (!filter) filter = m_voice->Add(static_cast<FilterKind>(kind));
        for (std::size_t i = 0; i < m_filters[kind]->size(); ++i) {
            auto value = static_cast<FilterValue>(i);
            if (float wanted = (*m_filters[kind])[value]; wanted != filter->Get(value)) filter->Set(value, wanted);
        }
    }
}

// Starts again from the defaults and drops the values of an earlier call. The reference is good
// until this kind is enabled again or reset, and the voice hears the values at the next
// ApplyEffects.
FilterValues& AudioSource::EnableFilter(FilterKind kind) {
    return m_filters[static_cast<std::size_t>(kind)].emplace(FilterValues::Defaults(kind));
}

void AudioSource::EnableLowPassFilter(float cutoffFrequency, float resonanceQualityFactor) {
    auto& values = EnableFilter(FilterKind::LowPass);
    values[FilterValue::Cutoff] = Usable(Float::LowPassCutoff, cutoffFrequency);
    values[FilterValue::Resonance] = Usable(Float::LowPassResonanceQ, resonanceQualityFactor);
}

void AudioSource::EnableHighPassFilter(float cutoffFrequency, float resonanceQualityFactor) {
    auto& values = EnableFilter(FilterKind::HighPass);
    values[FilterValue::Cutoff] = Usable(Float::HighPassCutoff, cutoffFrequency);
    values[FilterValue::Resonance] = Usable(Float::HighPassResonanceQ, resonanceQualityFactor);
}

// The two mixes pass through Gain, so NaN silences them and they may rise to 16, while the ratio
// and the delay follow their parameter limits.
void AudioSource::EnableEchoFilter(float decayRatio, float delaySeconds, float dryMix, float wetMix) {
    auto& values = EnableFilter(FilterKind::Echo);
    values[FilterValue::Decay] = Usable(Float::EchoDecayRatio, decayRatio);
    values[FilterValue::Delay] = Usable(Float::EchoDelay, delaySeconds);
    values[FilterValue::Dry] = Gain(dryMix);
    values[FilterValue::Wet] = Gain(wetMix);
}

void AudioSource::EnableDistortionFilter(float distortionLevel) {
    EnableFilter(FilterKind::Distortion)[FilterValue::Level] = Usable(Float::DistortionLevel, distortionLevel);
}

void AudioSource::EnableReverbFilter(const ReverbSettings& reverb) {
    using enum FilterValue;
    auto& values = EnableFilter(FilterKind::Reverb);
    // The room level scales both the reverb and the reflections but not the dry sound. A room of
    // -10000 therefore leaves only the dry sound.
    float room = MillibelGain(Float::ReverbRoom, reverb.room);
    values[Dry] = MillibelGain(Float::ReverbDryLevel, reverb.dryLevel);
    values[Wet] = room * MillibelGain(Float::ReverbLevel, reverb.reverbLevel);
    values[Reflections] = room * MillibelGain(Float::ReverbReflectionsLevel, reverb.reflectionsLevel);
    values[HighGain] = MillibelGain(Float::ReverbRoomHF, reverb.roomHF);
    values[LowGain] = MillibelGain(Float::ReverbRoomLF, reverb.roomLF);
    values[Decay] = Usable(Float::ReverbDecayTime, reverb.decayTime);
    values[HighDecay] = Usable(Float::ReverbDecayHFRatio, reverb.decayHFRatio);
    values[ReflectionsDelay] = Usable(Float::ReverbReflectionsDelay, reverb.reflectionsDelay);
    // The reverb delay counts from the reflections: 0.02 and 0.04 seconds give 0.06.
    values[Delay] = values[ReflectionsDelay] + Usable(Float::ReverbDelay, reverb.reverbDelay);
    values[HighReference] = Usable(Float::ReverbHFReference, reverb.hfReference);
    values[LowReference] = Usable(Float::ReverbLFReference, reverb.lfReference);
    // Percent become fractions here and in the next line, so 100 gives 1.
    values[Diffusion] = Usable(Float::ReverbDiffusion, reverb.diffusion) / 100;
    values[Density] = Usable(Float::ReverbDensity, reverb.density) / 100;
}

void AudioSource::EnableChorusFilter(float dryMix, float wetMix1, float wetMix2, float wetMix3, float delayMilliseconds,
                                     float rate, float depth) {
    using enum FilterValue;
    auto& values = EnableFilter(FilterKind::Chorus);
    values[Dry] = Usable(Float::ChorusDryMix, dryMix);
    values[Wet] = Usable(Float::ChorusWetMix1, wetMix1);
    values[Wet2] = Usable(Float::ChorusWetMix2, wetMix2);
    values[Wet3] = Usable(Float::ChorusWetMix3, wetMix3);
    // The setting is in milliseconds and the filter value in seconds: 40 gives 0.04.
    values[Delay] = Usable(Float::ChorusDelay, delayMilliseconds) / 1000;
    values[Rate] = Usable(Float::ChorusRate, rate);
    values[Depth] = Usable(Float::ChorusDepth, depth);
}

// A time that is not finite is ignored, and a negative one means the start. Without a voice the
// time is kept for StartPendingVoice, until StopSource sets it back to 0.
void AudioSource::SetPlaybackTime(double seconds) {
    if (!std::isfinite(seconds)) return;
    m_startTime = std::max(seconds, 0.0);
    if (m_voice) m_voice->Seek(m_startTime);
}

void AudioSource::SetVirtual(bool isVirtual) {
    if (std::exchange(m_isVirtual, isVirtual) != isVirtual) ApplySettings();
}

// An existing voice resumes where it was. Otherwise the fade waits for StartPendingVoice, and a
// fade that is negative or NaN becomes 0.
void AudioSource::PlaySource(float fade) {
    fade = Within(fade, 0, LONGEST_FADE, 0);
    m_active = true;
    if (m_voice)
        m_voice->Resume(fade);
    else
        m_pendingFadeIn = fade;
}

void AudioSource::PauseSource(float fade) {
    // A sound paused before its voice exists must not start later. The next PlaySource sets a new
    // fade-in.
    m_pendingFadeIn.reset();
    if (m_voice) m_voice->Pause(Within(fade, 0, LONGEST_FADE, 0));
}

void AudioSource::StopSource(float fade) {
    m_pendingFadeIn.reset();
    if (m_voice && m_voice->IsPlaying()) m_voice->Stop(Within(fade, 0, LONGEST_FADE, 0));
    // During a fade the voice is still needed, so the source stays active. AudioEmitter calls
    // again with 0 when the fade has completed, and the lines below then release it.
    if (fade > 0) return;
    m_active = false;
    m_startTime = 0;
    m_voice = nullptr;
    m_stereoDelay = nullptr;  // It stays with the voice, which may still ring out.
}

// Call this after StopSource(0), because the voice, the start time and the active flag are not
// touched here.
void AudioSource::ResetSource() {
    Settings = {};
    for (auto& filter : m_filters) filter.reset();
    m_clip = nullptr;
    m_placement.reset();
    m_isVirtual = false;
}

}  // namespace game::audio
