/*
 * Registers the obstacle under its component type and tells whether it can move.
 */
#include "core/mechanics/obstacles/Rock.h"

#include "core/objects/ComponentType.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"

namespace game::mechanics {

bool Rock::IsStatic() const {
    auto body = RigidBody2D();
    // A rock without a body counts as static.
    return !body || body->Type() == BodyType::Static;
}

void Rock::RegisterComponentTypes() {
    Destroyable::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::Rock);
}

COMPONENT(Rock);

}  // namespace game::mechanics
