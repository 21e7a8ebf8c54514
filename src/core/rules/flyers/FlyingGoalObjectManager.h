// FlyingGoalObjectManager: what was collected flies from the level to the counter that counts it.
#pragma once
#include "engine/scene/Entity.h"
#include "foundation/records/Levels.h"
#include "framework/runtime/Config.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::objects {
class Matchable;
}

namespace game::rules {

struct FlyingGoalTargetInfo {  // It serves one kind of goal.
    Ref<Entity> Target;        // Its counter.
    records::LevelGoalsData::SingleGoal Goal;
    Ref<Entity> Template;  // The icon that flies. It has a RewardObjectFloater.

    void Describe(Fields& f) { f("Target", Target)("Goal", Goal)("Template", Template); }
};

class FlyingGoalObjectManager : public runtime::SceneBehaviour {
public:
    using SingleGoal = records::LevelGoalsData::SingleGoal;
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;

    int CurrentFloaterCount() const { return static_cast<int>(m_currentFloaters.size()); }

    FlyingGoalTargetInfo* FindTargetInfo(const SingleGoal& goal);  // Returns null if nothing flies for it.
    FlyingGoalTargetInfo* FindTargetInfo(const Ref<objects::Matchable>& matchable);
    void SetTarget(const SingleGoal& goal, const Ref<Entity>& target);

    // To a collector in the level. False: nothing flies, and onDone has been called.
    bool SpawnFlyingObject(const SingleGoal& goal, const Ref<Entity>& source, const Ref<Entity>& target,
                           Action<> onDone);
    bool SpawnFlyingObject(const SingleGoal& goal, Vec2 startPosition, const Ref<Entity>& target, Action<> onDone);
    // To the goal's counter on the screen.
    bool SpawnFlyingObject(const SingleGoal& goal, const Ref<Entity>& source, Action<> onDone, bool isFirstOrLastEgg);
    bool SpawnFlyingObject(const SingleGoal& goal, Vec2 startPosition, Action<> onDone, bool isFirstOrLastEgg);
    Ref<ui::RewardObjectFloater> SpawnFlyingObject(const Ref<Entity>& floaterTemplate, Vec2 position,
                                                   Vec2 targetPosition, bool isWorldPosition, Action<> callback,
                                                   bool isFirstOrLastEgg);
    static Vec2 TransformPoint(const Ref<Camera>& from, const Ref<Camera>& to, Vec2 position);

private:
    void FindCameras();
    bool Fly(const FlyingGoalTargetInfo* info, Vec2 from, const Ref<Entity>& target, bool isWorldPosition,
             Action<> onDone, bool isFirstOrLastEgg);
    std::vector<FlyingGoalTargetInfo> m_targets;
    Ref<runtime::SceneObjectVariable> m_managerVariable;  // Others find this object there.
    Ref<Camera> m_hudCamera, m_levelCamera;
    std::vector<Ref<ui::RewardObjectFloater>> m_currentFloaters;
};

}  // namespace game::rules
