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

// How far solid lines and corners keep others away. The library's own, twice as wide, shows as a gap.
constexpr float SKIN = b2_linearSlop;
constexpr float GROUND_DEPTH = 0.03f;  // how far the parts of a ground lie below its surface

inline bool IsNear(const b2AABB& a, const b2AABB& b) {  // the bounds of ground parts leave gaps between them
    constexpr float GAP = 2 * GROUND_DEPTH;
    return a.lowerBound.x <= b.upperBound.x + GAP && b.lowerBound.x <= a.upperBound.x + GAP &&
           a.lowerBound.y <= b.upperBound.y + GAP && b.lowerBound.y <= a.upperBound.y + GAP;
}

class World : b2ContactListener, b2ContactFilter, b2DestructionListener {
public:
    static World& Get();
    World();

    // The first body of a level finds a world like new, so that the level runs the same however often it is played.
    b2Body* Make(const b2BodyDef& def);
    void Follow();  // takes over what game code changed since the last call
    void Step(float seconds);

    bool AreTouching(const Collider& a, const Collider& b) const;
    void WakeAround(b2Body& standing);     // what leans on a thing that stands does not notice by itself that it moved
    void Doubt(Collider& a, Collider& b);  // the next step finds out whether they still touch
    void EndAll(Collider& collider);       // ends all its touches now

    void RefreshMaterials();

    void Find(const b2Shape& shape, PhysicsFilter filter, Physics::Found& found);  // the shape lies in world units
    // Along a line, the nearest first; only the nearest when the others are not wanted.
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
    b2Body* nail = nullptr;  // what hangs from the world hangs here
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
        Vec2 point, normal;  // from a to b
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

    ~Shapes();  // removes the former ones that were not used again
    void Circle(Vec2 center, float radius);
    void Polygon(std::span<const Vec2> corners);  // convex, at most b2_maxPolygonVertices
    void Line(std::span<const Vec2> points, bool closed);
    // What rolls over the parts of a ground stumbles where they meet. So a line around them bears it, and the parts, a
    // little below, only keep things from getting inside.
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
