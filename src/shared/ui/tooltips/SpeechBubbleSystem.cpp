/*
 * Shows speech bubbles one after another, each with an optional clip for appearing and
 * disappearing. Show stops the previous routine, starts hiding the previous bubble and waits until
 * ShowText is done.
 */
#include "shared/ui/tooltips/SpeechBubbleSystem.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "engine/tween/ClipPlayer.h"

namespace game::ui {

// The arguments are copies, because the routine outlives the call that started it. An empty name,
// a missing player or a clip that fails to start ends it at once.
static Routine PlayClip(Ref<ClipPlayer> player, std::string clip) {
    if (clip.empty() || !player || !player->Play(clip)) co_return;
    while (player && player->IsPlaying()) co_await Frames();
}

void AnimatedTextBubble::Describe(Fields& f) {
    f("BubbleObject", BubbleObject)("Animation", Animation);
    f("AppearAnimation", AppearAnimation)("DisappearAnimation", DisappearAnimation);
}

COMPONENT(AnimatedTextBubble);

void SpeechBubbleSystem::Describe(Fields& f) { f("m_duration", m_duration)("m_animatedTexts", m_animatedTexts); }

Ref<AnimatedTextBubble> SpeechBubbleSystem::BubbleAt(int index) const {
    return index >= 0 && index < std::ssize(m_animatedTexts) ? m_animatedTexts[static_cast<std::size_t>(index)]
                                                             : nullptr;
}

Routine SpeechBubbleSystem::Show(int index) {
    StopRoutine(m_showRoutine);
    // The first call has index -1, for which BubbleAt returns null, so nothing is hidden.
    StartRoutine(HideText(m_currentIndex));
    m_currentIndex = index;
    auto shown = m_showRoutine = StartRoutine(ShowText(index));
    while (shown) co_await Frames();
}

Routine SpeechBubbleSystem::ShowText(int index) {
    auto bubble = BubbleAt(index);
    if (!bubble || bubble->BubbleObject->IsActive()) co_return;
    bubble->BubbleObject->SetActive(true);
    co_await PlayClip(bubble->Animation, bubble->AppearAnimation);
    co_await RealSeconds(m_duration);
    // Hiding runs on its own, so Show returns when the bubble begins to disappear.
    StartRoutine(HideText(index));
}

Routine SpeechBubbleSystem::HideText(int index) {
    auto bubble = BubbleAt(index);
    if (!bubble || !bubble->BubbleObject->IsActive()) co_return;
    co_await PlayClip(bubble->Animation, bubble->DisappearAnimation);
    bubble->BubbleObject->SetActive(false);
}

COMPONENT(SpeechBubbleSystem);

}  // namespace game::ui
