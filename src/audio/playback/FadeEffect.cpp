/*
 * Derives a fade factor from the mixer's clock: Start fixes both ends, and UpdateState recomputes
 * the factor between them.
 */
#include "audio/playback/FadeEffect.h"

#include "engine/sound/AudioOutput.h"

namespace game::audio {

void FadeEffect::Start(double duration, bool fadeIn) {
    m_factorAtEnd = fadeIn ? 1 : 0;
    // Only a first fade jumps to the opposite end; one that starts at 0.4 during another continues
    // from 0.4.
    if (!std::exchange(m_started, true)) Factor = 1 - m_factorAtEnd;
    m_factorAtStart = Factor;
    m_duration = duration;
    m_elapsedTime = 0;
    m_startTime = AudioOutput::GetMixer().Clock();
}

void FadeEffect::UpdateState() {
    m_elapsedTime = AudioOutput::GetMixer().Clock() - m_startTime;
    float progress = m_duration > 0 ? Clamp01(static_cast<float>(m_elapsedTime / m_duration)) : 1;
    Factor = Lerp(m_factorAtStart, m_factorAtEnd, progress);
}

void FadeEffect::End() {
    m_started = false;
    m_elapsedTime = m_duration;
}

}  // namespace game::audio
