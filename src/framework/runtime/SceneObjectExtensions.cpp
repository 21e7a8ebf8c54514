#include "framework/runtime/SceneObjectExtensions.h"

#include "engine/core/Game.h"

namespace game::runtime {

static Routine After(float delay, Action<> action) {
    co_await Seconds(delay);
    action();
}

static Routine NextFrame(Action<> action) {
    co_await Frames(1);
    action();
}

RoutineHandle SceneBehaviourExt::DoAfterDelay(const Ref<Component>& component, float delay, Action<> action) {
    return component->StartRoutine(After(delay, std::move(action)));
}

RoutineHandle SceneBehaviourExt::DoNextFrame(const Ref<Component>& component, Action<> action) {
    return component->StartRoutine(NextFrame(std::move(action)));
}

}  // namespace game::runtime
