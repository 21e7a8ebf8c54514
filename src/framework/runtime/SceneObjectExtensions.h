// Small things that components do with themselves, their objects and their callbacks.
#pragma once
#include "engine/scene/Entity.h"

namespace game::runtime {

// Both end without the action when the component's object is deactivated or destroyed first. What must happen anyway
// runs on RoutineRunner::Instance().
class SceneBehaviourExt {
public:
    // In scaled seconds.
    static RoutineHandle DoAfterDelay(const Ref<Component>& component, float delay, Action<> action);
    static RoutineHandle DoNextFrame(const Ref<Component>& component, Action<> action);
};

class SceneObjectExtensions {
public:
    // Nothing for a component that is missing or destroyed.
    static void SceneObjectSetActive(const Ref<Component>& component, bool active) {
        if (component) component->Owner()->SetActive(active);
    }
};

// A callback for an answer that may come after its screen has gone:
//   teams->Recommend(NullCheckedSceneObjectCallbackExtension::Callback(Owner(), [this](Team team) { Show(team); }));
class NullCheckedSceneObjectCallbackExtension {
public:
    template <class F> static auto Callback(const Ref<Entity>& sceneObject, F action) {
        return [sceneObject, action]<class... A>(A&&... a) mutable -> void {
            if (sceneObject) action(std::forward<A>(a)...);
        };
    }
};

}  // namespace game::runtime
