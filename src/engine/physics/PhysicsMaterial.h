// PhysicsMaterial: how a surface rubs and bounces.   { "asset": "PhysicsMaterial", "friction": 0.1, "bounce": 0.3 }
#pragma once
#include "engine/scene/Assets.h"

namespace game {

class PhysicsMaterial : public ConfigAsset {
public:
    explicit PhysicsMaterial(float friction = 0.4f, float bounce = 0) : m_friction(friction), m_bounce(bounce) {}

    void Describe(Fields& f) override { f("friction", m_friction)("bounce", m_bounce); }

    float Friction() const { return m_friction; }

    float Bounce() const { return m_bounce; }

    void Set(float friction, float bounce);  // This affects every collider that has the material.

private:
    float m_friction, m_bounce;
};

}  // namespace game
