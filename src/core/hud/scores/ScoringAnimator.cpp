/*
 * Shows an addition in two parts that run side by side: a copy of the template text rises and
 * fades, and after a delay the label pops to the new total. The list overload awaits one addition
 * after the other and carries the sum along. The label is not read back, so the caller has to pass
 * the score it starts from. Subclasses change the flying text in FlyingScoreSetup, which receives
 * the text and its sequence.
 */
#include "core/hud/scores/ScoringAnimator.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/Fade.h"

namespace game::hud {

void ScoringAnimator::Describe(Fields& f) {
    f("m_scoreText", m_scoreText)("m_scoreAddsUpFlyingTextTemplate", m_scoreAddsUpFlyingTextTemplate);
    f("m_flyingTimeSeconds", m_flyingTimeSeconds)("m_scoreAddsUpDelayMs", m_scoreAddsUpDelayMs);
    f("m_scoreScaleCurve", m_scoreScaleCurve)("m_scoreScale", m_scoreScale);
    f("m_scoreScaleDurationSec", m_scoreScaleDurationSec)("m_flyingScoreHeight", m_flyingScoreHeight);
    f.Operation("Animate", this, &ScoringAnimator::Animate);
}

void ScoringAnimator::Animate() { AnimateScore({10, 20, 30, 40, 50}, 0).Forget(); }

Task<> ScoringAnimator::AnimateScore(std::vector<int> scoresToAdd, int currentScore) {
    auto destroyed = DestroyToken();
    for (int score : scoresToAdd) {
        if (destroyed.IsCancelled()) co_return;
        co_await AnimateScore(score, currentScore);
        currentScore += score;
    }
}

Task<> ScoringAnimator::AnimateScore(int scoreToAdd, int currentScore) {
    auto destroyed = DestroyToken();
    if (destroyed.IsCancelled()) co_return;
    // Not awaited, so the rise goes on beside the wait. By default both last 0.5 seconds, and the
    // text has faded about when the total pops.
    FlyingScoreAnimate(scoreToAdd).Forget();
    co_await Settled(Delay(static_cast<float>(m_scoreAddsUpDelayMs) / 1000, destroyed));
    // The object can be destroyed during the wait, and the label must not be animated after that.
    if (!destroyed.IsCancelled()) co_await ScoreChangeAnimate(scoreToAdd, currentScore);
}

Task<> ScoringAnimator::FlyingScoreAnimate(int scoreToAdd) {
    auto text = Instantiate(m_scoreAddsUpFlyingTextTemplate, Owner());
    auto flyer = text->Owner();
    flyer->SetLocalScale(1);
    flyer->SetActive(true);

    auto rise = TweenSequence::Make(flyer);
    rise->Append(LocalMoveTo(flyer, flyer->LocalPosition() + Vec2{0, m_flyingScoreHeight}, m_flyingTimeSeconds));
    // Called after the Append, so tweens that a subclass joins start together with the rise.
    FlyingScoreSetup(scoreToAdd, *text, *rise);
    rise->Join(AlphaTo(flyer, 0, m_flyingTimeSeconds)->SetFrom(1)->SetEase(Ease::InCubic));

    co_await Delay(m_flyingTimeSeconds, DestroyToken());
    Destroy(flyer);
}

void ScoringAnimator::FlyingScoreSetup(int scoreToAdd, RichText& flyingTextInstance, TweenSequence&) {
    flyingTextInstance.SetText("+" + std::to_string(scoreToAdd));
    flyingTextInstance.Owner()->SetActive(true);
}

Task<> ScoringAnimator::ScoreChangeAnimate(int scoreToAdd, int currentScore) {
    // Two pops would compete for the label's scale. If the old one is killed before its text call,
    // its total is not shown, but the new total comes from the arguments and doesn't depend on it.
    if (m_scoreChangeSequence) m_scoreChangeSequence->Kill();
    auto label = m_scoreText->Owner();
    auto pop = m_scoreChangeSequence = TweenSequence::Make(label);
    pop->Append(ScaleTo(label, m_scoreScale, m_scoreScaleDurationSec));
    // The text changes between the two halves, when the label has reached m_scoreScale: 100 and an
    // addition of 20 turn into 120 there.
    pop->AppendCall([text = m_scoreText, total = currentScore + scoreToAdd] { text->SetText(std::to_string(total)); });
    pop->Append(ScaleTo(label, 1, m_scoreScaleDurationSec));
    if (!m_scoreScaleCurve.Keys().empty()) pop->SetEase(m_scoreScaleCurve);
    return pop->Done();
}

COMPONENT(ScoringAnimator);

}  // namespace game::hud
