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

// A dynamic body falls and is pushed. A kinematic one moves only by code and pushes others. A static one never moves.
ENUM(BodyType, Dynamic, Kinematic, Static)

class Body : public Component {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    BodyType Type() const { return m_type; }

    void SetType(BodyType type);

    bool IsSimulated() const { return m_simulated; }

    void SetSimulated(bool simulated);  // When off, the body stays in place, touches nothing and is not found.

    float Mass() const { return m_mass; }

    void SetMass(float mass);

    float GravityScale() const { return m_gravityScale; }

    void SetGravityScale(float scale);

    float Damping() const { return m_damping; }  // Roughly the fraction of its speed that is lost per second.

    void SetDamping(float damping);

    // Its colliders use it unless they have their own.
    const Ref<PhysicsMaterial>& Material() const { return m_material; }

    void SetMaterial(const Ref<PhysicsMaterial>& material);

    // Motion is reset whenever the body becomes active. Values set while it was inactive apply then.
    Vec2 Velocity() const;
    void SetVelocity(Vec2 velocity);
    float AngularVelocity() const;  // In degrees per second.
    void SetAngularVelocity(float velocity);
    void AddForce(Vec2 force);  // Forces add up until the next step.
    void AddImpulse(Vec2 impulse);
    bool IsAwake() const;
    void Sleep();
    void Wake();

    // Moves during the next step and pushes what is in the way, unlike setting the object's position.
    void MoveTo(Vec2 position);
    void TurnTo(float angle);  // Turns the shorter way.

    bool Touches(const Ref<Collider>& other) const;
    void Contacts(std::vector<Contact>& contacts) const;  // Lists contacts with solid colliders, as of the last step.

private:
    friend class Collider;
    friend class HingeJoint;
    friend class World;
    void Follow();                   // Copies the object's transform to the simulation.
    void Show(bool always = false);  // Copies the simulation's transform to the object.
    void WeighAnew();
    void BeginMove(float seconds);
    void EndMove();

    BodyType m_type = BodyType::Dynamic;
    bool m_simulated = true, m_fixedAngle = false;
    float m_mass = 1, m_gravityScale = 1, m_damping = 0, m_angularDamping = 0.05f;
    Ref<PhysicsMaterial> m_material;

    b2Body* m_body = nullptr;  // It exists only while the body is active.
    Body* m_outer = nullptr;   // The nearest Body among its parents.
    std::vector<Collider*> m_colliders;
    Vec2 m_velocity, m_shownAt;
    float m_angularVelocity = 0, m_shownAngle = 0;
    std::optional<Vec2> m_moveTo;
    std::optional<float> m_turnTo;
};

}  // namespace game
