/*
 * Keeps a row of counters in step with the level's goals. Init builds the row and tells the flight
 * manager where each goal's items must land; the other methods find a counter through GetGoalItems
 * and pass the work on to it. Until Init has run there are no counters, and UpdateGoalInfos calls
 * it when none of the goals is known.
 */
#include "core/hud/widgets/LevelGoalInfo.h"

#include "core/hud/widgets/LevelGoalItem.h"
#include "core/rules/flyers/FlyingGoalObjectManager.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"

namespace game::hud {

void LevelGoalInfo::Describe(Fields& f) {
    f("exampleGoal", m_exampleGoal)("spaceBetweenGoals", m_spaceBetweenGoals);
    f("m_flyingObjectManagerVariable", m_flyingObjectManagerVariable);
}

void LevelGoalInfo::Init(const std::vector<Goal>& goals) {
    // The list is emptied before the counters are destroyed, so that no lookup can return one of
    // them.
    for (auto& [goal, item] : std::exchange(m_goals, {})) Destroy(item->Owner());
    if (m_flyingObjectManagerVariable) {
        auto flights = m_flyingObjectManagerVariable->CurrentValue();
        m_flyingGoalObjectManager = flights ? flights->Find<rules::FlyingGoalObjectManager>() : nullptr;
    }
    // Centres the row on 0. With a space of 150, three goals stand at -150, 0 and 150, and two at
    // -75 and 75.
    float x = -m_spaceBetweenGoals * (static_cast<float>(goals.size()) - 1) / 2;
    for (auto& goal : goals) {
        auto counter = Instantiate(m_exampleGoal, Owner());
        auto item = counter->Find<LevelGoalItem>();
        item->Init(goal, x);
        m_goals.emplace_back(goal, item);
        if (m_flyingGoalObjectManager) m_flyingGoalObjectManager->SetTarget(*goal, counter);
        x += m_spaceBetweenGoals;
    }
}

void LevelGoalInfo::UpdateGoalInfos(const Ref<rules::LevelGoals>& goals) {
    // An empty list matches nothing either, so it also leads to Init, which then just removes the
    // old counters.
    auto& current = goals->Progress()->Goals();
    // Another level in the same scene has goals of its own.
    if (std::none_of(current.begin(), current.end(), [&](auto& goal) { return GetGoalItems(goal); }))
        return Init(current);
    for (auto& goal : current) UpdateGoalInfo(goal);
}

void LevelGoalInfo::UpdateGoalInfo(const Goal& goal) {
    if (auto item = GetGoalItems(goal))
        item->UpdateGoalInfo(goal);
    else
        LogError("goalObj is missing!");
}

void LevelGoalInfo::UpdateGoalFromSource(const Goal& goal, int /*amount*/, const Ref<Entity>& source, Action<> callback,
                                         bool isFirstOrLastEgg) {
    auto item = GetGoalItems(goal);
    // Holds its own copies, since it may run long after this call has returned. The callback runs
    // even if the goal has no counter.
    auto arrive = [item, goal, callback] {
        if (callback) callback();
        if (item) item->UpdateGoalInfo(goal);
    };
    if (item && source && m_flyingGoalObjectManager)
        m_flyingGoalObjectManager->SpawnFlyingObject(*goal, source, arrive, isFirstOrLastEgg);
    else
        arrive();
}

Ref<LevelGoalItem> LevelGoalInfo::GetGoalItems(const Goal& goal) const {
    // SameAs decides, and the first match wins.
    for (auto& [counted, item] : m_goals)
        if (counted.SameAs(goal)) return item;
    return nullptr;
}

void LevelGoalInfo::AddGoalItemCallback(const Goal& goal, Action<> callback) {
    if (auto item = GetGoalItems(goal)) item->AddTouchCallback(std::move(callback));
}

void LevelGoalInfo::ManuallySetGoalSprite(const Goal& goal, const Ref<Sprite>& sprite) {
    if (auto item = GetGoalItems(goal)) item->ManuallySetSprite(sprite);
}

COMPONENT(LevelGoalInfo);

}  // namespace game::hud
