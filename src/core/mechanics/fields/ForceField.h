// A ForceField pushes every body inside it, either in one direction or along the line from its centre.
#pragma once
#include <vector>

#include "core/level/format/ElementRecords.h"
#include "core/objects/LevelElement.h"
#include "core/objects/MechanicHooks.h"
#include "engine/Forward.h"
#include "engine/physics/Contact.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game {
class BoxCollider;
}  // namespace game

namespace game::mechanics {

class ForceField : public runtime::SceneBehaviour,
                   public objects::IData<level::ForceFieldData>,
                   public objects::IForceField,
                   public ITriggerListener {
public:
    static constexpr float FORCE_MULTIPLIER = 100;

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnUpdate() override;
    void OnDisabled() override;
    void OnTriggerEnter(const Ref<Collider>& other) override;
    void OnTriggerExit(const Ref<Collider>& other) override;
    void SaveTo(level::ForceFieldData& data) const override;

    // A circular field answers with the direction away from its centre, even when it pulls.
    Vec2 GetForceDirectionAtPoint(Vec2 point) override;

    float ForceMagnitude() const { return Force.Length(); }

    bool ScaleToMass = false, UseCircleCollider = false, UseRadialForce = false;
    float RadialForce = 0;  // A positive force pushes outwards.
    Vec2 Force;
    Vec2 Size;  // The radius of a circle is the length of this vector.

protected:
    struct Inside {
        Ref<Body> body;
        float gravityFactor = 1;  // The field has multiplied the body's gravity by this.
    };

    void Apply(const level::ForceFieldData& data) override;

    virtual void Admit(Inside&) {}

    virtual void Affect(Body& body);

    virtual void Release(const Inside&) {}

private:
    void UpdateColliders();
    void ReleaseBodiesThatLeft();

    Ref<BoxCollider> m_boxCollider;
    Ref<CircleCollider> m_circleCollider;
    Ref<Collider> m_activeCollider;
    std::vector<Inside> m_rigidObjects;
};

}  // namespace game::mechanics
