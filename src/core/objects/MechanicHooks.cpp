/*
 * Builds a goal record from a collector's own answers, and averages the force fields of a level at
 * a point. ForceFields collects its fields once, when constructed, so one that joins the level
 * later is not in the list.
 */
#include "core/objects/MechanicHooks.h"

#include "core/level/root/TevikLevel.h"
#include "core/objects/GoalElement.h"
#include "core/objects/LevelObject.h"
#include "engine/core/Game.h"
#include "foundation/records/Levels.h"

namespace game::objects {

records::LevelGoalsData::SingleGoal IGoalCollector::GetReferenceGoal() {
    return {.Type = GoalType(),
            .Target = CollectType(),
            .TargetId = CollectIndex(),
            .Amount = RequiredAmount(),
            .TargetGuid = CollectObjectGuid()};
}

ForceFields::ForceFields(const Ref<level::TevikLevel>& level) {
    for (auto& [id, object] : level->LevelObjectInstances())
        if (auto field = object ? object->Find<IForceField>() : nullptr) m_fields.push_back(field);
}

std::optional<Vec2> ForceFields::DirectionAt(Vec2 point) const {
    Vec2 sum;
    float count = 0;
    for (auto& field : m_fields) {
        Vec2 direction = field ? field->GetForceDirectionAtPoint(point) : Vec2();
        sum += direction;
        // Only fields that act are counted: (2, 0) and (0, 0) average to (2, 0), not (1, 0).
        if (direction != Vec2()) ++count;
    }
    // Opposite forces give a zero vector here, not nothing, because the count is 2.
    return count > 0 ? std::optional(sum / count) : std::nullopt;
}

}  // namespace game::objects
