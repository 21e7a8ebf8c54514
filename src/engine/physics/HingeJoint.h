// HingeJoint: holds the object's Body to another Body, or to the world, at one point about which it turns.
//   "HingeJoint": { "anchor": [0.5, 0], "connected": "#Nail", "limits": [-45, 45] }
// It holds them as they lie when both have become active. Bodies that it joins do not collide. When the connected one
// is destroyed the object comes loose.
#pragma once
#include "engine/physics/Body.h"

class b2Joint;

namespace game {

class HingeJoint : public Component {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    const Ref<Body>& Connected() const { return m_connected; }  // null: the world

    void SetConnected(const Ref<Body>& body);

    Vec2 Anchor() const { return m_anchor; }  // in the object's own space

    void SetAnchor(Vec2 anchor);

    const std::vector<float>& Limits() const { return m_limits; }  // degrees from the first angle; empty: turns freely

    void SetLimits(std::vector<float> limits);

private:
    friend class World;
    void Join();  // once both bodies are there
    void Part();

    Ref<Body> m_connected;
    Vec2 m_anchor;
    std::vector<float> m_limits;
    b2Joint* m_joint = nullptr;
};

}  // namespace game
