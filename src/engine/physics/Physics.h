// Physics: the world of bodies and colliders, moved in steps of Time::FixedStep().
//   Physics::InCircle(position, 0.5f, m_found, {Layers::Mask({"Touchable"})});
//   for (auto& collider : m_found) ...                            m_found is used again and again
//   if (auto hit = Physics::Ray(from, direction, 3)) ...hit.collider, hit.point...
// Queries see every change of the same frame. Results come in a fixed order: the collider that has been active longest
// first, or the nearest first along a ray. For collision callbacks, see Contact.h.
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
    float distance = 0;  // It is 0 for a collider that the ray starts in.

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

    // Lets two colliders pass through each other without callbacks.
    static void Ignore(const Ref<Collider>& a, const Ref<Collider>& b, bool ignore = true);
    static bool Ignores(const Ref<Collider>& a, const Ref<Collider>& b);

    static Vec2 Gravity();
    static void SetGravity(Vec2 gravity);
    static int VelocityIterations();
    static int PositionIterations();
    static void SetIterations(int velocity, int position);  // Fewer iterations are faster and softer.

    // When it is not running, only Simulate moves the world.
    static bool IsRunning();
    static void SetRunning(bool running);
    static void Simulate(float seconds);
};

}  // namespace game
