// The simulation behind Physics, Body and Collider. Only the sources of this folder include it.
#pragma once
#include <box2d/box2d.h>

#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/HingeJoint.h"
#include "engine/physics/Outline.h"
#include "engine/physics/Physics.h"

namespace game {

inline b2Vec2 ToB2(Vec2 v) { return {v.x, v.y}; }

inline Vec2 FromB2(const b2Vec2& v) { return {v.x, v.y}; }

inline Collider& ColliderOf(const b2Fixture* f) {
    return *reinterpret_cast<Collider*>(const_cast<b2Fixture*>(f)->GetUserData().pointer);
}

// The margin around solid lines and corners. Box2D's own is twice as wide and shows as a gap.
constexpr float SKIN = b2_linearSlop;
constexpr float GROUND_DEPTH = 0.03f;  // The depth of a ground's convex parts below its surface.

// It allows a margin, because the bounds of ground parts have gaps.
inline bool IsNear(const b2AABB& a, const b2AABB& b) {
    constexpr float GAP = 2 * GROUND_DEPTH;
    return a.lowerBound.x <= b.upperBound.x + GAP && b.lowerBound.x <= a.upperBound.x + GAP &&
           a.lowerBound.y <= b.upperBound.y + GAP && b.lowerBound.y <= a.upperBound.y + GAP;
}

class World : b2ContactListener, b2ContactFilter, b2DestructionListener {
public:
    static World& Get();
    World();

    // The first body of a level gets a fresh world, so that the level runs the same however often it is played.
    b2Body* Make(const b2BodyDef& def);
    void Follow();  // Takes over what game code has changed since the last call.
    void Step(float seconds);

    bool AreTouching(const Collider& a, const Collider& b) const;
    void WakeAround(b2Body& standing);     // Wakes what rests on a static body; Box2D does not when that moves.
    void Doubt(Collider& a, Collider& b);  // The next step checks whether they still touch.
    void EndAll(Collider& collider);       // Ends all contacts of the collider now.

    void RefreshMaterials();

    void Find(const b2Shape& shape, PhysicsFilter filter, Physics::Found& found);  // The shape is in world units.
    // Finds the hits along a line, nearest first. Unless all is true, it finds only the nearest.
    void Cast(Vec2 from, Vec2 to, PhysicsFilter filter, bool all, std::vector<RayHit>& hits);

    // Calls visit for each single shape whose bounds meet the area.
    template <class F> void Visit(const b2AABB& area, F visit) const {
        auto& tree = simulation->GetContactManager().m_broadPhase;

        struct Callback {
            const b2BroadPhase& tree;
            const b2AABB& area;
            F& visit;

            bool QueryCallback(int32 id) {
                auto* proxy = static_cast<b2FixtureProxy*>(tree.GetUserData(id));
                if (IsNear(proxy->aabb, area)) visit(*proxy);
                return true;
            }
        } callback{tree, area, visit};

        tree.Query(&callback, area);
    }

    std::unique_ptr<b2World> simulation;
    b2Body* nail = nullptr;  // Joints to the world attach to this body.
    int velocityIterations = 8, positionIterations = 3;
    bool running = true;
    std::vector<Body*> bodies;
    std::vector<Collider*> triggers;
    std::vector<HingeJoint*> joints;

private:
    void Begin(b2Vec2 gravity);

    struct Event {
        Ref<Collider> a, b;
        bool begins;
        Vec2 point, normal;  // The normal points from a to b.
        float speed;
    };

    void BeginContact(b2Contact* contact) override;
    void EndContact(b2Contact* contact) override;
    bool ShouldCollide(b2Fixture* a, b2Fixture* b) override;
    void SayGoodbye(b2Joint* joint) override;

    void SayGoodbye(b2Fixture*) override {}

    void FindStandingPairs();
    void Tell();
    void TellBegin(const Event& event);
    void End(Collider& a, Collider& b);
    static bool Meet(const Collider& a, const Collider& b);
    static bool Sees(const PhysicsFilter& filter, const Collider& c);

    uint32_t m_query = 0;
    std::vector<Collider*> m_found, m_changed;
    std::vector<Ref<Entity>> m_moved;
    std::vector<Event> m_events;
};

// Gives a collider its shapes, which are described in its object's own space.
class Shapes {
public:
    explicit Shapes(Collider& owner) : m_owner(owner) {}

    ~Shapes();  // Removes the old shapes that were not reused.
    void Circle(Vec2 center, float radius);
    void Polygon(std::span<const Vec2> corners);  // It must be convex, with at most b2_maxPolygonVertices corners.
    void Line(std::span<const Vec2> points, bool closed);
    // A rolling body stumbles where two convex parts meet. So a chain around the parts carries it, and the parts,
    // placed a little lower, only keep things from getting inside.
    void Ground(const std::vector<Outline::Points>& parts, std::span<const Vec2> outline);

private:
    template <class S> void Put(const S& shape);
    b2Fixture* Make(const b2Shape& shape);
    void Polygon(std::span<const Vec2> corners, float skin);
    void Line(std::span<const Vec2> points, bool closed, bool bothSides);
    Collider& m_owner;
    std::size_t m_next = 0;
};

}  // namespace game
