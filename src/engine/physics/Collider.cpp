/*
 * Keeps each collider's fixtures in the physics world in step with its object. Follow does the
 * main work: it finds the owning Body, checks the fields with Problem, joins that Body or makes a
 * static body of its own, and calls Build when the shape or its place on the body has changed.
 * Leave undoes this, and shape setters reach Follow through ShapeChanged. The subclasses supply
 * the checks and the shape, while Contains, Closest and Bounds work from the object's transform
 * and need no fixtures.
 */
#include "engine/physics/Collider.h"

#include "engine/core/Game.h"
#include "engine/physics/World.h"
#include "engine/scene/Entity.h"

namespace game {
namespace {
int s_entered = 0;

// Something scaled to nothing keeps this much of its size: it is still found, and nothing is divided by zero.
constexpr float SMALLEST = 0.05f;

// An axis of length 0.01 is stretched to 0.05 along itself; one of length 0 has no direction, so
// the given one is used.
Vec2 AtLeast(Vec2 axis, Vec2 direction) {
    float length = axis.Length();
    return length >= SMALLEST ? axis : (length > 0 ? axis / length : direction) * SMALLEST;
}

// From the object's own space to that of a body, which has a place and an angle but no scale.
Affine PlaceOn(const Entity& body, const Entity& object) {
    // The body's transform is taken without scale, so the scale of the object and its parents
    // stays in the result and goes into the shape.
    Affine place = Affine::Of(body.Position(), body.Angle(), {1, 1}).Inverse() * object.World();
    Vec2 x = AtLeast({place.a, place.b}, {1, 0}), y = AtLeast({place.c, place.d}, {0, 1});
    return {x.x, x.y, y.x, y.y, place.at};
}

bool IsNear(const Affine& a, const Affine& b) {
    constexpr float NEAR = 1e-4f;
    return std::abs(a.a - b.a) < NEAR && std::abs(a.b - b.b) < NEAR && std::abs(a.c - b.c) < NEAR &&
           std::abs(a.d - b.d) < NEAR && std::abs(a.at.x - b.at.x) < NEAR && std::abs(a.at.y - b.at.y) < NEAR;
}

// One infinite or NaN term keeps the sum from being finite, even when infinities of both signs
// meet.
bool IsFinite(const Affine& a) { return std::isfinite(a.a + a.b + a.c + a.d) && a.at.IsFinite(); }

std::string PointsProblem(const std::vector<Vec2>& points, std::size_t least) {
    for (auto& p : points)
        if (!p.IsFinite()) return "a point that is no number";
    return points.size() < least ? "only " + std::to_string(points.size()) + " points" : "";
}
}  // namespace

void PhysicsMaterial::Set(float friction, float bounce) {
    m_friction = friction;
    m_bounce = bounce;
    World::Get().RefreshMaterials();
}

CONFIG_ASSET(PhysicsMaterial);

void Collider::Describe(Fields& f) { f("trigger", m_trigger)("offset", m_offset)("material", m_material); }

// The shape is built when the physics next looks at it, so that whatever is set in the same frame costs nothing.
void Collider::OnEnabled() {
    m_order = ++s_entered;
    m_changed = true;
    OwnerPtr()->Follow(true);
}

void Collider::OnDisabled() {
    OwnerPtr()->Follow(false);
    Leave();
    World::Get().EndAll(*this);
}

// m_owner is set only while the collider is in the simulation; otherwise the parents are searched.
Ref<Body> Collider::GetBody() const { return m_body ? Ref<Body>(m_owner) : OwnerPtr()->FindInParents<Body>(); }

void Collider::Follow() {
    if (!IsActiveAndEnabled()) return;
    Body* owner = OwnerPtr()->FindInParents<Body>().Ptr();
    // The object now belongs to another Body, so the fixtures on the old one must go first.
    if (m_body && m_owner != owner) Leave();
    if (owner && !owner->m_body) return;  // Its Body will add it.
    auto& world = World::Get();
    auto& object = *OwnerPtr();
    Affine place = PlaceOn(owner ? *owner->OwnerPtr() : object, object);
    std::string problem = IsFinite(place) ? Problem() : "a place that is no number";
    if (!problem.empty()) {
        Leave();
        // m_refused limits the message to one until the collider works again or its shape is
        // changed.
        if (!std::exchange(m_refused, true))
            LogError(object.Path() + "/" + Class().Name() + " touches nothing, it has " + problem);
        return;
    }
    m_refused = false;
    if (!m_body) {
        m_owner = owner;
        if (owner) {
            m_body = owner->m_body;
            owner->m_colliders.push_back(this);
        } else {
            b2BodyDef def;
            def.position = ToB2(object.Position());
            def.angle = Radians(object.Angle());
            m_body = world.Make(def);
        }
        if (m_trigger) world.triggers.push_back(this);
        // There are no fixtures on this body yet, so Build must run even if the place is the old
        // one.
        m_changed = true;
    } else if (!owner) {
        m_body->SetTransform(ToB2(object.Position()), Radians(object.Angle()));
    }
    if (std::exchange(m_layer, object.Layer()) != object.Layer())
        for (auto* f : m_fixtures) f->Refilter();
    // The place is relative to the body, so an object that moves along with its Body keeps its
    // fixtures, while a change of scale or of its place below the Body rebuilds them. The exchange
    // stands first, so the flag is cleared in either case.
    if (std::exchange(m_changed, false) || !IsNear(place, m_place)) {
        m_place = place;
        {
            Shapes shapes(*this);
            Build(shapes);
        }
        RefreshMaterial();
        if (owner) owner->WeighAnew();
        m_body->SetTransform(m_body->GetPosition(), m_body->GetAngle());  // This updates the bounds.
        m_body->SetAwake(true);
    }
    if (m_body->GetType() == b2_staticBody) world.WakeAround(*m_body);
}

void Collider::Leave() {
    if (!m_body) return;
    auto& world = World::Get();
    // Touches are only put in doubt here and stay in m_touches.
    for (auto& touch : m_touches) world.Doubt(*this, *touch.other);
    if (m_trigger) std::erase(world.triggers, this);
    if (m_owner) {
        // The Body lives on, so just this collider's fixtures go. A static body of its own is
        // destroyed whole, fixtures included.
        for (auto* f : m_fixtures) m_body->DestroyFixture(f);
        std::erase(m_owner->m_colliders, this);
    } else {
        world.simulation->DestroyBody(m_body);
    }
    m_fixtures.clear();
    m_body = nullptr;
    // The owner is weighed last, when this collider is no longer in its list.
    if (auto* owner = std::exchange(m_owner, nullptr)) owner->WeighAnew();
}

void Collider::ShapeChanged() {
    m_changed = true;
    // Outside the simulation the flag is enough, as a later Follow builds the shape. A refused
    // collider tries again at once, and a problem that remains is logged again.
    if (m_body || std::exchange(m_refused, false)) Follow();
}

void Collider::SetTrigger(bool trigger) {
    if (m_trigger == trigger) return;
    bool there = m_body;
    // Leave must run with the old m_trigger, which decides whether the collider is taken out of
    // world.triggers. Follow then enters it with the new one.
    Leave();
    World::Get().EndAll(*this);
    m_trigger = trigger;
    if (there) Follow();
}

void Collider::SetOffset(Vec2 offset) {
    m_offset = offset;
    ShapeChanged();
}

void Collider::SetMaterial(const Ref<PhysicsMaterial>& material) {
    m_material = material;
    RefreshMaterial();
}

void Collider::RefreshMaterial() {
    if (!m_body) return;
    static const PhysicsMaterial PLAIN;
    // The collider's own material comes first, then that of its Body, then the defaults in PLAIN.
    auto& given = m_material || !m_owner ? m_material : m_owner->m_material;
    auto& material = given ? *given : PLAIN;
    for (auto* f : m_fixtures) {
        f->SetFriction(material.Friction());
        f->SetRestitution(material.Bounce());
    }
    // Box2D mixes friction and bounce when a contact is made and keeps the result, so existing
    // contacts must be reset.
    for (auto* edge = m_body->GetContactList(); edge; edge = edge->next) {
        edge->contact->ResetFriction();
        edge->contact->ResetRestitution();
    }
}

// --- touches

Collider::Touch* Collider::FindTouch(const Collider& other) {
    for (auto& touch : m_touches)
        if (touch.other == &other) return &touch;
    return nullptr;
}

bool Collider::ForgetTouch(const Collider& other) {
    auto* touch = FindTouch(other);
    if (!touch) return false;
    // This is read before the erase, after which touch no longer points at this entry.
    bool told = touch->told;
    m_touches.erase(m_touches.begin() + (touch - m_touches.data()));
    return told;
}

bool Collider::Touches(const Ref<Collider>& other) const {
    // FindTouch changes nothing; it is not const because the pointer it returns allows changes.
    return other && const_cast<Collider*>(this)->FindTouch(*other);
}

bool Collider::Ignores(const Collider& other) const {
    return !m_ignored.empty() &&
           std::any_of(m_ignored.begin(), m_ignored.end(), [&](auto& c) { return c.Ptr() == &other; });
}

// --- the shape in the world

std::vector<Vec2> Collider::WorldCorners() const {
    auto corners = Corners();
    for (auto& p : corners) p = OwnerPtr()->ToWorld(p);
    return corners;
}

Area Collider::Bounds() const {
    auto corners = WorldCorners();
    if (corners.empty()) return {OwnerPtr()->Position(), OwnerPtr()->Position()};
    Area bounds(corners[0], corners[0]);
    for (auto& p : corners) bounds = bounds.With(p);
    return bounds;
}

bool Collider::Contains(Vec2 point) const { return IsClosed() && Outline::Contains(WorldCorners(), point); }

Vec2 Collider::Closest(Vec2 point) const {
    auto corners = WorldCorners();
    // An open line has no inside, so even a point that it surrounds is moved onto it.
    return IsClosed() && Outline::Contains(corners, point) ? point : Outline::Closest(corners, point, IsClosed());
}

// --- circles

void CircleCollider::Describe(Fields& f) {
    f("radius", m_radius);
    Collider::Describe(f);
}

void CircleCollider::SetRadius(float radius) {
    m_radius = radius;
    ShapeChanged();
}

float CircleCollider::WorldRadius() const {
    Vec2 scale = OwnerPtr()->WorldScale();
    // A circle stays a circle under uneven scale: radius 0.5 at scale (2, 3) gives 1.5.
    return m_radius * std::max(scale.x, std::abs(scale.y));
}

Area CircleCollider::Bounds() const {
    float size = 2 * WorldRadius();
    return Area::Around(OwnerPtr()->ToWorld(Offset()), {size, size});
}

bool CircleCollider::Contains(Vec2 point) const {
    float radius = WorldRadius();
    return (point - OwnerPtr()->ToWorld(Offset())).LengthSquared() <= radius * radius;
}

Vec2 CircleCollider::Closest(Vec2 point) const {
    Vec2 center = OwnerPtr()->ToWorld(Offset());
    // The centre itself counts as inside, so Normalized is not given a zero vector.
    return Contains(point) ? point : center + (point - center).Normalized() * WorldRadius();
}

std::string CircleCollider::Problem() const {
    return m_radius > 0 && std::isfinite(m_radius) && Offset().IsFinite() ? "" : "no radius";
}

void CircleCollider::Build(Shapes& shapes) const { shapes.Circle(Offset(), m_radius); }

COMPONENT(CircleCollider);

// --- boxes

void BoxCollider::Describe(Fields& f) {
    f("size", m_size);
    Collider::Describe(f);
}

void BoxCollider::SetSize(Vec2 size) {
    m_size = size;
    ShapeChanged();
}

std::vector<Vec2> BoxCollider::Corners() const {
    Area a = Area::Around(Offset(), m_size);
    return {a.min, {a.max.x, a.min.y}, a.max, {a.min.x, a.max.y}};
}

std::string BoxCollider::Problem() const {
    return m_size.x > 0 && m_size.y > 0 && m_size.IsFinite() && Offset().IsFinite() ? "" : "no size";
}

void BoxCollider::Build(Shapes& shapes) const { shapes.Polygon(Corners()); }

COMPONENT(BoxCollider);

// --- polygons

void PolygonCollider::Describe(Fields& f) {
    f("points", m_points);
    Collider::Describe(f);
}

void PolygonCollider::SetPoints(std::vector<Vec2> points) {
    m_points = std::move(points);
    // The parts were made from the old points. They are stored without the offset, so SetOffset
    // can keep them.
    m_parts.clear();
    ShapeChanged();
}

std::vector<Vec2> PolygonCollider::Corners() const {
    auto corners = m_points;
    for (auto& p : corners) p += Offset();
    return corners;
}

std::string PolygonCollider::Problem() const {
    if (!Offset().IsFinite()) return "no place";
    if (auto problem = PointsProblem(m_points, 3); !problem.empty()) return problem;
    // Box2D limits the corners of a polygon, so the outline is cut into convex parts. Build uses
    // m_parts as they are, so Problem must run before it, as it does in Follow.
    if (m_parts.empty()) m_parts = Outline::ConvexParts(m_points, b2_maxPolygonVertices);
    return m_parts.empty() ? "no area" : "";
}

void PolygonCollider::Build(Shapes& shapes) const {
    auto parts = m_parts;
    for (auto& part : parts)
        for (auto& p : part) p += Offset();
    shapes.Ground(parts, Corners());
}

COMPONENT(PolygonCollider);

// --- edges

void EdgeCollider::Describe(Fields& f) {
    f("points", m_points)("closed", m_closed);
    Collider::Describe(f);
}

void EdgeCollider::SetPoints(std::vector<Vec2> points, bool closed) {
    m_points = std::move(points);
    m_closed = closed;
    ShapeChanged();
}

std::vector<Vec2> EdgeCollider::Corners() const {
    auto corners = m_points;
    for (auto& p : corners) p += Offset();
    // IsClosed is false even for a closed line, so the first corner is repeated: A, B, C become A,
    // B, C, A, and Closest also sees the edge from C to A.
    if (m_closed && !corners.empty()) corners.push_back(corners[0]);
    return corners;
}

std::string EdgeCollider::Problem() const { return Offset().IsFinite() ? PointsProblem(m_points, 2) : "no place"; }

void EdgeCollider::Build(Shapes& shapes) const {
    auto corners = Corners();
    // Line learns of the closing edge from m_closed, so the repeated corner is taken off again.
    // Problem has already refused fewer than two points, so there is one to take.
    if (m_closed) corners.pop_back();
    shapes.Line(corners, m_closed);
}

COMPONENT(EdgeCollider);

}  // namespace game
