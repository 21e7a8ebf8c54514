// Physics: the world of bodies and colliders, moved in steps of Time::FixedStep().
//   Physics::InCircle(position, 0.5f, m_found, {Layers::Mask({"Touchable"})});
//   for (auto& collider : m_found) ...                            m_found is used again and again
//   if (auto hit = Physics::Ray(from, direction, 3)) ...hit.collider, hit.point...
// Queries see every change of the same frame, and what they find comes in a fixed order: the collider first that has
// been active for longest, along rays the nearest. Notices of touches: see Contact.h.
#pragma once
#include "engine/physics/Collider.h"
#include "engine/scene/Layers.h"

namespace game {

struct PhysicsFilter {
    uint32_t layers = Layers::ALL;
    bool triggers = true;
};

struct RayHit {
    Ref<Collider> collider;
    Vec2 point, normal;
    float distance = 0;  // 0 for a collider that the ray starts in

    explicit operator bool() const { return collider.GetCell() != nullptr; }
};

class Physics {
public:
    using Found = std::vector<Ref<Collider>>;
    static void InCircle(Vec2 center, float radius, Found& found, PhysicsFilter filter = {});
    static void InBox(Vec2 center, Vec2 size, float angle, Found& found, PhysicsFilter filter = {});
    static void AtPoint(Vec2 point, Found& found, PhysicsFilter filter = {});

    static RayHit Ray(Vec2 from, Vec2 direction, float length, PhysicsFilter filter = {});
    static RayHit Line(Vec2 from, Vec2 to, PhysicsFilter filter = {});
    static void RayAll(Vec2 from, Vec2 direction, float length, std::vector<RayHit>& hits, PhysicsFilter filter = {});
    static void LineAll(Vec2 from, Vec2 to, std::vector<RayHit>& hits, PhysicsFilter filter = {});

    // Two colliders that pass through each other and give each other no notices.
    static void Ignore(const Ref<Collider>& a, const Ref<Collider>& b, bool ignore = true);
    static bool Ignores(const Ref<Collider>& a, const Ref<Collider>& b);

    static Vec2 Gravity();
    static void SetGravity(Vec2 gravity);
    static int VelocityIterations();
    static int PositionIterations();
    static void SetIterations(int velocity, int position);  // fewer are faster and softer

    // Off: the world stands still, and only Simulate moves it.
    static bool IsRunning();
    static void SetRunning(bool running);
    static void Simulate(float seconds);
};

}  // namespace game
