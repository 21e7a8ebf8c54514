/*
 * Runs the Box2D simulation behind the game's objects. A step takes in what the game has moved,
 * moves the bodies, shows them on their objects and only then calls the listeners: contacts are
 * just queued while Box2D works. Pairs without a dynamic body get a search of their own, since
 * Box2D makes no contacts for them. Queries take in moved objects first too, and Shapes turns
 * outlines into fixtures, reusing old ones where it can.
 */
#include "engine/physics/World.h"

#include <unordered_set>

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "engine/scene/Scene.h"

namespace game {
namespace {
std::unique_ptr<World> s_world;

STATIC_RESET(EndWorld) {
    Scenes::Clear();  // First, everything in it leaves it.
    s_world.reset();
}

bool IsDynamic(const b2Body& body) { return body.GetType() == b2_dynamicBody; }

bool IsStatic(const b2Body& body) { return body.GetType() == b2_staticBody; }

bool Overlap(const b2Fixture& a, int32 childA, const b2Fixture& b, int32 childB) {
    return b2TestOverlap(a.GetShape(), childA, b.GetShape(), childB, a.GetBody()->GetTransform(),
                         b.GetBody()->GetTransform());
}

// Calls the listeners on the collider's object and on its Body's.
template <class L, class F> void Hear(const Collider& own, const char* hook, F&& call) {
    auto tell = [&](Entity& object) {
        for (auto& listener : object.FindAll<L>()) Guarded(hook, [&] { call(*listener); });
    };
    // The Body is looked up before the first listener runs, since a listener may change it.
    auto body = own.GetBody();
    tell(*own.OwnerPtr());
    // If the collider sits on the Body's own object, the listeners there hear it only once.
    if (body && body->OwnerPtr() != own.OwnerPtr()) tell(*body->OwnerPtr());
}
}  // namespace

World& World::Get() {
    if (!s_world) s_world = std::make_unique<World>();
    return *s_world;
}

World::World() { Begin({0, -12}); }  // It is lively, yet a full board comes to rest within 2 s.

void World::Begin(b2Vec2 gravity) {
    simulation = std::make_unique<b2World>(gravity);
    simulation->SetContactListener(this);
    simulation->SetContactFilter(this);
    simulation->SetDestructionListener(this);
    b2BodyDef def;
    // The nail is a static body without fixtures. It belongs to the simulation and is made anew
    // with it.
    nail = simulation->CreateBody(&def);
}

b2Body* World::Make(const b2BodyDef& def) {
    // Only the nail is left, so a new simulation takes over nothing but the gravity. Pointers to
    // the old nail end here.
    if (simulation->GetBodyCount() == 1) Begin(simulation->GetGravity());
    return simulation->CreateBody(&def);
}

void World::Follow() {
    Entity::TakeMoved(m_moved);
    if (m_moved.empty()) return;
    m_changed.clear();
    for (auto& object : m_moved) {
        if (!object) continue;
        for (auto& c : object->Components())
            if (auto* body = c->Class().Cast<Body>(c.Ptr()))
                body->Follow();
            else if (auto* collider = c->Class().Cast<Collider>(c.Ptr()))
                m_changed.push_back(collider);
    }
    // Not in the order of their moves, which goes back to before they became active.
    std::sort(m_changed.begin(), m_changed.end(), [](auto* a, auto* b) { return a->m_order < b->m_order; });
    // std::unique drops only equal neighbours, so it needs the sort before it.
    m_changed.erase(std::unique(m_changed.begin(), m_changed.end()), m_changed.end());
    // By now the moved Bodies have followed, and the colliders find them in their new places.
    for (auto* collider : m_changed) collider->Follow();
}

void World::Step(float seconds) {
    Follow();
    for (auto* joint : joints) joint->Join();
    for (auto* body : bodies) body->BeginMove(seconds);
    simulation->Step(seconds, velocityIterations, positionIterations);
    bool nested = false;
    for (auto* body : bodies) {
        body->EndMove();
        body->Show();
        nested |= body->m_outer != nullptr;
    }
    // A dynamic inner body is shown again to keep its simulated place; another kind goes along and
    // takes its place from the object.
    if (nested)  // The outer object has moved the inner one.
        for (auto* body : bodies)
            if (body->m_outer) body->m_type == BodyType::Dynamic ? body->Show(true) : body->Follow();
    Entity::TakeMoved(m_moved);  // The game itself has moved these.
    // This comes before Tell, so that standing pairs are told in the same step as the others.
    FindStandingPairs();
    // Listeners run last. What they move stays on the list of moved objects for the next Follow.
    Tell();
}

// --- who touches whom

bool World::ShouldCollide(b2Fixture* a, b2Fixture* b) { return Meet(ColliderOf(a), ColliderOf(b)); }

// Asking only a is enough, because Physics::Ignore writes both lists.
bool World::Meet(const Collider& a, const Collider& b) { return Layers::Meet(a.m_layer, b.m_layer) && !a.Ignores(b); }

bool World::AreTouching(const Collider& a, const Collider& b) const {
    if (!a.m_body || !b.m_body) return false;
    if (!IsDynamic(*a.m_body) && !IsDynamic(*b.m_body)) {
        if (IsStatic(*a.m_body) && IsStatic(*b.m_body)) return false;
        // A disabled body has no proxies in Box2D, and GetAABB below needs them.
        if (!a.m_body->IsEnabled() || !b.m_body->IsEnabled() || !Meet(a, b)) return false;
        for (auto* fa : a.m_fixtures)
            for (auto* fb : b.m_fixtures)
                for (int32 i = 0; i < fa->GetShape()->GetChildCount(); ++i)
                    for (int32 k = 0; k < fb->GetShape()->GetChildCount(); ++k)
                        if (IsNear(fa->GetAABB(i), fb->GetAABB(k)) && Overlap(*fa, i, *fb, k)) return true;
        return false;
    }
    const Collider& mover = IsDynamic(*a.m_body) ? a : b;  // The mover has few contacts.
    const Collider& other = &mover == &a ? b : a;
    for (auto* edge = mover.m_body->GetContactList(); edge; edge = edge->next) {
        if (edge->other != other.m_body || !edge->contact->IsTouching()) continue;
        // A body may carry several colliders, so the same two bodies are not yet the same pair.
        // Box2D may name the two in either order.
        auto &first = ColliderOf(edge->contact->GetFixtureA()), &second = ColliderOf(edge->contact->GetFixtureB());
        if ((&first == &a && &second == &b) || (&first == &b && &second == &a)) return true;
    }
    return false;
}

void World::BeginContact(b2Contact* contact) {
    auto &a = ColliderOf(contact->GetFixtureA()), &b = ColliderOf(contact->GetFixtureB());
    if (a.FindTouch(b)) return;  // Other parts of the two already touch.
    Event event{&a, &b, true, {}, {}, 0};
    // Sensors have no contact points, so for triggers the point, normal and speed stay 0.
    if (contact->GetManifold()->pointCount > 0) {
        b2WorldManifold manifold;
        contact->GetWorldManifold(&manifold);
        event.point = FromB2(manifold.points[0]);
        event.normal = FromB2(manifold.normal);
        // Only the speed along the normal counts, without spin: a body falling at (3, -5) onto
        // still, level ground hits it with 5.
        event.speed = std::abs(b2Dot(b.m_body->GetLinearVelocity() - a.m_body->GetLinearVelocity(), manifold.normal));
    }
    // Two parts that begin to touch in the same step are both queued; TellBegin drops the second.
    m_events.push_back(event);
}

void World::EndContact(b2Contact* contact) {
    Doubt(ColliderOf(contact->GetFixtureA()), ColliderOf(contact->GetFixtureB()));
}

// The end of one contact does not prove that the pair has parted, as other shapes may still touch.
// So it is queued as a doubt, and Tell looks again with AreTouching.
void World::Doubt(Collider& a, Collider& b) { m_events.push_back({&a, &b, false, {}, {}, 0}); }

// Box2D calls this when a joint goes down with one of its bodies. The HingeJoint must forget its
// pointer then.
void World::SayGoodbye(b2Joint* joint) {
    reinterpret_cast<HingeJoint*>(joint->GetUserData().pointer)->m_joint = nullptr;
}

// The simulation looks only at pairs of which one is dynamic.
void World::FindStandingPairs() {
    for (auto* trigger : triggers) {
        b2Body& body = *trigger->m_body;
        if (IsDynamic(body) || !body.IsEnabled()) continue;
        // No contact will report the end of these touches, so each one is doubted in every step
        // and Tell keeps those that still overlap.
        for (auto& touch : trigger->m_touches)
            if (touch.other->m_body && !IsDynamic(*touch.other->m_body)) Doubt(*trigger, *touch.other);
        for (auto* own : trigger->m_fixtures)
            for (int32 i = 0; i < own->GetShape()->GetChildCount(); ++i)
                Visit(own->GetAABB(i), [&](const b2FixtureProxy& proxy) {
                    b2Body& other = *proxy.fixture->GetBody();
                    if (IsDynamic(other) || &other == &body || (IsStatic(other) && IsStatic(body))) return;
                    auto& collider = ColliderOf(proxy.fixture);
                    // Several shapes, or two triggers that find each other, may queue a pair more
                    // than once; TellBegin lets only the first through.
                    if (!trigger->FindTouch(collider) && Meet(*trigger, collider) &&
                        Overlap(*own, i, *proxy.fixture, proxy.childIndex))
                        m_events.push_back({trigger, &collider, true, {}, {}, 0});
                });
    }
}

void World::WakeAround(b2Body& standing) {
    for (auto* edge = standing.GetContactList(); edge; edge = edge->next) edge->other->SetAwake(true);
    // Contacts miss bodies that are merely close, so the bounding boxes are searched as well. A
    // disabled body has no boxes to ask for.
    for (auto* f = standing.GetFixtureList(); f && standing.IsEnabled(); f = f->GetNext())
        for (int32 i = 0; i < f->GetShape()->GetChildCount(); ++i)
            Visit(f->GetAABB(i), [](const b2FixtureProxy& proxy) {
                if (IsDynamic(*proxy.fixture->GetBody())) proxy.fixture->GetBody()->SetAwake(true);
            });
}

void World::RefreshMaterials() {
    for (auto* body = simulation->GetBodyList(); body; body = body->GetNext())
        for (auto* f = body->GetFixtureList(); f; f = f->GetNext()) ColliderOf(f).RefreshMaterial();
}

// --- notices

void World::Tell() {
    // The list is taken out first: events that listeners cause go into a new one and wait for the
    // next Tell, and this loop is not disturbed.
    for (auto& event : std::exchange(m_events, {})) {
        if (!event.a || !event.b) continue;
        // A pair that parts and meets again within one step still touches here, so its listeners
        // hear nothing.
        if (!event.begins && event.a->FindTouch(*event.b) && !AreTouching(*event.a, *event.b)) End(*event.a, *event.b);
        if (event.begins && event.a->m_body && event.b->m_body) TellBegin(event);  // One may have left meanwhile.
    }
}

void World::TellBegin(const Event& event) {
    Collider &a = *event.a, &b = *event.b;
    if (a.FindTouch(b)) return;
    // Both sides know of the touch before any listener runs, so that End finds it on both if a
    // listener parts them.
    a.m_touches.push_back({&b, false});
    b.m_touches.push_back({&a, false});
    bool trigger = a.m_trigger || b.m_trigger;
    for (bool first : {true, false}) {
        Collider &own = first ? a : b, &other = first ? b : a;
        // This is looked up anew for each side, since a listener may have changed the list and
        // moved its entries.
        auto* touch = own.FindTouch(other);
        if (!touch) return;  // The first one's listener has parted them.
        // It is set before the call, so that a listener that parts the two at once still hears the
        // exit.
        touch->told = true;
        if (trigger)
            Hear<ITriggerListener>(own, "OnTriggerEnter", [&](auto& l) { l.OnTriggerEnter(&other); });
        else
            Hear<ICollisionListener>(own, "OnCollisionEnter", [&](auto& l) {
                // Box2D's normal points from a to b. Each side gets the one that points from the
                // other towards itself.
                l.OnCollisionEnter({&own, &other, event.point, first ? -event.normal : event.normal, event.speed});
            });
    }
}

void World::End(Collider& a, Collider& b) {
    bool trigger = a.m_trigger || b.m_trigger;
    // Both sides forget first, so a listener that parts the pair again finds nothing to end. Only
    // a side that was told of the beginning hears of the end.
    bool told[] = {a.ForgetTouch(b), b.ForgetTouch(a)};
    if (trigger && told[0]) Hear<ITriggerListener>(a, "OnTriggerExit", [&](auto& l) { l.OnTriggerExit(&b); });
    if (trigger && told[1]) Hear<ITriggerListener>(b, "OnTriggerExit", [&](auto& l) { l.OnTriggerExit(&a); });
}

// The last touch is read afresh each time, since listeners may change the list. Each End removes
// at least that one, so the loop comes to an end.
void World::EndAll(Collider& collider) {
    while (!collider.m_touches.empty()) End(collider, *collider.m_touches.back().other);
}

// --- queries

bool World::Sees(const PhysicsFilter& filter, const Collider& c) {
    return filter.layers >> c.m_layer & 1 && (filter.triggers || !c.m_trigger);
}

void World::Find(const b2Shape& shape, PhysicsFilter filter, Physics::Found& found) {
    Follow();
    // The shape already has its place in the world, so its own transform does nothing.
    const b2Transform here(b2Vec2(0, 0), b2Rot(0));
    auto* circle = shape.GetType() == b2Shape::e_circle ? static_cast<const b2CircleShape*>(&shape) : nullptr;
    b2AABB area;
    shape.ComputeAABB(&area, here, 0);
    // Each query has its own number. A collider marked with it is already in the result, so one
    // with several shapes is found once.
    ++m_query;
    m_found.clear();
    Visit(area, [&](const b2FixtureProxy& proxy) {
        auto& c = ColliderOf(proxy.fixture);
        if (c.m_query == m_query || !Sees(filter, c)) return;
        auto& body = proxy.fixture->GetBody()->GetTransform();
        if (circle && proxy.fixture->GetType() == b2Shape::e_circle) {
            auto* other = static_cast<const b2CircleShape*>(proxy.fixture->GetShape());
            float reach = circle->m_radius + other->m_radius;
            // Circles that just touch count: radii of 0.5 and 0.25 at a distance of 0.75 give
            // 0.5625 on both sides, which is not greater.
            if (b2DistanceSquared(circle->m_p, b2Mul(body, other->m_p)) > reach * reach) return;
        } else if (!b2TestOverlap(proxy.fixture->GetShape(), proxy.childIndex, &shape, 0, body, here)) {
            return;
        }
        // The mark is set only after a real overlap; after a miss, the collider's other shapes
        // still get their turn.
        c.m_query = m_query;
        m_found.push_back(&c);
    });
    std::sort(m_found.begin(), m_found.end(), [](auto* a, auto* b) { return a->m_order < b->m_order; });
    found.assign(m_found.begin(), m_found.end());
}

void World::Cast(Vec2 from, Vec2 to, PhysicsFilter filter, bool all, std::vector<RayHit>& hits) {
    hits.clear();
    Vec2 way = to - from;
    float length = way.Length();
    // The library leaves out what the line starts in.
    b2CircleShape start;
    start.m_p = ToB2(from);
    start.m_radius = 0;
    Physics::Found around;
    Find(start, filter, around);
    // The normal points back along the line, as there is no surface to take it from.
    for (auto& c : around) hits.push_back({c, from, -way.Normalized(), 0});
    // If one hit is enough and the start lies in a collider, nothing can be nearer. Box2D does not
    // accept a ray without length.
    if (length > 0 && (all || hits.empty())) {
        struct Callback : b2RayCastCallback {
            float ReportFixture(b2Fixture* f, const b2Vec2& point, const b2Vec2& normal, float fraction) override {
                // -1 tells Box2D to go on as if the fixture were not there.
                if (!Sees(filter, ColliderOf(f))) return -1;
                hits.push_back({&ColliderOf(f), FromB2(point), FromB2(normal), fraction * length});
                // 1 keeps the whole ray, while the fraction cuts it off at this hit, so that only
                // nearer ones can follow.
                return all ? 1 : fraction;
            }

            Callback(PhysicsFilter f, float l, bool a, std::vector<RayHit>& h)
                : filter(f), length(l), all(a), hits(h) {}

            PhysicsFilter filter;
            float length;
            bool all;
            std::vector<RayHit>& hits;
        } callback(filter, length, all, hits);

        simulation->RayCast(&callback, ToB2(from), ToB2(to));
    }
    // Box2D reports hits in no useful order. At equal distances the collider active longer comes
    // first, which keeps the result fixed.
    std::sort(hits.begin(), hits.end(), [](auto& a, auto& b) {
        return a.distance != b.distance ? a.distance < b.distance
                                        : a.collider.Ptr()->m_order < b.collider.Ptr()->m_order;
    });
    if (!all && hits.size() > 1) hits.resize(1);
    // A collider of several shapes counts once, with its nearest hit.
    std::unordered_set<const Collider*> seen;
    // The first entry of each collider stays, which is its nearest only because the hits are
    // sorted by now.
    if (hits.size() > 1) std::erase_if(hits, [&](auto& hit) { return !seen.insert(hit.collider.Ptr()).second; });
}

// --- shapes

b2Fixture* Shapes::Make(const b2Shape& shape) {
    b2FixtureDef def;
    def.shape = &shape;
    def.isSensor = m_owner.m_trigger;
    // This pointer leads from a fixture back to its collider in contacts and queries.
    def.userData.pointer = reinterpret_cast<uintptr_t>(&m_owner);
    return m_owner.m_body->CreateFixture(&def);  // It has no density, since the Body knows its mass.
}

template <class S> void Shapes::Put(const S& shape) {
    auto& all = m_owner.m_fixtures;
    // m_next counts the shapes put so far. Old fixtures are used up in order: one of the same type
    // is overwritten, another type is replaced, and new ones are made when none are left.
    if (m_next == all.size()) {
        all.push_back(Make(shape));
    } else if (all[m_next]->GetType() == shape.m_type) {
        *static_cast<S*>(all[m_next]->GetShape()) = shape;  // This keeps its contacts.
    } else {
        m_owner.m_body->DestroyFixture(all[m_next]);
        all[m_next] = Make(shape);
    }
    ++m_next;
}

// This ends the rebuilding: if there were three fixtures and only two shapes were put, the third
// is destroyed.
Shapes::~Shapes() {
    auto& all = m_owner.m_fixtures;
    for (std::size_t i = m_next; i < all.size(); ++i) m_owner.m_body->DestroyFixture(all[i]);
    all.resize(m_next);
}

void Shapes::Circle(Vec2 center, float radius) {
    b2CircleShape shape;
    Vec2 scale = m_owner.m_place.Scale();
    shape.m_p = ToB2(m_owner.m_place * center);
    // A circle cannot be stretched, so the larger scale wins: 0.5 with a scale of (2, -3) gives
    // 1.5.
    shape.m_radius = radius * std::max(scale.x, std::abs(scale.y));
    Put(shape);
}

void Shapes::Polygon(std::span<const Vec2> corners) { Polygon(corners, SKIN); }

void Shapes::Polygon(std::span<const Vec2> corners, float skin) {
    // Filled by hand: the library's own search for a hull ends the program when points lie nearly in a line.
    b2PolygonShape shape;
    shape.m_radius = skin;
    // Box2D has room for b2_maxPolygonVertices corners and takes them as convex, so larger or
    // hollow outlines must come in parts.
    shape.m_count = static_cast<int32>(corners.size());
    std::vector<Vec2> points;
    for (auto& p : corners) points.push_back(m_owner.m_place * p);
    // Box2D wants the corners counterclockwise. The test comes after placing them, since a
    // mirrored place turns the order round.
    if (Outline::Area(points) < 0) std::reverse(points.begin(), points.end());
    float area = 0;
    Vec2 center;
    for (std::size_t i = 0; i < points.size(); ++i) {
        Vec2 side = points[(i + 1) % points.size()] - points[i];
        // The polygon is a fan of triangles from points[0]; each adds its area and its centre
        // weighted by it. A unit square has two of 0.5, and the centre comes out at (0.5, 0.5).
        float part = Cross(points[i] - points[0], side) / 2;
        area += part;
        center += part * (points[0] + points[i] + points[i] + side) / 3;
        shape.m_vertices[i] = ToB2(points[i]);
        // In counterclockwise order the outside is on the right: a side (1, 0) along the bottom
        // gets the normal (0, -1).
        shape.m_normals[i] = ToB2(Vec2(side.y, -side.x).Normalized());
    }
    constexpr float LEAST = 1e-5f;
    // A shape without area would have no centre to divide out. It is left out and takes no
    // fixture; the test also catches NaN.
    if (!(area > LEAST)) return;
    shape.m_centroid = ToB2(center / area);
    Put(shape);
}

void Shapes::Ground(const std::vector<Outline::Points>& parts, std::span<const Vec2> outline) {
    if (m_owner.m_trigger || parts.size() == 1 || IsDynamic(*m_owner.m_body)) {
        for (auto& part : parts) Polygon(part, SKIN);
        return;
    }
    // The parts are drawn in by GROUND_DEPTH and the outline carries the surface, so nothing
    // catches on the seams between them.
    for (auto& part : parts) Polygon(part, -GROUND_DEPTH);
    std::vector<Vec2> around(outline.begin(), outline.end());
    const Affine& place = m_owner.m_place;
    bool mirrored = Cross({place.a, place.b}, {place.c, place.d}) < 0;
    // The line must run counterclockwise once it is placed, to be solid towards the outside. In a
    // mirrored place it therefore has to start clockwise.
    if ((Outline::Area(around) < 0) != mirrored) std::reverse(around.begin(), around.end());
    Line(around, /*closed=*/true, /*bothSides=*/false);
}

// Lines are solid on their right side only, so there is one each way; a trigger feels both sides of one.
void Shapes::Line(std::span<const Vec2> points, bool closed) { Line(points, closed, !m_owner.m_trigger); }

void Shapes::Line(std::span<const Vec2> points, bool closed, bool bothSides) {
    std::vector<b2Vec2> line;
    for (auto& p : points) {
        auto at = ToB2(m_owner.m_place * p);
        // Points closer than 2 * SKIN to the last one kept are dropped, as Box2D needs sides of
        // some length.
        if (line.empty() || b2DistanceSquared(line.back(), at) > 4 * SKIN * SKIN) line.push_back(at);
    }
    // A loop closes by itself, so an end that lies on the start would make one more side without
    // length.
    while (closed && line.size() > 1 && b2DistanceSquared(line.back(), line.front()) <= 4 * SKIN * SKIN)
        line.pop_back();
    if (line.size() < (closed ? 3 : 2)) return;
    for (int way = 0; way < (bothSides ? 2 : 1); ++way) {
        b2ChainShape shape;
        // An open chain also needs a point beyond each end. Each one carries on the end side: from
        // (0, 0) and (1, 0) comes (-1, 0).
        auto count = static_cast<int32>(line.size());
        if (closed)
            shape.CreateLoop(line.data(), count);
        else
            shape.CreateChain(line.data(), count, 2 * line[0] - line[1], 2 * line.back() - line[line.size() - 2]);
        // A chain owns its memory for the points, so it cannot be overwritten as Put does; the old
        // fixture makes way for a new one.
        if (m_next < m_owner.m_fixtures.size()) {
            m_owner.m_body->DestroyFixture(m_owner.m_fixtures[m_next]);
            m_owner.m_fixtures[m_next] = Make(shape);
        } else {
            m_owner.m_fixtures.push_back(Make(shape));
        }
        m_owner.m_fixtures[m_next++]->GetShape()->m_radius = SKIN;  // The copy has lost it.
        // The second time round, the same line is solid on its other side.
        std::reverse(line.begin(), line.end());
    }
}

}  // namespace game
