/*
 * Puts an animated character on an event badge and chooses its animation from what happens to the
 * score. The badge creates the character in Setup and sends state names to its controller, which
 * waits the time set for the state and then starts the matching animation. Score updates play
 * "Collecting" or "Full", while a tap or the closing of certain popups returns to "Idle". A
 * floating text shows the coins that a level gave.
 */
#include "events/badges/AnimatedEventBadge.h"

#include "engine/core/Game.h"
#include "engine/tween/Fade.h"
#include "engine/ui/Button.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"

namespace game::events {

COMPONENT(EventBadgeAnimationController);
COMPONENT(AnimatedEventBadge);

// --- EventBadgeAnimationController

using Animation = EventBadgeAnimationController::Animation;

void EventBadgeAnimationController::Setup(const Ref<Event>& ev) {
    m_animator = Find<ui::SkeletalGraphicAnimator>();
    Play(ev, "Idle");
}

// A state without an entry does nothing. A later call does not cancel the wait, so of two
// overlapping calls the one whose wait ends last decides the state.
Task<> EventBadgeAnimationController::PlayAnimation(Ref<Event> ev, std::string state) {
    auto entry = FindEntry(state);
    if (!entry) co_return;
    co_await Delay(entry->WaitTime, DestroyToken());
    Play(ev, state);
}

void EventBadgeAnimationController::Play(const Ref<Event>& ev, const std::string& state) {
    // The state remains "Collecting" after the idle animation has resumed, so another state must
    // come before the collecting animation plays again.
    if (std::exchange(m_currentState, state) == state) return;
    m_animator->ClearStack();
    m_animator->SetToSetupPose();
    if (state != "Collecting") return m_animator->SetAnimation(state == "Full" ? GetFull(ev) : GetIdle(ev));
    m_animator->PushAnimation(GetIdle(ev));  // It resumes when the one on top has ended.
    m_animator->SetAnimation(GetCollecting(ev));
}

Animation EventBadgeAnimationController::GetIdle(const Ref<Event>&) { return AnimationOf("Idle"); }

Animation EventBadgeAnimationController::GetCollecting(const Ref<Event>&) { return AnimationOf("Collecting"); }

Animation EventBadgeAnimationController::GetFull(const Ref<Event>& ev) {
    return HasFullAnimation() ? AnimationOf("Full") : GetIdle(ev);
}

auto EventBadgeAnimationController::FindEntry(const std::string& state) const -> const BadgeAnimation* {
    auto found = std::ranges::find(m_badgeAnimations, state, &BadgeAnimation::Name);
    return found == m_badgeAnimations.end() ? nullptr : &*found;
}

Animation EventBadgeAnimationController::AnimationOf(const std::string& state) const {
    auto entry = FindEntry(state);
    return entry ? entry->Animation : Animation();
}

// --- AnimatedEventBadge

void AnimatedEventBadge::Describe(Fields& f) {
    EventBadge::Describe(f);
    STORED(m_animatorContainer, m_floatingTextContainer);
}

void AnimatedEventBadge::OnAwake() {
    EventBadge::OnAwake();
    if (m_button) m_button->OnClick().Add(this, &AnimatedEventBadge::PlayDefaultAnimation);
}

void AnimatedEventBadge::OnEnabled() {
    EventBadge::OnEnabled();
    if (ui::PopupHost::HasInstance())
        m_popupClosed = ui::PopupHost::Instance()->OnPopupClosed().Add(this, &AnimatedEventBadge::OnPopupClosed);
}

void AnimatedEventBadge::OnDisabled() {
    EventBadge::OnDisabled();
    m_popupClosed.Dispose();
    // Left active, the text would also keep UpdateTrophies from starting another.
    if (m_floatingTextContainer) m_floatingTextContainer->Owner()->SetActive(false);  // Its animation has stopped.
}

void AnimatedEventBadge::OnPopupClosed(const Ref<ui::Popup>& popup) {
    if (m_currentEvent && m_eventManager->RulesOf(*m_currentEvent).CalmsBadge(*popup)) PlayDefaultAnimation();
}

// The base class must run first, since it sets m_currentEventConfig. The character is made once,
// and later calls keep it even if the event changes.
void AnimatedEventBadge::Setup(const Ref<Event>& ev) {
    EventBadge::Setup(ev);
    if (m_animator || !m_currentEventConfig || !m_currentEventConfig->BadgeAnimation()) return;
    auto character = Instantiate(m_currentEventConfig->BadgeAnimation(), m_animatorContainer);
    m_animator = character->Find<EventBadgeAnimationController>();
    m_animator->Setup(ev);
}

void AnimatedEventBadge::Play(const std::string& state) {
    if (m_animator) m_animator->PlayAnimation(m_currentEvent, state).Forget();
}

bool AnimatedEventBadge::IsFull() {
    return m_currentEvent && m_eventManager->RulesOf(*m_currentEvent).IsFull(*m_currentEvent);
}

bool AnimatedEventBadge::ShouldSpawnFliers(const Ref<Event>& ev) {
    return IsFull() || EventBadge::ShouldSpawnFliers(ev);
}

void AnimatedEventBadge::UpdateTrophies(Action<> callback) {
    // The base class's test is named explicitly, because the override here is also true for a full
    // event.
    if (callback && Owner()->IsActive() && EventBadge::ShouldSpawnFliers(m_currentEvent)) {
        Play("Collecting");
        // The gain is read without clearing it, as UpdateProgressBar reads it again for a full
        // event.
        int coins = m_eventManager->RulesOf(*m_currentEvent).LevelGain(*m_currentEvent, /*clear=*/false);
        if (coins > 0 && m_floatingTextContainer && !m_floatingTextContainer->Owner()->IsActiveSelf())
            StartRoutine(FloatText(coins));
    }
    EventBadge::UpdateTrophies(std::move(callback));
}

void AnimatedEventBadge::UpdateProgressBar(int score, bool animate) {
    auto ev = m_currentEvent;
    if (IsFull()) {
        // The score cannot rise, so the shown one is lowered to let the level's coins fly in.
        auto& rules = m_eventManager->RulesOf(*ev);
        // If 500 was shown and the level gave 20, 480 is stored as last shown, which leaves a
        // difference of 20. The gain is cleared so that a repeated call does not lower the score
        // again.
        auto shown = Shown(*ev);
        if (int coins = rules.LevelGain(*ev, /*clear=*/true); coins > 0)
            m_eventInMemoryCache->SetLastShownValues(ev->Id(), shown.score - coins, shown.position);
        return EventBadge::UpdateProgressBar(ev->GetMaxScore(), /*animate=*/false);
    }
    if (ev && m_animator && m_animator->HasFullAnimation() && ev->GetProgressToNextReward(score) >= 1)
        Play("Full");
    else if (animate && score != m_lastUpdatedScore)
        Play("Collecting");
    EventBadge::UpdateProgressBar(score, animate);
}

// The text waits unseen at scale 0, then grows, rises, and at last shrinks and fades. Time starts
// at -0.2 so that 0 marks the end of the growth: at -0.1 the scale is 0.5, and at 1.35 both scale
// and alpha are 0.5. The rise of 15 units takes the first 0.35 seconds after 0.
Routine AnimatedEventBadge::FloatText(int coins) {
    constexpr float DELAY = 1, GROW = 0.2f, RISE = 0.35f, HEIGHT = 15, FADE_FROM = 1.25f, END = 1.45f;
    auto text = m_floatingTextContainer->Owner();
    m_floatingTextContainer->SetArgument("coins", coins);
    text->SetLocalPosition({});
    text->SetLocalScale(0);
    SetAlpha(*text, 1);
    text->SetActive(true);
    co_await Seconds(DELAY);
    for (float time = -GROW; time < END; time += Time::Delta()) {
        float fading = Clamp01((END - time) / (END - FADE_FROM));
        text->SetLocalScale(std::min(1 + time / GROW, fading));
        text->SetLocalPosition({0, HEIGHT * Clamp01(time / RISE)});
        SetAlpha(*text, fading);
        co_await Frames();
    }
    text->SetActive(false);
}

}  // namespace game::events
