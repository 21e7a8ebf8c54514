/*
 * Sends an icon from the place where something was collected to its counter on the HUD, or to a
 * collector in the level. The overloads narrow down step by step: a source becomes a start
 * position, a goal becomes its entry in m_targets, and Fly then either starts a floater or calls
 * onDone at once. The icon flies in HUD space, so level positions are converted through the two
 * cameras first. Floaters stay in m_currentFloaters until they arrive.
 */
#include "core/rules/flyers/FlyingGoalObjectManager.h"

#include "core/objects/Matchable.h"
#include "engine/core/Game.h"
#include "engine/render/Camera.h"
#include "engine/scene/Pool.h"
#include "shared/ui/floaters/EggRescueFloater.h"

namespace game::rules {

using SingleGoal = FlyingGoalObjectManager::SingleGoal;

void FlyingGoalObjectManager::Describe(Fields& f) { f("Targets", m_targets)("ManagerVariable", m_managerVariable); }

void FlyingGoalObjectManager::OnAwake() {
    SceneBehaviour::OnAwake();
    if (!m_managerVariable) return;
    m_managerVariable->DefaultValue = Owner();
    m_managerVariable->SetCurrentValue(Owner());
}

void FlyingGoalObjectManager::OnEnabled() {
    SceneBehaviour::OnEnabled();
    FindCameras();
    ui::RewardObjectFloater::RepeatFlights();
}

void FlyingGoalObjectManager::FindCameras() {  // The level may come later than its HUD.
    // Only a missing camera is searched for, so this can be called again before each spawn.
    if (!m_hudCamera) m_hudCamera = Camera::WithTag("UICamera");
    if (!m_levelCamera) m_levelCamera = Camera::WithTag("MainCamera");
}

// --- who counts what

FlyingGoalTargetInfo* FlyingGoalObjectManager::FindTargetInfo(const SingleGoal& goal) {
    for (auto& info : m_targets)
        if (info.Goal.Equals(goal)) return &info;
    return nullptr;
}

// Gives the first entry that collects this matchable's index; the matchable must not be null. The
// pointer leads into m_targets and holds only as long as that vector is not resized.
FlyingGoalTargetInfo* FlyingGoalObjectManager::FindTargetInfo(const Ref<objects::Matchable>& matchable) {
    for (auto& info : m_targets)
        if (info.Goal.Type == records::GoalType::Collect &&
            info.Goal.Target == records::LevelGoalsData::GoalTarget::Matchable &&
            info.Goal.TargetId == matchable->Index())
            return &info;
    return nullptr;
}

void FlyingGoalObjectManager::SetTarget(const SingleGoal& goal, const Ref<Entity>& target) {
    // Each equal entry gets the counter, while FindTargetInfo stops at the first. With a null
    // counter, Fly calls onDone at once.
    for (auto& info : m_targets)
        if (info.Goal.Equals(goal)) info.Target = target;
}

// --- flights

static Vec2 StartOf(const Ref<Entity>& source) {
    // What was collected away from its own position tells so through ICollectedElsewhere, and the
    // flight starts there.
    auto collected = source->Find<objects::ICollectedElsewhere>();
    return collected ? collected->CollectedAt() : source->Position();
}

bool FlyingGoalObjectManager::SpawnFlyingObject(const SingleGoal& goal, const Ref<Entity>& source,
                                                const Ref<Entity>& target, Action<> onDone) {
    return SpawnFlyingObject(goal, StartOf(source), target, std::move(onDone));
}

bool FlyingGoalObjectManager::SpawnFlyingObject(const SingleGoal& goal, Vec2 startPosition, const Ref<Entity>& target,
                                                Action<> onDone) {
    // The collector stands in the level, so its position must still be converted; the goal's own
    // counter is taken to be in HUD space already.
    return Fly(FindTargetInfo(goal), startPosition, target, /*isWorldPosition=*/true, std::move(onDone),
               /*isFirstOrLastEgg=*/false);
}

bool FlyingGoalObjectManager::SpawnFlyingObject(const SingleGoal& goal, const Ref<Entity>& source, Action<> onDone,
                                                bool isFirstOrLastEgg) {
    return SpawnFlyingObject(goal, StartOf(source), std::move(onDone), isFirstOrLastEgg);
}

bool FlyingGoalObjectManager::SpawnFlyingObject(const SingleGoal& goal, Vec2 startPosition, Action<> onDone,
                                                bool isFirstOrLastEgg) {
    auto* info = FindTargetInfo(goal);
    return Fly(info, startPosition, info ? info->Target : nullptr, /*isWorldPosition=*/false, std::move(onDone),
               isFirstOrLastEgg);
}

// The goal counts when this calls back, so what cannot fly has arrived.
bool FlyingGoalObjectManager::Fly(const FlyingGoalTargetInfo* info, Vec2 from, const Ref<Entity>& target,
                                  bool isWorldPosition, Action<> onDone, bool isFirstOrLastEgg) {
    // onDone is passed on as a copy, so it can still be called below when no floater was made.
    if (info && target &&
        SpawnFlyingObject(info->Template, from, target->Position(), isWorldPosition, onDone, isFirstOrLastEgg))
        return true;
    if (onDone) onDone();
    return false;
}

Ref<ui::RewardObjectFloater> FlyingGoalObjectManager::SpawnFlyingObject(const Ref<Entity>& floaterTemplate,
                                                                        Vec2 position, Vec2 targetPosition,
                                                                        bool isWorldPosition, Action<> callback,
                                                                        bool isFirstOrLastEgg) {
    FindCameras();
    // This is checked before the pool is touched, so a refusal leaves nothing to give back.
    if (!floaterTemplate || !floaterTemplate->Find<ui::RewardObjectFloater>() || !m_hudCamera || !m_levelCamera)
        return nullptr;
    auto icon = Pool::Take(floaterTemplate);
    auto floater = icon->Find<ui::RewardObjectFloater>();
    // A pooled icon may still carry the state of its last flight.
    floater->ResetState();
    icon->SetParent(Owner(), Keep::Local);
    icon->SetFirstSibling();
    floater->SetHapticFeedbackEnabled(false);
    // It is listed before Init receives the arrival callback, so that even an immediate arrival
    // finds its entry to erase.
    m_currentFloaters.push_back(floater);

    if (isWorldPosition) targetPosition = TransformPoint(m_levelCamera, m_hudCamera, targetPosition);
    icon->SetPosition(TransformPoint(m_levelCamera, m_hudCamera, position));
    if (auto egg = icon->Find<ui::EggRescueFloater>())
        egg->Setup(isFirstOrLastEgg, TransformPoint(m_levelCamera, m_hudCamera, m_levelCamera->Owner()->Position()));
    // The viewport point comes from the unconverted level position, because it is the level camera
    // that reads it.
    floater->SetViewPortPoint(m_levelCamera->ToViewport(position));
    auto arrive = [this, floater, callback = std::move(callback)] {
        struct Landed {  // It runs after the callback, which still counts this one, and after a failure.
            std::vector<Ref<ui::RewardObjectFloater>>& all;
            const Ref<ui::RewardObjectFloater>& one;
            ~Landed() { std::erase(all, one); }
        } landed{m_currentFloaters, floater};
        if (callback) callback();
    };
    floater->Init(targetPosition, arrive, /*useRealtime=*/true, /*destroyOnTarget=*/true, /*inLevelFlyer=*/true);
    return floater;
}

Vec2 FlyingGoalObjectManager::TransformPoint(const Ref<Camera>& from, const Ref<Camera>& to, Vec2 position) {
    // The screen is what both cameras share: the result is the point that the second camera shows
    // at the same place on it.
    return to->ToWorld(from->ToScreen(position));
}

COMPONENT(FlyingGoalObjectManager);

}  // namespace game::rules
