// HingeJoint: holds the object's Body to another Body, or to the world, at one point about which it turns.
//   "HingeJoint": { "anchor": [0.5, 0], "connected": "#Nail", "limits": [-45, 45] }
// It joins the bodies as they are placed when both have become active. Joined bodies do not collide. If the connected
// body is destroyed, the object comes loose.
#pragma once
#include "engine/physics/Body.h"

class b2Joint;

namespace game {

class HingeJoint : public Component {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    const Ref<Body>& Connected() const { return m_connected; }  // Null means the world.

    void SetConnected(const Ref<Body>& body);

    Vec2 Anchor() const { return m_anchor; }  // In the object's own space.

    void SetAnchor(Vec2 anchor);

    // Degrees from the starting angle. If empty, it turns freely.
    const std::vector<float>& Limits() const { return m_limits; }

    void SetLimits(std::vector<float> limits);

private:
    friend class World;
    void Join();  // Makes the joint once both bodies exist.
    void Part();

    Ref<Body> m_connected;
    Vec2 m_anchor;
    std::vector<float> m_limits;
    b2Joint* m_joint = nullptr;
};

}  // namespace game
