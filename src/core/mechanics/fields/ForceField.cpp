/*
 * Pushes the bodies inside a trigger shape on every update while there are any. Apply and OnAwake
 * both end in UpdateColliders, which turns the settings into one enabled box or circle, or none. A
 * trigger entry puts the body into m_rigidObjects and registers for updates, and an update that
 * finds the list empty unregisters again. Subclasses change the effect on a body through Admit,
 * Affect and Release.
 */
#include "core/mechanics/fields/ForceField.h"

#include "core/level/root/LevelDataKinds.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"

namespace game::mechanics {

using level::ForceFieldData;

void ForceField::Describe(Fields& f) {
    f("scaleToMass", ScaleToMass)("useCircleCollider", UseCircleCollider)("useRadialForce", UseRadialForce);
    f("radialForce", RadialForce)("force", Force)("size", Size);
}

void ForceField::Apply(const ForceFieldData& data) {
    ScaleToMass = data.ScaleToMass;
    UseCircleCollider = data.UseCircleCollider;
    UseRadialForce = data.UseRadialForce;
    RadialForce = data.RadialForce;
    Force = {data.ForceX, data.ForceY};
    Size = {data.SizeX, data.SizeY};
    UpdateColliders();
}

void ForceField::SaveTo(ForceFieldData& data) const {
    // The values go in by position, so their order must match the fields of the record. InstanceId
    // is read back from the record itself and so survives the save.
    data = {data.InstanceId, ScaleToMass, UseCircleCollider, UseRadialForce, RadialForce, Force.x, Force.y,
            Size.x,          Size.y};
}

// --- The shape

void ForceField::OnAwake() {
    m_boxCollider = Find<BoxCollider>();
    m_circleCollider = Find<CircleCollider>();
    UpdateColliders();
}

// A field without an area has no collider, because physics refuses empty shapes.
void ForceField::UpdateColliders() {
    // A Size of (3, 4) gives a circle of radius 5. A Size of (3, 0) still makes a circle of radius
    // 3, but no box.
    bool isCircle = UseCircleCollider && Size.Length() > 0, isBox = !UseCircleCollider && Size.x > 0 && Size.y > 0;
    if (isCircle) m_circleCollider->SetRadius(Size.Length());
    if (isBox) m_boxCollider->SetSize(Size);
    m_circleCollider->SetEnabled(isCircle);
    m_boxCollider->SetEnabled(isBox);
    m_activeCollider = UseCircleCollider ? Ref<Collider>(m_circleCollider) : Ref<Collider>(m_boxCollider);
}

Vec2 ForceField::GetForceDirectionAtPoint(Vec2 point) {
    // The zero vector means that the field has no direction to offer at this point.
    if (!m_activeCollider->IsEnabled() || !m_activeCollider->Bounds().Contains(point)) return {};
    return (UseCircleCollider ? point - Owner()->Position() : Force).Normalized();
}

// --- The bodies inside

void ForceField::OnTriggerEnter(const Ref<Collider>& other) {
    auto body = other->IsActiveAndEnabled() ? other->GetBody() : nullptr;
    // A body is listed once, however many of its colliders enter, so Admit cannot change it twice.
    if (!body || std::ranges::any_of(m_rigidObjects, [&](auto& inside) { return inside.body == body; })) return;
    // Admit gets the stored entry, so what it writes there is still known when Release runs.
    Admit(m_rigidObjects.emplace_back(body));
    RegisterUpdate();
}

// A body with several colliders stays inside until the last of them has left.
void ForceField::OnTriggerExit(const Ref<Collider>&) { ReleaseBodiesThatLeft(); }

void ForceField::ReleaseBodiesThatLeft() {
    std::erase_if(m_rigidObjects, [this](const Inside& inside) {
        // A body that no longer exists is dropped without Release, which would need it.
        if (!inside.body) return true;
        bool hasLeft = !inside.body->Touches(m_activeCollider);
        if (hasLeft) Release(inside);
        return hasLeft;
    });
}

void ForceField::OnDisabled() {
    // The list is already empty while Release runs, so no entry can be released twice.
    for (auto& inside : std::exchange(m_rigidObjects, {}))
        if (inside.body) Release(inside);
}

void ForceField::OnUpdate() {
    if (m_rigidObjects.empty()) return UnregisterUpdate();
    // This also drops entries without a body, so Affect can use the rest unchecked.
    ReleaseBodiesThatLeft();
    for (auto& inside : m_rigidObjects) Affect(*inside.body);
}

void ForceField::Affect(Body& body) {
    Vec2 push = Force;
    if (UseRadialForce) {
        Vec2 outwards = body.Owner()->Position() - Owner()->Position();
        // The push fades in a straight line with distance. With a Size of (3, 4) and a RadialForce
        // of 10, a body 2 units away gets 10 * (1 - 2 / 5) = 6, and one 5 or more away gets
        // nothing.
        push = outwards.Normalized() * (RadialForce * Clamp01(1 - outwards.Length() / Size.Length()));
    }
    // Scaling by mass makes light and heavy bodies accelerate alike.
    body.AddForce(push * ((ScaleToMass ? body.Mass() : 1) * FORCE_MULTIPLIER * Time::Delta()));
}

COMPONENT(ForceField);
LEVEL_DATA_KIND(ForceField, ForceFieldData, ForceFieldDatas, 19, 20, 21);

}  // namespace game::mechanics
