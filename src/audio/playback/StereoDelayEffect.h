// StereoDelayEffect: places a sound by delaying one channel a little and lowering the other.
#pragma once
#include <atomic>

#include "engine/sound/Dsp.h"

namespace game::audio {

class StereoDelayEffect {
public:
    static constexpr float LEAD_ATTENUATION = 0.85f;

    explicit StereoDelayEffect(float panningDelay) { SetStereoDelayPanning(panningDelay); }

    // Seconds from -1 to 1. A positive value delays the right channel, a negative one the left, and 0 turns it off.
    void SetStereoDelayPanning(float panningDelay);
    void ApplyStereoDelayPanning(Block block);  // This runs on the audio thread.

private:
    std::atomic<int> m_signedDelayFrames = 0;
    DelayLine m_line{SAMPLE_RATE};  // It has room for the longest delay, so the audio thread never sees it replaced.
};

}  // namespace game::audio
