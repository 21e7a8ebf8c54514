// Helpers for elements that release other objects: making them and sending them on their way.
#pragma once
#include "core/objects/GoalElement.h"
#include "engine/Forward.h"
#include "engine/scene/Entity.h"

namespace game::level {
class TevikLevel;
}

namespace game::mechanics {

// A level document cannot make one element release more objects than this at once.
constexpr int MOST_RELEASED_AT_ONCE = 30;

// Spawns the template with one health and no colour. Returns null if it cannot be spawned.
Ref<Entity> SpawnReleased(const Ref<level::TevikLevel>& level, const Ref<Entity>& spawnable, Vec2 position);

// Moves an instance of the effect in a straight line, and keeps the target spot free for what appears there.
// The callback also runs when the element that sent the trail is gone by then.
void SendTrail(const Ref<level::TevikLevel>& level, const Ref<ParticleSystem>& effect, Vec2 from, Vec2 to,
               float seconds, Action<> onArrival);

// Tells whether the goal asks for the template. The level may be null when a template is counted.
bool GoalAsksFor(const objects::ILevelGoal::CountOverrideData& data, const Ref<level::TevikLevel>& level,
                 const Ref<Entity>& spawnable);

}  // namespace game::mechanics
