/*
 * Answers the game's questions about the physics and changes its settings, all through the one
 * World. Queries check their numbers, build a shape or a line and pass it to World::Find or
 * World::Cast; the point and ray forms go through the circle and line forms. The world moves by a
 * fixed step each frame while it is running, or by hand through Simulate, and Smooth records the
 * places after either.
 */
#include "engine/physics/Physics.h"

#include "engine/core/Game.h"
#include "engine/physics/Smooth.h"
#include "engine/physics/World.h"
#include "engine/scene/Frame.h"

namespace game {
namespace {

void StepFrame() {
    if (World::Get().running) World::Get().Step(Time::FixedStep());
    // This goes on while the world stands still, so that before and now become equal and nothing
    // is blended.
    Smooth::Record();
}

FRAME_STEP(Phase::Physics, StepFrame);

Vec2 Checked(Vec2 place) {
    if (!place.IsFinite()) throw ArgumentError("the physics was asked about a place that is no number");
    return place;
}

// An infinite length is cut to 1000, and a negative one becomes 0, which ends the line where it
// starts.
Vec2 End(Vec2 from, Vec2 direction, float length) {
    constexpr float FARTHEST = 1000;
    return from + direction.Normalized() * Clamp(length, 0.0f, FARTHEST);
}
}  // namespace

void Physics::InCircle(Vec2 center, float radius, Found& found, PhysicsFilter filter) {
    b2CircleShape shape;
    shape.m_p = ToB2(Checked(center));
    // A single number borrows the check of a Vec2; so does the angle in InBox.
    shape.m_radius = std::max(0.0f, Checked({radius, 0}).x);
    World::Get().Find(shape, filter, found);
}

void Physics::InBox(Vec2 center, Vec2 size, float angle, Found& found, PhysicsFilter filter) {
    b2PolygonShape shape;
    shape.SetAsBox(std::abs(Checked(size).x) / 2, std::abs(size.y) / 2, ToB2(Checked(center)),
                   Radians(Checked({angle, 0}).x));
    // Box2D gives polygons a thin skin, which would also find colliders just outside the box.
    shape.m_radius = 0;
    World::Get().Find(shape, filter, found);
}

void Physics::AtPoint(Vec2 point, Found& found, PhysicsFilter filter) { InCircle(point, 0, found, filter); }

RayHit Physics::Line(Vec2 from, Vec2 to, PhysicsFilter filter) {
    std::vector<RayHit> hits;
    World::Get().Cast(Checked(from), Checked(to), filter, /*all=*/false, hits);
    return hits.empty() ? RayHit() : hits[0];
}

RayHit Physics::Ray(Vec2 from, Vec2 direction, float length, PhysicsFilter filter) {
    return Line(from, End(from, direction, length), filter);
}

void Physics::LineAll(Vec2 from, Vec2 to, std::vector<RayHit>& hits, PhysicsFilter filter) {
    World::Get().Cast(Checked(from), Checked(to), filter, /*all=*/true, hits);
}

void Physics::RayAll(Vec2 from, Vec2 direction, float length, std::vector<RayHit>& hits, PhysicsFilter filter) {
    LineAll(from, End(from, direction, length), hits, filter);
}

void Physics::Ignore(const Ref<Collider>& a, const Ref<Collider>& b, bool ignore) {
    if (!a || !b || a->Ignores(*b) == ignore) return;
    for (auto& [one, other] : {std::pair(a, b), {b, a}}) {
        auto& list = one->m_ignored;
        // The old entry goes in either case, so there are no duplicates, and entries of lost
        // colliders go with it.
        std::erase_if(list, [&](auto& c) { return !c || c == other; });
        if (ignore) list.push_back(other);
        // Pairs already in contact must be judged again by the new lists.
        for (auto* f : one->m_fixtures) f->Refilter();
    }
}

bool Physics::Ignores(const Ref<Collider>& a, const Ref<Collider>& b) { return a && b && a->Ignores(*b); }

Vec2 Physics::Gravity() { return FromB2(World::Get().simulation->GetGravity()); }

void Physics::SetGravity(Vec2 gravity) {
    auto& world = World::Get();
    world.simulation->SetGravity(ToB2(Checked(gravity)));
    // Sleeping bodies would not feel the new gravity.
    for (auto* body : world.bodies) body->Wake();
}

int Physics::VelocityIterations() { return World::Get().velocityIterations; }

int Physics::PositionIterations() { return World::Get().positionIterations; }

void Physics::SetIterations(int velocity, int position) {
    World::Get().velocityIterations = std::max(1, velocity);
    World::Get().positionIterations = std::max(1, position);
}

bool Physics::IsRunning() { return World::Get().running; }

void Physics::SetRunning(bool running) { World::Get().running = running; }

void Physics::Simulate(float seconds) {
    // Written as a negation, the test also catches NaN.
    if (!(seconds > 0) || !std::isfinite(seconds)) throw ArgumentError("a physics step is longer than 0 s");
    World::Get().Step(seconds);
    Smooth::Record();
}

}  // namespace game
