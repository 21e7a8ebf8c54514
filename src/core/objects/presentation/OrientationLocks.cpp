/*
 * Both components write an angle of 0; the level one decides on loading whether to repeat that on
 * updates or do it once.
 */
#include "core/objects/presentation/OrientationLocks.h"

#include "core/level/root/TevikLevel.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"

namespace game::objects {

void InLevelRotationLock::OnLevelLoaded(const Ref<level::TevikLevel>&) {
    if (Owner()->FindInParents<Body>())
        RegisterUpdate();
    else
        Owner()->SetAngle(0);
}

COMPONENT(InLevelRotationLock);
COMPONENT(OrientationMaintainer);

}  // namespace game::objects
