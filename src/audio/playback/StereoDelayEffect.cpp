/*
 * Shifts one stereo channel against the other through a delay line; the sign of a single atomic
 * count picks the side.
 */
#include "audio/playback/StereoDelayEffect.h"

namespace game::audio {

void StereoDelayEffect::SetStereoDelayPanning(float panningDelay) {
    m_signedDelayFrames = RoundHalfEven(std::clamp(panningDelay, -1.0f, 1.0f) * SAMPLE_RATE);
}

void StereoDelayEffect::ApplyStereoDelayPanning(Block block) {
    // One read per block keeps length and side constant throughout it.
    int delay = m_signedDelayFrames;
    if (std::abs(delay) < 2) return;
    for (auto& frame : block) {
        Stereo late = m_line.Read(std::abs(delay)), lead = frame * LEAD_ATTENUATION;
        m_line.Write(frame);
        frame = delay > 0 ? Stereo{lead.left, late.right} : Stereo{late.left, lead.right};
    }
}

}  // namespace game::audio
