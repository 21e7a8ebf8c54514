// ScoringAnimator adds points to a score label: a plus text rises, then the total pops and shows the new sum.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Curve.h"
#include "engine/scene/Entity.h"

namespace game::hud {

class ScoringAnimator : public Component {
public:
    void Describe(Fields& f) override;

    // The additions are shown one after the other. The tasks end quietly when the object is destroyed.
    Task<> AnimateScore(std::vector<int> scoresToAdd, int currentScore);
    virtual Task<> AnimateScore(int scoreToAdd, int currentScore);

protected:
    virtual Task<> FlyingScoreAnimate(int scoreToAdd);
    virtual void FlyingScoreSetup(int scoreToAdd, RichText& flyingTextInstance, TweenSequence& sequence);

    float m_flyingTimeSeconds = 0.5f;

private:
    Task<> ScoreChangeAnimate(int scoreToAdd, int currentScore);
    void Animate();  // Shows sample additions, for designers.

    Ref<RichText> m_scoreText, m_scoreAddsUpFlyingTextTemplate;
    int m_scoreAddsUpDelayMs = 500;  // From the start of the rise to the pop of the total.
    Curve m_scoreScaleCurve;
    Vec2 m_scoreScale{1, 1};
    float m_scoreScaleDurationSec = 0.1f;  // Each half of the pop takes this long.
    float m_flyingScoreHeight = 50;
    Ref<TweenSequence> m_scoreChangeSequence;
};

}  // namespace game::hud
