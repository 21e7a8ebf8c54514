/*
 * Moves objects a little every frame or on timers. UIRotator and UIScale advance by the frame
 * time, while SceneObjectTweener leaves scaling and deactivation to tweens that it must end when
 * it is disabled. RandomLoopOffset reads the clip length once in OnAwake, and its routines then
 * start the clip late or move it to random phases.
 */
#include "framework/ui/widgets/Motions.h"

#include "engine/core/Game.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/tween/Tween.h"
#include "framework/ui/widgets/LooksDice.h"

namespace game::ui {

void UIRotator::OnFrame() {
    // Angles grow counterclockwise, so a clockwise turn is negative.
    float turn = m_rotationSpeed * Time::Delta() * (m_direction == Orientation::Clockwise ? -1.0f : 1.0f);
    OwnerPtr()->SetLocalAngle(std::fmod(OwnerPtr()->LocalAngle() + turn, 360.0f));
}

COMPONENT(UIRotator);

void UIScale::Describe(Fields& f) {
    f("m_scalePeriod", m_scalePeriod)("m_scaleAmount", m_scaleAmount)("m_curve", m_curve);
}

void UIScale::OnFrame() {
    m_timer += Time::Delta();
    // A period of 0 would divide by zero, so the curve is read at its end instead.
    float phase = m_scalePeriod > 0 ? m_timer / m_scalePeriod : 1;
    // The curve is held between 0 and 1. With an amount of 0.2, a curve value of 0.5 gives a scale
    // of 1.1.
    OwnerPtr()->SetLocalScale(1 + m_scaleAmount * Clamp01(m_curve.Evaluate(phase)));
    if (m_timer > m_scalePeriod) m_timer = 0;
}

COMPONENT(UIScale);

void SceneObjectTweener::Describe(Fields& f) {
    f("ScaleStart", ScaleStart)("ScaleEnd", ScaleEnd)("ScaleDuration", ScaleDuration)("ScaleType", ScaleType);
    f("RotationSpeed", RotationSpeed)("DeactivateAfter", DeactivateAfter);
}

// The clock and the angle start again, so each appearance looks the same.
void SceneObjectTweener::OnEnabled() {
    m_seconds = 0;
    OwnerPtr()->SetLocalAngle(0);
    m_scaling = ScaleTo(Owner(), ScaleEnd, ScaleDuration)->SetFrom({ScaleStart, ScaleStart})->SetEase(ScaleType);
    if (DeactivateAfter > 0)
        m_deactivation = CallAfter(DeactivateAfter, [owner = Owner()] { owner->SetActive(false); }, Owner());
}

// A call that is left over would cut the next appearance short.
void SceneObjectTweener::OnDisabled() {
    for (auto& tween : {m_scaling, m_deactivation})
        if (tween) tween->Kill();
}

void SceneObjectTweener::OnFrame() {
    m_seconds += Time::Delta();
    // The angle comes from the whole time, not from small steps: 0.5 turns per second give 180
    // degrees after 1 second.
    OwnerPtr()->SetLocalAngle(m_seconds * RotationSpeed * 360);
}

COMPONENT(SceneObjectTweener);

void RandomLoopOffset::Describe(Fields& f) {
    f("minOffsetSeconds", m_minOffsetSeconds)("maxOffsetSeconds", m_maxOffsetSeconds);
    f("startWithRandomDelay", m_startWithRandomDelay)("maxStartDelaySeconds", m_maxStartDelaySeconds);
    f("reseedEveryLoop", m_reseedEveryLoop);
}

void RandomLoopOffset::OnAwake() {
    m_player = Find<ClipPlayer>();
    m_clipLength = m_player ? m_player->Length() : 0;
    // Without a player or a clip of some length there is nothing to loop. The component then
    // disables itself, and OnEnabled checks the length as well.
    if (m_clipLength > 0)
        m_player->SetLoop(/*clip=*/"", /*loop=*/true);
    else
        SetEnabled(false);
}

void RandomLoopOffset::OnEnabled() {
    if (m_clipLength <= 0) return;
    if (m_startWithRandomDelay)
        StartRoutine(StartAfterDelay());
    else
        ApplyRandomPhase();
    if (m_reseedEveryLoop) StartRoutine(ReseedEveryLoop());
}

void RandomLoopOffset::PlayFrom(float seconds) {
    // The time is set after the start, and only if the clip did start.
    if (m_player->Play()) m_player->SetTime(seconds);
}

void RandomLoopOffset::ApplyRandomPhase() {
    // The remainder keeps the sign of the offset. For a clip of 2 seconds, -2.5 becomes -0.5 and
    // then 1.5, which lies within the clip.
    float offset = std::fmod(LooksDice().Range(m_minOffsetSeconds, m_maxOffsetSeconds), m_clipLength);
    PlayFrom(offset < 0 ? offset + m_clipLength : offset);
}

Routine RandomLoopOffset::StartAfterDelay() {
    // The clip must stand still during the wait. It then plays from its beginning, as the delay
    // alone sets it apart from its neighbours.
    m_player->Stop();
    float delay = LooksDice().Range(0.0f, std::max(0.0f, m_maxStartDelaySeconds));
    if (delay > 0) co_await Seconds(delay);
    PlayFrom(0);
}

Routine RandomLoopOffset::ReseedEveryLoop() {
    for (;;) {
        // At normal speed the loop is back at the phase it began with after one clip length, and
        // then it jumps to a new one.
        co_await Seconds(m_clipLength);
        ApplyRandomPhase();
    }
}

// It is enabled after the player, which would otherwise restart the clip from its beginning.
COMPONENT_ORDERED(RandomLoopOffset, 1);

}  // namespace game::ui
