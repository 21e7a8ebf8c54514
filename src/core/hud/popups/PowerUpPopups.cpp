/*
 * Runs the power-up overlays in one shared order. Invoke calls Begin, which announces the sound,
 * stores both callbacks and fades the background in, and then starts ActivationRoutine. The
 * routine plays the animation, runs the effect on the "Hit" event or after a time limit, ends the
 * overlay and closes it. Each callback is moved out of its member before it is called, so the
 * event and the time limit can both reach Activate, and the routine and OnDestroyed can both reach
 * End, without a second run.
 */
#include "core/hud/popups/PowerUpPopups.h"

#include "core/level/root/TevikLevel.h"
#include "core/objects/presentation/LevelCamera.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "engine/tween/Fade.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"

namespace game::hud {

using records::AudioBoosterType;

void PowerUpPopup::Describe(Fields& f) {
    Popup::Describe(f);
    f("m_animator", m_animator)("m_animationRoot", m_animationRoot)("m_background", m_background);
    f("m_maxAlpha", m_maxAlpha)("m_hitEffect", m_hitEffect);
}

// An overlay that is closed from outside must not leave the board blocked, or the pops of bubbles muted.
void PowerUpPopup::OnDestroyed() {
    Popup::OnDestroyed();
    End();
}

void PowerUpPopup::Begin(const Sound& sound, Action<> onActivation, Action<> onEnd) {
    m_audioEventSystem->OnBoosterOverlayActivate(sound.type, sound.isAlternative, sound.startsBlast);
    m_endsBlast = sound.endsBlast;
    m_onActivation = std::move(onActivation);
    m_onEnd = std::move(onEnd);
    FadeIn(0.5f);
}

void PowerUpPopup::Play(const Animation& animation) {
    m_animator->ClearStack();
    m_animator->SetAnimation(animation, /*track=*/0, /*clearTracks=*/false);
}

Routine PowerUpPopup::ActivationRoutine() {
    while (!m_animator->HasInitialized()) co_await Frames();
    StartAnimation();
    m_animator->AddTrackEntryEventHandler("Hit", Action<>(this, &PowerUpPopup::Activate));
    // The event empties m_onActivation and so ends this wait. An animation without the event holds
    // the overlay here for 5 seconds, and then the next line runs the effect itself.
    co_await WaitAtMost(LONGEST_ANIMATION, [this] { return !m_onActivation; });
    Activate();
    FadeOut(0.1f);
    co_await Seconds(0.25f);
    End();
    // End has already run its callback by now. Just the popup stays, until the animation is over
    // or another 5 seconds have passed.
    co_await WaitAtMost(LONGEST_ANIMATION, [this] { return m_animator->CurrentAnimationEnded(); });
    Close();
}

Routine PowerUpPopup::WaitAtMost(float seconds, Func<bool> isDone) {
    // The condition is tested before a frame is awaited, so one that already holds costs no frame.
    // At 0.02 seconds a frame, a limit of 5 lasts about 250 frames.
    for (; seconds > 0 && !isDone(); seconds -= Time::Delta()) co_await Frames();
}

void PowerUpPopup::Activate() {
    auto onActivation = std::exchange(m_onActivation, {});
    if (!onActivation) return;
    if (m_hitEffect) m_hitEffect->SetActive(true);
    Guarded("power-up effect", onActivation);
}

void PowerUpPopup::End() {
    auto onEnd = std::exchange(m_onEnd, {});
    if (!onEnd) return;
    onEnd();
    // Sent only together with a stored onEnd, so a popup that never went through Begin sends no
    // end without a start.
    if (m_audioEventSystem) m_audioEventSystem->OnBoosterOverlayEnd(m_endsBlast);
}

void PowerUpPopup::Fade(float from, float to, float duration) {
    auto background = m_background->Owner();
    // The fade-in takes 0.5 seconds and a hit can come sooner. Without this, both fades would work
    // on the same alpha.
    Tween::KillAll(background);
    if (duration > 0)
        AlphaTo(background, to, duration)->SetFrom(from)->SetEase(Ease::Linear);
    else
        SetAlpha(*background, to);
}

Ref<Camera> PowerUpPopup::CanvasCamera() const { return Canvas::Of(*Owner())->GetCamera(); }

Vec2 PowerUpPopup::PlaceAnimationAt(Vec2 targetWorldPos) {
    // Board and overlay have different cameras. The point goes to screen pixels through the
    // level's camera and back to a world position through the canvas camera.
    Vec2 onScreen = Scenes::Find<level::TevikLevel>()->LevelCamera()->Camera()->ToScreen(targetWorldPos);
    Canvas::RootOf(*Owner())->Fit();
    m_animationRoot->SetPosition(CanvasCamera()->ToWorld(onScreen));
    return onScreen;
}

void ShootingStarPopup::Invoke(Vec2 targetWorldPos, Action<> activationPhaseCallback, Action<> endCallback) {
    Begin({.type = AudioBoosterType::ShootingStar, .startsBlast = true, .endsBlast = true}, activationPhaseCallback,
          endCallback);
    PlaceAnimationAt(targetWorldPos);
    StartRoutine(ActivationRoutine());
}

void HammerPopup::Describe(Fields& f) {
    PowerUpPopup::Describe(f);
    f("m_alternativeAnimationChance", m_alternativeAnimationChance);
}

void HammerPopup::Invoke(Vec2 targetWorldPos, Action<> activationPhaseCallback, Action<> endCallback) {
    // Chosen before Begin and the routine, because the sound and StartAnimation both read it and
    // have to match. A chance of 0.25 picks the second animation about one time in four.
    m_isAlternative = Random::Shared().Unit() <= m_alternativeAnimationChance;
    Begin({.type = AudioBoosterType::Slingshot, .isAlternative = m_isAlternative}, activationPhaseCallback,
          endCallback);
    // On a screen 1081 pixels wide the limit is 540: a target at 539 mirrors the animation, and
    // one at 540 does not.
    bool isOnLeftHalf = PlaceAnimationAt(targetWorldPos).x < std::floor(Screen::Size().x / 2);
    m_animationRoot->SetLocalScale({isOnLeftHalf ? -1.0f : 1.0f, 1});
    StartRoutine(ActivationRoutine());
}

void ShufflePopup::Invoke(Vec2, Action<> activationPhaseCallback, Action<> endCallback) {
    // The target is ignored, so the animation root stays where it is.
    Begin({.type = AudioBoosterType::Shuffle, .endsBlast = true}, activationPhaseCallback, endCallback);
    StartRoutine(ActivationRoutine());
}

COMPONENT(ShootingStarPopup);
COMPONENT(HammerPopup);
COMPONENT(ShufflePopup);

}  // namespace game::hud
