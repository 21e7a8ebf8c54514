/*
 * Ties a Box2D revolute joint to the time that the component is enabled. Join does nothing until
 * both Box2D bodies exist, so it can be tried repeatedly. Each setter drops the joint, and the
 * next Join makes it from the new settings.
 */
#include "engine/physics/HingeJoint.h"

#include "engine/core/Game.h"
#include "engine/physics/World.h"
#include "engine/scene/Entity.h"

namespace game {

void HingeJoint::Describe(Fields& f) { f("connected", m_connected)("anchor", m_anchor)("limits", m_limits); }

void HingeJoint::OnEnabled() { World::Get().joints.push_back(this); }

void HingeJoint::OnDisabled() {
    std::erase(World::Get().joints, this);
    Part();
}

void HingeJoint::SetConnected(const Ref<Body>& body) {
    m_connected = body;
    Part();
}

void HingeJoint::SetAnchor(Vec2 anchor) {
    m_anchor = anchor;
    Part();
}

void HingeJoint::SetLimits(std::vector<float> limits) {
    m_limits = std::move(limits);
    Part();
}

void HingeJoint::Join() {
    if (m_joint) return;
    auto own = Find<Body>();
    // A destroyed body still leaves a cell in the reference, so the object comes loose instead of
    // being pinned to the world.
    bool toWorld = !m_connected.GetCell();
    if (!own || !own->m_body || own == m_connected || (!toWorld && (!m_connected || !m_connected->m_body))) return;
    auto& world = World::Get();
    b2RevoluteJointDef def;
    def.Initialize(toWorld ? world.nail : m_connected->m_body, own->m_body, ToB2(OwnerPtr()->ToWorld(m_anchor)));
    if (m_limits.size() == 2) {
        def.enableLimit = true;
        // The limits may come in either order.
        def.lowerAngle = Radians(std::min(m_limits[0], m_limits[1]));
        def.upperAngle = Radians(std::max(m_limits[0], m_limits[1]));
    }
    def.userData.pointer = reinterpret_cast<uintptr_t>(this);
    m_joint = world.simulation->CreateJoint(&def);
}

void HingeJoint::Part() {
    if (m_joint) World::Get().simulation->DestroyJoint(std::exchange(m_joint, nullptr));
}

COMPONENT(HingeJoint);

}  // namespace game
