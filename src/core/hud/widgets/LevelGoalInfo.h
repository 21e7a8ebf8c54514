// LevelGoalInfo: the goals on the screen, a counter for each. What was collected flies to them.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Entity.h"
#include "framework/runtime/Config.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::level {
struct SingleGoalRuntime;
}

namespace game::rules {
class FlyingGoalObjectManager;
class LevelGoals;
}  // namespace game::rules

namespace game::hud {

class LevelGoalItem;

class LevelGoalInfo : public runtime::SceneBehaviour {
public:
    using Goal = Ref<level::SingleGoalRuntime>;

    void Describe(Fields& f) override;
    void Init(const std::vector<Goal>& goals);  // Makes the counters.
    void UpdateGoalInfos(const Ref<rules::LevelGoals>& goals);
    void UpdateGoalInfo(const Goal& goal);
    // One item flies to the counter, which shows the goal anew after the callback. When nothing can fly, the callback
    // runs at once: without it the goal would never be met.
    void UpdateGoalFromSource(const Goal& goal, int amount, const Ref<Entity>& source, Action<> callback,
                              bool isFirstOrLastEgg);
    void AddGoalItemCallback(const Goal& goal, Action<> callback);  // A tap on the goal's counter calls it.
    Ref<LevelGoalItem> GetGoalItems(const Goal& goal) const;        // Returns null if there is none.
    void ManuallySetGoalSprite(const Goal& goal, const Ref<Sprite>& sprite);

private:
    Ref<Entity> m_exampleGoal;
    float m_spaceBetweenGoals = 150;
    Ref<runtime::SceneObjectVariable> m_flyingObjectManagerVariable;
    Ref<rules::FlyingGoalObjectManager> m_flyingGoalObjectManager;
    std::vector<std::pair<Goal, Ref<LevelGoalItem>>> m_goals;
};

}  // namespace game::hud
