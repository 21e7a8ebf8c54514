// Places tooltips and small effects at the touch.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Math.h"

namespace game::ui {

// Places a rectangle at the last touch within its parent, but not nearer to the right and upper edge than the margin.
// Returns the touch in units of the parent, measured from its lower left corner.
Vec2 PlaceAtPointer(const Ref<Entity>& object, Vec2 margin);

}  // namespace game::ui
