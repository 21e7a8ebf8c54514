// A GravityField lies in the water. It reverses gravity, and damps bodies near the surface so that they settle there.
#pragma once
#include "core/mechanics/fields/ForceField.h"
#include "engine/core/Curve.h"

namespace game::mechanics {

class GravityField : public ForceField, public objects::IGravityField {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnUpdate() override;

    // The new water keeps the template's values, and the old water replaces them.
    void SetWaterABTestValues(bool newWater);

protected:
    void Admit(Inside& inside) override;
    void Affect(Body& body) override;
    void Release(const Inside& inside) override;

private:
    void Damp(Body& body, float distance) const;
    void WeakenLift(Body& body, float distance) const;

    float m_drag = 0;              // This is the damping at the surface.
    float m_dragDropOffDepth = 0;  // The damping fades over this distance. At 0 it is the same everywhere.
    Curve m_dragDropOffCurve;
    float m_minForceMultiplier = -0.1f;
    float m_maxForceDepth = 0;  // The full lift applies below this depth.
    float m_minForceAtSurface = 0;
    float m_fallVelocityThreshold = 0, m_fallingObjectDragMultiplier = 0.5f;
    bool m_newWater = false;
    Ref<objects::IWaterSurface> m_water;
    float m_surface = 0;  // This is the height of the surface in the current frame.
};

}  // namespace game::mechanics
