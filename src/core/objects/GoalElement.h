// What elements have to do with the goals of a level: those that count towards one, and those that collect.
#pragma once
#include "core/level/format/ElementRecords.h"
#include "engine/scene/Entity.h"

namespace game::objects {

class LevelObject;

class ILevelGoal {
public:
    enum class OverrideCountResult { Successful, Unlimited };

    struct CountOverrideData {
        level::GoalTarget GoalTarget = level::GoalTarget::Matchable;
        Ref<Entity> Targeting;  // The template in question.
        Ref<objects::LevelObject> LevelObject;
        Ref<records::LevelGoalsData::SingleGoal> Goal;
        Ref<level::SpawnDefinitionData> LevelSpawnData;
        int SpawnHealth = 0, SpawnIndex = 0;
    };

    virtual ~ILevelGoal() = default;
    // It flies to the counter instead of the object. Null means the object.
    virtual Ref<Entity> GetOverrideCollectableTemplate() = 0;
    // Adds what it is worth to the total.
    virtual OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) = 0;
};

struct QueueItem {  // The collector was out of view, so this waits for the camera.
    float TriggerDepth = 0;
    Vec2 Position;
    int Index = -1;  // A bubble's colour.
};

class IGoalCollector {  // Dispensers and locks are such collectors.
public:
    virtual ~IGoalCollector() = default;
    virtual int InstanceId() = 0;
    virtual records::GoalType GoalType() = 0;
    virtual level::GoalTarget CollectType() = 0;
    virtual std::string CollectObjectGuid() = 0;
    virtual int CollectIndex() = 0;
    virtual int RequiredAmount() = 0;
    virtual void SetRequiredAmount(int amount) = 0;
    virtual Vec2 GetCenter() = 0;
    virtual float CollectionQueueDistanceLimit() = 0;
    virtual bool CapSpawns() = 0;
    virtual bool IncludePreplaced() = 0;
    virtual int SpawnLeeway() = 0;
    virtual bool AllowCapSpawns() = 0;
    virtual void OnGoalAmountChanged() = 0;
    virtual records::LevelGoalsData::SingleGoal GetReferenceGoal();  // Returns a goal for what it collects.
};

}  // namespace game::objects
