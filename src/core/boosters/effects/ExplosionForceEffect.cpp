/*
 * Answers a push with two tweens on the visuals, a squeeze of the scale and a move away, whose
 * strength and length come from curves read at the size of the push; the scale stored in OnAwake
 * is the rest state that both OnDisabled and Jiggle restore.
 */
#include "core/boosters/effects/EffectHelpers.h"
#include "engine/core/Game.h"
#include "engine/tween/Tween.h"

namespace game::boosters {

void ExplosionForceEffect::Describe(Fields& f) {
    f("m_visuals", m_visuals)("m_forceMovement", m_forceMovement)("m_movementTime", m_movementTime);
    f("m_movementEase", m_movementEase)("m_forceJiggle", m_forceJiggle)("m_jiggleTime", m_jiggleTime);
}

void ExplosionForceEffect::OnAwake() { m_originalScale = m_visuals->LocalScale(); }

void ExplosionForceEffect::OnDisabled() {  // Its next life begins at rest.
    for (auto& tween : {m_jiggleTween, m_movementTween})
        if (tween) tween->Kill();
    m_visuals->SetLocalScale(m_originalScale);
    m_visuals->SetLocalPosition({});
}

void ExplosionForceEffect::ApplyForce(Vec2 amount) {
    if (!IsActiveAndEnabled()) return;
    Jiggle(amount);
    Move(amount);
}

// A curve that is not set counts as 0, so that part of the effect has no strength or no duration.
static float At(const Ref<runtime::AnimationCurveVariable>& curve, float force) {
    return curve ? curve->CurrentValue().Evaluate(force) : 0;
}

void ExplosionForceEffect::Jiggle(Vec2 amount) {
    if (m_jiggleTween) m_jiggleTween->Kill();
    // A tween killed halfway leaves the visuals squeezed, so the rest scale comes back first.
    m_visuals->SetLocalScale(m_originalScale);
    Vec2 squeeze = amount.Normalized() * At(m_forceJiggle, amount.Length());
    // Both parts are negative, so the picture shrinks whichever side the push comes from: a
    // squeeze of (0.06, -0.08) punches by (-0.06, -0.08).
    m_jiggleTween =
        PunchScale(m_visuals, {-std::abs(squeeze.x), -std::abs(squeeze.y)}, At(m_jiggleTime, amount.Length()), 3);
    m_jiggleTween->SetUnscaled();
}

// The curve of the movement leads back to where it began.
void ExplosionForceEffect::Move(Vec2 amount) {
    if (m_movementTween) m_movementTween->Kill();
    m_visuals->SetLocalPosition({});
    Vec2 away = amount.Normalized() * At(m_forceMovement, amount.Length());
    auto parent = m_visuals->Parent();
    // The push is in world space but the tween takes a local target, so a turned parent would
    // otherwise send the visuals the wrong way.
    auto move = LocalMoveTo(m_visuals, parent->World().Inverse().Direction(away), At(m_movementTime, amount.Length()));
    if (m_movementEase) move->SetEase(m_movementEase->CurrentValue());
    move->SetUnscaled()->OnComplete([visuals = m_visuals] { visuals->SetLocalPosition({}); });
    m_movementTween = move;
}

COMPONENT(ExplosionForceEffect);

}  // namespace game::boosters
