// Body: lets the physics move an object.
// The colliders on the object and below it, down to the next Body, are its shape.
//   "Body": { "mass": 2, "material": "physics/Rubber" }, "CircleCollider": { "radius": 0.2 }
//   body->AddImpulse({0, 3});       body->SetType(BodyType::Kinematic);  body->MoveTo(next);
// The object's place and the body's are the same: whoever sets one moves the other. Angles are in degrees.
#pragma once
#include "engine/core/Enum.h"
#include "engine/physics/Contact.h"
#include "engine/physics/PhysicsMaterial.h"

class b2Body;

namespace game {

// Dynamic: falls and is pushed. Kinematic: moves only as it is told and pushes the others. Static: stands.
ENUM(BodyType, Dynamic, Kinematic, Static)

class Body : public Component {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    BodyType Type() const { return m_type; }

    void SetType(BodyType type);

    bool IsSimulated() const { return m_simulated; }

    void SetSimulated(bool simulated);  // off: stays where it is, touches nothing and is not found

    float Mass() const { return m_mass; }

    void SetMass(float mass);

    float GravityScale() const { return m_gravityScale; }

    void SetGravityScale(float scale);

    float Damping() const { return m_damping; }  // the share of its speed that it loses in a second, roughly

    void SetDamping(float damping);

    const Ref<PhysicsMaterial>& Material() const { return m_material; }  // of its colliders that have none of their own

    void SetMaterial(const Ref<PhysicsMaterial>& material);

    // Motion begins anew whenever the body becomes active; what was set before counts then.
    Vec2 Velocity() const;
    void SetVelocity(Vec2 velocity);
    float AngularVelocity() const;  // degrees a second
    void SetAngularVelocity(float velocity);
    void AddForce(Vec2 force);  // forces add up until the next step
    void AddImpulse(Vec2 impulse);
    bool IsAwake() const;
    void Sleep();
    void Wake();

    // For the next step: pushes what is in the way, unlike a change of the object's place.
    void MoveTo(Vec2 position);
    void TurnTo(float angle);  // the short way round

    bool Touches(const Ref<Collider>& other) const;
    void Contacts(std::vector<Contact>& contacts) const;  // with solid colliders, as of the last step

private:
    friend class Collider;
    friend class HingeJoint;
    friend class World;
    void Follow();                   // the simulation goes where the object was put
    void Show(bool always = false);  // the object goes where the simulation is
    void WeighAnew();
    void BeginMove(float seconds);
    void EndMove();

    BodyType m_type = BodyType::Dynamic;
    bool m_simulated = true, m_fixedAngle = false;
    float m_mass = 1, m_gravityScale = 1, m_damping = 0, m_angularDamping = 0.05f;
    Ref<PhysicsMaterial> m_material;

    b2Body* m_body = nullptr;  // while active
    Body* m_outer = nullptr;   // the next one among its parents
    std::vector<Collider*> m_colliders;
    Vec2 m_velocity, m_shownAt;
    float m_angularVelocity = 0, m_shownAngle = 0;
    std::optional<Vec2> m_moveTo;
    std::optional<float> m_turnTo;
};

}  // namespace game
