/*
 * Makes bodies float by changing their gravity scale when they enter and undoing that when they
 * leave. In between, each update sets their damping and weakens their lift by their distance from
 * the water surface. Affect replaces the push of ForceField without calling it, so Force moves
 * bodies only through the factor that Admit works out.
 */
#include "core/mechanics/fields/GravityField.h"

#include "engine/core/Game.h"
#include "engine/physics/Body.h"

namespace game::mechanics {

void GravityField::Describe(Fields& f) {
    ForceField::Describe(f);
    f("drag", m_drag)("dragDropOffDepth", m_dragDropOffDepth)("dragDropOffCurve", m_dragDropOffCurve);
    f("minForceMultiplier", m_minForceMultiplier)("maxForceDepth", m_maxForceDepth);
    f("minForceAtSurface", m_minForceAtSurface)("fallVelocityThreshold", m_fallVelocityThreshold);
    f("fallingObjectDragMultiplier", m_fallingObjectDragMultiplier);
}

void GravityField::OnAwake() {
    ForceField::OnAwake();
    m_water = Owner()->FindInParents<objects::IWaterSurface>();
}

void GravityField::SetWaterABTestValues(bool newWater) {
    m_newWater = newWater;
    // Bodies already inside keep the gravity factor they were admitted with.
    if (newWater) return;
    Force = {0, -0.65f};
    m_drag = 7.5f;
    m_dragDropOffDepth = 3.2f;
    m_fallVelocityThreshold = 0.3f;
    m_fallingObjectDragMultiplier = 0.2f;
}

// The factor is remembered, because the body's mass may change while it is in the water.
void GravityField::Admit(Inside& inside) {
    auto& body = *inside.body;
    // The smaller value wins, so a heavy body still gets some lift. With a Force.y of -0.65 and a
    // minimum of -0.1, mass 1 gives -0.65, while mass 10 would give -0.065 and gets -0.1.
    inside.gravityFactor = std::min(m_minForceMultiplier, Force.y / body.Mass());
    body.SetGravityScale(body.GravityScale() * inside.gravityFactor);
    // Without a drop-off depth Affect leaves the damping alone, so the drag is added once here.
    if (m_dragDropOffDepth == 0) body.SetDamping(body.Damping() + m_drag);
    body.Wake();
}

void GravityField::Release(const Inside& inside) {
    auto& body = *inside.body;
    // Dividing takes out only this field's share of the gravity scale. A factor of 0 cannot be
    // divided out.
    if (inside.gravityFactor != 0) body.SetGravityScale(body.GravityScale() / inside.gravityFactor);
    body.SetDamping(std::max(0.0f, body.Damping() - m_drag));
    body.Wake();
}

void GravityField::OnUpdate() {
    // The height must be read first, because the base update calls Affect, which measures from it.
    if (m_water) m_surface = m_water->SurfacePosition();
    ForceField::OnUpdate();
}

void GravityField::Affect(Body& body) {
    float distance = std::abs(m_surface - body.Owner()->Position().y);
    if (m_dragDropOffDepth != 0) Damp(body, distance);
    if (m_maxForceDepth != 0) WeakenLift(body, distance);
}

void GravityField::Damp(Body& body, float distance) const {
    bool isFalling = m_fallVelocityThreshold != 0 && body.Velocity().y < -std::abs(m_fallVelocityThreshold);
    // With a drag of 7.5 and a depth of 3.2, a body 0.8 from the surface has faded by 0.25 and
    // gets a damping of 5.625. If it falls faster than the threshold, a multiplier of 0.2 leaves
    // 1.125.
    float faded = std::min(distance / std::abs(m_dragDropOffDepth), 1.0f);
    if (m_newWater) faded = m_dragDropOffCurve.Evaluate(faded);
    body.SetDamping((isFalling ? m_fallingObjectDragMultiplier : 1) * (1 - faded) * m_drag);
}

void GravityField::WeakenLift(Body& body, float distance) const {
    float nearness = 1 - distance / std::abs(m_maxForceDepth);
    if (nearness <= 0) return;
    float gravity = body.GravityScale();
    // A gravity scale of -0.5 with a surface minimum of 0.2 gives -0.3 at the surface and -0.15
    // halfway to the depth, which works against the lift.
    body.AddForce({0, nearness * std::copysign(1.0f, gravity) * (std::abs(gravity) - std::abs(m_minForceAtSurface))});
}

COMPONENT(GravityField);

}  // namespace game::mechanics
