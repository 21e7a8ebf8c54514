// Counts a spawnable template that an element holds and will release.
#pragma once
#include "core/rules/safeguard/Counting.h"
#include "engine/scene/Entity.h"

namespace game::rules {

// Asks the template as if one piece of the given colour, with one life, were about to be spawned.
CountResult CountHeldTemplate(const Ref<Entity>& held, int matchIndex, const ObjectScope& scope);

}  // namespace game::rules
