/*
 * Counts the block as standing still when it has no body or a static one.
 */
#include "core/objects/elements/FragileBlock.h"

#include "engine/core/Game.h"
#include "engine/physics/Body.h"

namespace game::objects {

bool FragileBlock::IsStatic() const {
    auto body = RigidBody2D();
    return !body || body->Type() == BodyType::Static;
}

COMPONENT(FragileBlock);

}  // namespace game::objects
