/*
 * Plays the effects around the expert mode's path in four components that do not depend on each
 * other. Each is driven from outside through a few calls, such as Show, PlayAsync or FadeOut. The
 * message and the flag can be shown again, so they first finish a movement that still runs and
 * then start from their place of rest. The storm clears once and stays away. The tweens here run
 * on unscaled time, so a changed game speed does not affect them.
 */
#include "events/kinds/expert/ExpertModeEffects.h"

#include "engine/particles/ParticleSystem.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"

namespace game::events::expert {

// --- the message of a lost run

void ExpertModeFailedMessage::Describe(Fields& f) { STORED(m_screen, m_texts); }

void ExpertModeFailedMessage::SetEventEnded(bool hasEnded) {
    for (auto& text : m_texts)
        text->SetText(hasEnded ? "QVMR_POPUPS/EventEndInfo" : "EVENTS/EXPERT_MODE/BetterLuckNextTime");
}

void ExpertModeFailedMessage::SetVisible(bool visible) {
    // Finishes a slide that still runs, so that the message stands at its place and not halfway.
    if (m_slide) m_slide->Complete();
    Owner()->SetActive(visible);
}

void ExpertModeFailedMessage::SlideIn() {
    constexpr float SECONDS = 0.5f;
    // The present position is the goal of the slide, so the message must be at rest when this is
    // called. With a place at y = 100 and a screen 1000 high, it starts at -900.
    auto place = Owner()->Rect().AnchoredPosition();
    auto slide = AnchoredMoveTo(Owner(), place, SECONDS);
    slide->SetFrom(place - Vec2(0, m_screen->Rect().Size().y));
    slide->SetEase(OutBack(/*overshoot=*/0.5f))->SetUnscaled();
    m_slide = slide;
}

// --- the flag

void ExpertModeStreakFlag::Describe(Fields& f) { STORED(m_screen, m_pole, m_flag, m_daysLabel); }

void ExpertModeStreakFlag::SetDays(int days) { m_daysLabel->SetText(std::to_string(days)); }

void ExpertModeStreakFlag::Show(int days, bool animate) {
    SetDays(days);
    // This must come before PlayIntro, which reads the pole's place of rest that is stored here.
    SnapToRest();
    if (animate) PlayIntro();
}

void ExpertModeStreakFlag::SnapToRest() {
    if (m_intro) m_intro->Complete();
    // Taken once, before the first intro has moved the pole. Later calls go back to the same
    // place.
    if (!m_poleRestPosition) m_poleRestPosition = m_pole->Rect().AnchoredPosition();
    m_pole->Rect().SetAnchoredPosition(*m_poleRestPosition);
    m_flag->SetLocalScale(1);
}

void ExpertModeStreakFlag::PlayIntro() {
    constexpr float START_DELAY = 0.45f, SLIDE_SECONDS = 0.45f, DROP_SECONDS = 0.5f;
    auto slide = AnchoredMoveTo(m_pole, *m_poleRestPosition, SLIDE_SECONDS);
    slide->SetFrom(*m_poleRestPosition - Vec2(m_screen->Rect().Size().x, 0))->SetEase(OutBack(/*overshoot=*/0.4f));
    auto drop = ScaleTo(m_flag, 1, DROP_SECONDS);
    // The flag begins at full width and no height, so it unrolls downwards or upwards from its
    // pivot. The whole intro takes 0.45 + 0.45 + 0.5 = 1.4 seconds.
    drop->SetFrom({1, 0})->SetEase(Ease::OutBounce);
    m_intro = TweenSequence::Make(Owner());
    m_intro->SetUnscaled();
    m_intro->AppendWait(START_DELAY)->Append(slide)->Append(drop);
}

// --- the celebration

void ExpertModeCelebrationOverlay::Describe(Fields& f) { STORED(m_duration); }

Task<bool> ExpertModeCelebrationOverlay::PlayAsync(CancelToken ct) {
    auto overlay = Owner();
    overlay->SetActive(true);
    auto wait = Delay(m_duration, ct);
    // The lines below must run after a cancellation too, or the overlay would stay on the screen.
    co_await Settled(wait);
    // The entity may have been destroyed during the wait.
    if (overlay) overlay->SetActive(false);
    co_return !ct.IsCancelled();
}

// --- the storm

void ExpertModeMoodFx::Layer::Describe(Fields& f) { STORED(Target, NightColor); }

void ExpertModeMoodFx::Cloud::Describe(Fields& f) { STORED(Target, ExitOffset, Delay); }

void ExpertModeMoodFx::Describe(Fields& f) {
    STORED(m_layers, m_effects, m_stormClouds, m_rainbow);
    STORED(m_fadeDuration, m_cloudDuration, m_rainbowDelay, m_rainbowDuration);
}

void ExpertModeMoodFx::OnAwake() {
    // The template's tints must be read before Apply(0) paints the night over them.
    for (auto& layer : m_layers) layer.DayColor = layer.Target->Tint();
    m_rainbow->SetFillAmount(0);
    Apply(0);
}

// A progress of 0 is the night and 1 is the day.
void ExpertModeMoodFx::Apply(float progress) {
    for (auto& layer : m_layers) layer.Target->SetTint(Lerp(layer.NightColor, layer.DayColor, Clamp01(progress)));
}

void ExpertModeMoodFx::FadeOut() {
    // The sequence is kept after its end, so the storm is driven away only once.
    if (m_fade) return;
    for (auto& effect : m_effects)
        if (auto particles = effect->Find<ParticleSystem>()) particles->Stop();
    m_fade = TweenSequence::Make(Owner());
    m_fade->SetUnscaled();
    auto day = TweenFloat(0, 1, m_fadeDuration, {this, &ExpertModeMoodFx::Apply});
    day->SetEase(Ease::OutQuad);
    m_fade->Append(day);

    float end = 0;
    for (auto& cloud : m_stormClouds) {
        auto exit = AnchoredMoveTo(cloud.Target, cloud.ExitOffset, m_cloudDuration);
        // The offset counts from the cloud's own position, so clouds in different places can share
        // one offset.
        exit->SetRelative()->SetEase(Ease::InSine);
        m_fade->Insert(cloud.Delay, exit);
        // Clouds leave while the sky brightens, and the rainbow waits for the last of them. With
        // delays of 0 and 0.3 and the default times, the clouds are gone at 1.2 seconds, and the
        // rainbow fills from 1.3 to 2.1. Without clouds it starts at 0.1.
        end = std::max(end, cloud.Delay + m_cloudDuration);
    }
    auto fill = [this](float amount) { m_rainbow->SetFillAmount(amount); };
    auto rainbow = TweenFloat(0, 1, m_rainbowDuration, fill);
    rainbow->SetEase(Ease::InOutSine);
    m_fade->Insert(end + m_rainbowDelay, rainbow);
}

COMPONENT(ExpertModeFailedMessage);
COMPONENT(ExpertModeStreakFlag);
COMPONENT(ExpertModeCelebrationOverlay);
COMPONENT(ExpertModeMoodFx);

}  // namespace game::events::expert
