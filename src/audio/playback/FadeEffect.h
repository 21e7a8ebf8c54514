// FadeEffect: the progress of an emitter's fade, by the mixer's clock. The voice itself ramps the samples.
#pragma once

namespace game::audio {

class FadeEffect {
public:
    void Start(double duration, bool fadeIn);  // A fade that reverses another one continues from its factor.
    void UpdateState();
    void End();

    bool HasCompleted() const { return m_elapsedTime >= m_duration; }

    void ResetForRecycling() { *this = {}; }

    float Factor = 1;

private:
    double m_duration = 0, m_startTime = 0, m_elapsedTime = 0;
    float m_factorAtStart = 0, m_factorAtEnd = 1;
    bool m_started = false;
};

}  // namespace game::audio
