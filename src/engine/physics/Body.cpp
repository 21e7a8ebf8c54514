/*
 * Ties a scene object to a Box2D body that exists from OnEnabled to OnDisabled. Follow carries the
 * object's place into the simulation and Show carries the simulated place back, skipping a body
 * that has not moved since. Settings stay in fields and reach the body at once if it exists,
 * otherwise when it is made. Colliders enter and leave m_colliders by themselves, and the mass is
 * then spread anew over the shapes. BeginMove and EndMove belong before and after a step and carry
 * out MoveTo and TurnTo.
 */
#include "engine/physics/Body.h"

#include "engine/core/Game.h"
#include "engine/physics/Smooth.h"
#include "engine/physics/World.h"
#include "engine/scene/Entity.h"

namespace game {
namespace {
// The order must match BodyType, whose value is the index.
constexpr b2BodyType TYPES[] = {b2_dynamicBody, b2_kinematicBody, b2_staticBody};

b2BodyType ToB2(BodyType type) { return TYPES[static_cast<int>(type)]; }

Vec2 Checked(Vec2 v, const char* what) {
    if (!v.IsFinite()) throw ArgumentError(std::string("a body was given ") + what + " that is no number");
    return v;
}
}  // namespace

void Body::Describe(Fields& f) {
    f("type", m_type)("simulated", m_simulated)("mass", m_mass)("gravityScale", m_gravityScale)("damping", m_damping)(
        "angularDamping", m_angularDamping)("fixedAngle", m_fixedAngle)("material", m_material);
}

void Body::OnEnabled() {
    auto& world = World::Get();
    b2BodyDef def;
    def.type = ToB2(m_type);
    def.enabled = m_simulated;
    def.gravityScale = m_gravityScale;
    def.linearDamping = m_damping;
    def.angularDamping = m_angularDamping;
    def.fixedRotation = m_fixedAngle;
    def.linearVelocity = game::ToB2(std::exchange(m_velocity, {}));
    def.angularVelocity = Radians(std::exchange(m_angularVelocity, 0.0f));
    // m_body must be set before the colliders are told to follow, as a collider waits while its
    // Body has none.
    m_body = world.Make(def);
    world.bodies.push_back(this);
    WeighAnew();
    Smooth::Add(*OwnerPtr());
    OwnerPtr()->Follow(true);  // This also adds the colliders below it.
    m_shownAt = {};
    m_shownAngle = 0;
    Follow();
}

void Body::OnDisabled() {
    auto& world = World::Get();
    Smooth::Remove(*OwnerPtr());
    // Leave takes a collider out of m_colliders, so the loops run over a copy. It also destroys
    // fixtures on m_body and weighs it anew, so it must run before DestroyBody.
    std::vector<Ref<Collider>> left(m_colliders.begin(), m_colliders.end());
    for (auto& c : left) c->Leave();
    std::erase(world.bodies, this);
    world.simulation->DestroyBody(std::exchange(m_body, nullptr));
    m_moveTo.reset();
    m_turnTo.reset();
    for (auto& c : left) world.EndAll(*c);
    OwnerPtr()->Follow(false);
}

// --- the object's place and the body's

void Body::Follow() {
    if (!m_body) return;
    auto& object = *OwnerPtr();
    m_outer = object.Parent() ? object.Parent()->FindInParents<Body>().Ptr() : nullptr;
    Vec2 at = object.Position();
    float angle = object.Angle();
    if (!at.IsFinite() || !std::isfinite(angle)) {
        LogError(object.Path() + " was put at a place that is no number, and goes back to where it was");
        // Show is forced, since the body has not moved and would otherwise be skipped.
        Show(true);
        return;
    }
    constexpr float NEAR = 1e-4f, NEAR_ANGLE = 0.01f;  // A place loses about this much on its way through the parents.
    // The body's angle can count full turns. With the body at 725 and the object at 10, turns is
    // round(715 / 360) = 2, so 10 is compared as 730 and the body turns by 5 degrees, not back by
    // 715.
    float now = Degrees(m_body->GetAngle()), turns = std::round((now - angle) / 360);
    bool turned = std::abs(angle + 360 * turns - now) >= NEAR_ANGLE;
    if (!turned && Distance(at, FromB2(m_body->GetPosition())) < NEAR) return;
    m_body->SetTransform(game::ToB2(at), turned ? Radians(angle + 360 * turns) : m_body->GetAngle());
    m_body->SetAwake(true);
    // Recording the place here keeps Show from writing the same values back to the object.
    m_shownAt = at;
    m_shownAngle = m_body->GetAngle();
    if (m_type == BodyType::Static) World::Get().WakeAround(*m_body);
}

void Body::Show(bool always) {
    Vec2 at = FromB2(m_body->GetPosition());
    float angle = m_body->GetAngle();
    if (!always && at == m_shownAt && angle == m_shownAngle) return;
    m_shownAt = at;
    m_shownAngle = angle;
    OwnerPtr()->SetPositionAndAngle(at, Degrees(angle));
}

void Body::MoveTo(Vec2 position) { m_moveTo = Checked(position, "a place"); }

void Body::TurnTo(float angle) { m_turnTo = Checked({angle, 0}, "an angle").x; }

// For one step it gets the speed that takes it there.
void Body::BeginMove(float seconds) {
    if (!m_moveTo && !m_turnTo) return;
    // The fields that hold velocities for an inactive body keep the real ones during the step.
    m_velocity = Velocity();
    m_angularVelocity = AngularVelocity();
    if (m_moveTo) SetVelocity((*m_moveTo - FromB2(m_body->GetPosition())) / seconds);
    // From 10 to 350 degrees the remainder of 340 is -20, which over 0.02 seconds gives -1000
    // degrees per second.
    if (m_turnTo) SetAngularVelocity(std::remainder(*m_turnTo - Degrees(m_body->GetAngle()), 360.0f) / seconds);
}

void Body::EndMove() {
    if (!m_moveTo && !m_turnTo) return;
    // Only a speed that was replaced is put back; the other keeps what the step made of it. The
    // fields are then cleared, or the next OnEnabled would start the body with them.
    if (std::exchange(m_moveTo, std::nullopt)) SetVelocity(m_velocity);
    if (std::exchange(m_turnTo, std::nullopt)) SetAngularVelocity(m_angularVelocity);
    m_velocity = {};
    m_angularVelocity = 0;
}

// --- settings

void Body::SetType(BodyType type) {
    if (std::exchange(m_type, type) == type || !m_body) return;
    // Box2D drops a body's contacts when its type changes, so the known touches are first reported
    // to the world.
    for (auto* c : m_colliders)
        for (auto& touch : c->m_touches) World::Get().Doubt(*c, *touch.other);
    m_body->SetType(ToB2(type));
    // ShapeChanged can make a collider leave and so change m_colliders, hence the copy.
    for (auto* c : std::vector(m_colliders)) c->ShapeChanged();  // The next step finds its touches again.
    // Box2D works out a mass of its own on a change of type, so the given one is set again.
    WeighAnew();
}

void Body::SetSimulated(bool simulated) {
    if (std::exchange(m_simulated, simulated) == simulated || !m_body) return;
    m_body->SetEnabled(simulated);
    m_body->SetAwake(true);
    if (simulated) return;
    for (auto& c : std::vector(m_colliders)) World::Get().EndAll(*c);
}

void Body::SetMass(float mass) {
    // The form !(mass > 0) refuses NaN as well.
    if (!(mass > 0) || !std::isfinite(mass)) throw ArgumentError("a body weighs something");
    m_mass = mass;
    WeighAnew();
}

void Body::SetGravityScale(float scale) {
    m_gravityScale = Checked({scale, 0}, "a gravity scale").x;
    if (!m_body) return;
    m_body->SetGravityScale(scale);
    m_body->SetAwake(true);
}

void Body::SetDamping(float damping) {
    m_damping = std::max(0.0f, Checked({damping, 0}, "a damping").x);
    if (m_body) m_body->SetLinearDamping(m_damping);
}

void Body::SetMaterial(const Ref<PhysicsMaterial>& material) {
    m_material = material;
    for (auto* c : m_colliders) c->RefreshMaterial();
}

// The mass is given; how it is spread follows from the shapes.
void Body::WeighAnew() {
    if (!m_body || m_type != BodyType::Dynamic) return;
    // With density 1 the mass of a shape is its area. Two unit boxes at (0, 0) and (2, 0) with
    // m_mass = 2 give area 2, centre (1, 0) and inertia 1/6 + 25/6 = 4.33 about the body's origin.
    // Without any area the centre stays at the origin and the inertia at 0.
    float area = 0, inertia = 0;
    b2MassData mass{m_mass, {0, 0}, 0};
    for (auto* c : m_colliders) {
        if (c->m_trigger) continue;
        for (auto* f : c->m_fixtures) {
            b2MassData part;
            f->GetShape()->ComputeMass(&part, 1);
            area += part.mass;
            inertia += part.I;
            mass.center += part.mass * part.center;
        }
    }
    if (area > 0) {
        mass.center *= 1 / area;
        mass.I = m_mass / area * inertia;
        // Box2D subtracts the same term to get the inertia about the centre, which must stay above
        // zero. In the example 4.33 - 2 * 1 = 2.33 is left.
        float spread = mass.I - m_mass * b2Dot(mass.center, mass.center);
        if (!(spread > 1e-5f * mass.I)) mass.I = 0;  // Its mass is too far from its middle to turn.
    }
    m_body->SetMassData(&mass);
}

// --- motion

Vec2 Body::Velocity() const { return m_body ? FromB2(m_body->GetLinearVelocity()) : m_velocity; }

void Body::SetVelocity(Vec2 velocity) {
    Checked(velocity, "a velocity");
    if (m_body)
        m_body->SetLinearVelocity(game::ToB2(velocity));
    else
        m_velocity = velocity;
}

float Body::AngularVelocity() const { return m_body ? Degrees(m_body->GetAngularVelocity()) : m_angularVelocity; }

void Body::SetAngularVelocity(float velocity) {
    Checked({velocity, 0}, "an angular velocity");
    if (m_body)
        m_body->SetAngularVelocity(Radians(velocity));
    else
        m_angularVelocity = velocity;
}

void Body::AddForce(Vec2 force) {
    Checked(force, "a force");
    // Unlike a velocity, a force given to an inactive body is lost.
    if (m_body) m_body->ApplyForceToCenter(game::ToB2(force), true);
}

void Body::AddImpulse(Vec2 impulse) {
    Checked(impulse, "an impulse");
    if (m_body) m_body->ApplyLinearImpulseToCenter(game::ToB2(impulse), true);
}

bool Body::IsAwake() const { return m_body && m_body->IsAwake(); }

void Body::Sleep() {
    if (m_body) m_body->SetAwake(false);
}

void Body::Wake() {
    if (m_body) m_body->SetAwake(true);
}

// --- touches

bool Body::Touches(const Ref<Collider>& other) const {
    return std::any_of(m_colliders.begin(), m_colliders.end(), [&](auto* c) { return c->Touches(other); });
}

void Body::Contacts(std::vector<Contact>& contacts) const {
    contacts.clear();
    if (!m_body) return;
    for (auto* edge = m_body->GetContactList(); edge; edge = edge->next) {
        auto& contact = *edge->contact;
        // Sensor contacts touch without manifold points, so triggers are left out here.
        if (!contact.IsTouching() || contact.GetManifold()->pointCount == 0) continue;
        b2WorldManifold manifold;
        contact.GetWorldManifold(&manifold);
        bool first = contact.GetFixtureA()->GetBody() == m_body;
        auto &a = ColliderOf(contact.GetFixtureA()), &b = ColliderOf(contact.GetFixtureB());
        Vec2 point = FromB2(manifold.points[0]), normal = FromB2(manifold.normal);
        // Box2D's normal points from A to B. It is flipped when this body is A, so that it points
        // from the other collider towards this body.
        contacts.push_back({first ? &a : &b, first ? &b : &a, point, first ? -normal : normal, 0});
    }
    // This makes the result independent of the order in Box2D's contact list.
    std::stable_sort(contacts.begin(), contacts.end(),
                     [](auto& a, auto& b) { return a.other.Ptr()->m_order < b.other.Ptr()->m_order; });
}

COMPONENT(Body);

}  // namespace game
