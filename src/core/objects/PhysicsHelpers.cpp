/*
 * Holds small components that each work on their own object and share no state. Some do their work
 * once on waking, such as swapping a material or shaping a polygon collider. Others work in each
 * frame, counting down a cooldown, capping the speed or carrying another object along. Those that
 * use OnUpdate must register for it in OnStart.
 */
#include "core/objects/PhysicsHelpers.h"

#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/SpriteRenderer.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::objects {

void OutOfBoundsCooldownHandler::OnFrame() {
    // The last step may end below zero, which IsOnCooldown treats like zero.
    if (m_cooldown > 0) m_cooldown -= Time::Delta();
}

COMPONENT(OutOfBoundsCooldownHandler);

// --- VelocityLimiter

void VelocityLimiter::Describe(Fields& f) { f("MaxVelocityRef", MaxVelocityRef); }

void VelocityLimiter::OnStart() {
    m_body = Find<Body>();
    // The square is taken once, so MaxVelocityRef must hold its value before this runs.
    m_maxSqrtVelocity = MaxVelocityRef.Value() * MaxVelocityRef.Value();
    // Without a body there is no registration, which is why OnUpdate can use m_body unchecked.
    if (m_body) RegisterUpdate();
}

void VelocityLimiter::OnUpdate() {
    if (!IsActiveAndEnabled()) return;
    Vec2 velocity = m_body->Velocity();
    // Comparing squares saves a root. With a limit of 8, the velocity (6, 8) gives 100 > 64 and is
    // cut to (4.8, 6.4), so its direction stays.
    if (velocity.LengthSquared() <= m_maxSqrtVelocity) return;
    m_body->SetVelocity(velocity.Normalized() * MaxVelocityRef.Value());
}

COMPONENT(VelocityLimiter);

// --- PhysicsMaterialSwapper

void PhysicsMaterialSwapper::Describe(Fields& f) { f("m_swapMaterial", m_swapMaterial); }

void PhysicsMaterialSwapper::OnAwake() {
    if (m_gameParameters && m_gameParameters->Data()->SwapPhysicsMaterial) SwapToFrictionless();
}

void PhysicsMaterialSwapper::SwapToFrictionless() {
    auto body = Find<Body>();
    // Static and kinematic bodies keep their material.
    if (body && body->Type() == BodyType::Dynamic && m_swapMaterial) body->SetMaterial(m_swapMaterial);
}

COMPONENT(PhysicsMaterialSwapper);

// --- TransformFollower

void TransformFollower::OnStart() { RegisterUpdate(); }

void TransformFollower::OnUpdate() {
    // A target below this object already moves with it, and copying the pose would wipe out its
    // offset.
    if (!IsActiveAndEnabled() || !TargetTransform || TargetTransform->IsChildOf(OwnerPtr())) return;
    TargetTransform->SetPositionAndAngle(Owner()->Position(), Owner()->Angle());
}

COMPONENT(TransformFollower);

// --- PolygonColliderShape2D

void PolygonColliderShape2D::Describe(Fields& f) {
    f("polygonSides", m_polygonSides)("radius", m_radius)("rotation", m_rotation)("offset", m_offset);
}

void PolygonColliderShape2D::OnAwake() {
    auto collider = Find<PolygonCollider>();
    if (!collider) return;
    std::vector<Vec2> corners;
    // The half step in the loop turns the shape by half a side: 4 sides give corners at 45, 135,
    // 225 and 315 degrees, an upright square. The offset is added after turning, so rotation does
    // not move it.
    float step = 360 / static_cast<float>(m_polygonSides);
    for (int i = 0; i < m_polygonSides; ++i)
        corners.push_back(Vec2(m_radius, 0).Turned(step * (static_cast<float>(i) + 0.5f) + m_rotation) + m_offset);
    collider->SetPoints(corners);
}

COMPONENT(PolygonColliderShape2D);

// --- marks

COMPONENT(ExcludeFromSorting);

void ExcludeFromSpriteOverride::OnStart() {
    if (!Find<SpriteRenderer>())
        LogError("[ExcludeFromSpriteOverride] No Sprite Renderer component in " + Owner()->Name());
}

COMPONENT(ExcludeFromSpriteOverride);

}  // namespace game::objects
