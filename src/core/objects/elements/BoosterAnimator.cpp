/*
 * Turns the events in a booster's life into animations on the stack of SkeletalAnimator. Most
 * methods clear the stack first, so that nothing old comes back, and then set one animation. Those
 * that bring the booster in push the idle loop beneath it, to go on with afterwards. Emotions
 * leave the stack as it is, so what was playing can continue.
 */
#include "core/objects/elements/BoosterAnimator.h"

#include "core/boosters/ball/BoosterBallEmotionAnimator.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"

namespace game::objects {

void BoosterAnimator::Animations::Describe(Fields& f) {
    f("idle", idle)("attack1", attack1)("attack2", attack2)("attack3", attack3)("created", created)("fall", fall);
    f("merge", merge)("triggered", triggered)("streak", streak)("preLevelBooster", preLevelBooster);
    f("frozenLoop", frozenLoop)("frozenBreak", frozenBreak)("chargedBoosterAppear", chargedBoosterAppear);
    f("angry", angry)("celebration", celebration)("celebrationPlusMoves", celebrationPlusMoves)("cry", cry);
    f("disappointment", disappointment)("excitement", excitement)("fabulous", fabulous)("great", great);
    f("last3Moves", last3Moves)("last5Moves", last5Moves)("soClose", soClose)("triggered2", triggered2);
    f("wellDone", wellDone)("winLastMove", winLastMove);
}

void BoosterAnimator::Describe(Fields& f) {
    SkeletalAnimator::Describe(f);
    f("m_animations", m_animations)("m_characterName", m_characterName);
}

void BoosterAnimator::OnDisabled() {  // Its next life begins like the first one.
    SkeletalAnimator::OnDisabled();
    ClearStack();
    // The base class is done with its own disabling by now, so the pushed animation is what
    // remains on the stack for the next time.
    PushAnimation(m_animations.created, 0, /*clearTracks=*/false);
}

void BoosterAnimator::Created(bool frozen) {
    ClearStack();
    PushAnimation(m_animations.idle, 0, /*clearTracks=*/false);
    // The idle loop already lies below, so it takes over when this one ends. A frozen booster
    // breaks out of its ice instead of playing its creation.
    SetAnimation(frozen ? m_animations.frozenBreak : m_animations.created, 0, true);
}

void BoosterAnimator::Frozen() {
    ClearStack();
    SetAnimation(m_animations.frozenLoop, 0, false);
}

void BoosterAnimator::Appear(const Animation& animation) {
    // Not every puppet needs to have each entrance: one without it gets the plain creation, which
    // also ends in the idle loop.
    if (!HasAnimation(animation)) return Created(false);
    ClearStack();
    PushAnimation(m_animations.idle, 0, /*clearTracks=*/false);
    SetAnimation(animation, 0, false);
}

void BoosterAnimator::Streak() { Appear(m_animations.streak); }

void BoosterAnimator::PreLevelBooster() { Appear(m_animations.preLevelBooster); }

void BoosterAnimator::Trigger() {
    ClearStack();
    // Either variant comes up half of the time. No idle loop is pushed below, so there is none to
    // return to.
    SetAnimation(Dice().Chance(0.5f) ? m_animations.triggered : m_animations.triggered2, 0, true);
}

void BoosterAnimator::Merge() {
    ClearStack();
    SetAnimation(m_animations.merge, 0, true);
}

void BoosterAnimator::Attack(int level) {
    ClearStack();
    const Animation* attacks[] = {&m_animations.attack1, &m_animations.attack2, &m_animations.attack3};
    // The stack is cleared for any level, but only 0 to 2 start an attack: level 2 plays attack3,
    // and level 3 plays nothing.
    if (level >= 0 && level < 3) SetAnimation(*attacks[level], 0, true);
}

void BoosterAnimator::ChargedBoosterAppear() {
    ClearStack();
    SetAnimation(m_animations.chargedBoosterAppear, 0, true);
}

void BoosterAnimator::ResetAnimations() {
    ClearStack();
    SetAnimation(m_animations.created, 0, true);
}

void BoosterAnimator::PlayEmotion(boosters::EmotionType emotion) {
    auto& a = m_animations;
    // The position in this table is the number of the emotion, so its order must stay in step with
    // EmotionType: 0 plays angry and 11 plays triggered2.
    const Animation* emotions[] = {
        &a.angry,    &a.celebration, &a.celebrationPlusMoves, &a.cry,        &a.disappointment, &a.excitement,
        &a.fabulous, &a.great,       &a.last3Moves,           &a.last5Moves, &a.soClose,        &a.triggered2,
        &a.wellDone, &a.winLastMove};
    // A negative number turns into a huge one here, so the single check below rejects it too.
    auto index = static_cast<std::size_t>(emotion);
    if (index < std::size(emotions)) PlayIfAnimationAvailable(*emotions[index]);
}

void BoosterAnimator::PlayIfAnimationAvailable(const Animation& animation) {
    // The stack is not cleared here, which is what lets the earlier animation go on; a puppet
    // without this animation just keeps playing.
    if (HasAnimation(animation)) SetAnimation(animation, 0, true);
}

Ref<game::Renderer> BoosterAnimator::Renderer() { return Animator(); }

COMPONENT(BoosterAnimator);

}  // namespace game::objects
