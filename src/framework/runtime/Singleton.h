// A component that exists once, for the whole run or for its scene; found or made when it is first asked for.
//   class PopupHost : public SingletonSceneBehaviour<PopupHost, SingletonScopeGame> { ... }; PopupHost::Instance()->...
// It may be placed in a scene, or described by content/resources/PopupHost.json; else a bare object carries it.
#pragma once
#include "engine/scene/Entity.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::runtime {

class SingletonScope {
public:
    virtual ~SingletonScope() = default;
    virtual void OnAwake(const Ref<Component>& target) = 0;
    virtual bool IsGameScope() const = 0;
};

class SingletonScopeGame : public SingletonScope {
public:
    void OnAwake(const Ref<Component>& target) override;  // It survives scene loads.

    bool IsGameScope() const override { return true; }
};

class SingletonScopeScene : public SingletonScope {
public:
    void OnAwake(const Ref<Component>&) override {}

    bool IsGameScope() const override { return false; }
};

namespace detail {
// What is the same for all of them. One record a class, forgotten at each start of the game.
struct SingletonState {
    Ref<Component> instance;
    bool applicationIsQuitting = false;
    bool isBeingManuallyDestroyed = false;
};

SingletonState& StateOf(const ComponentClass& type);
// The one of that class in the loaded scenes, or a new one; null while the application quits.
Ref<Component> FindOrMake(const ComponentClass& type, bool (*is)(Component&), SingletonScope& scope);
}  // namespace detail

template <class T, class Scope> class SingletonSceneBehaviour : public SceneBehaviour {
public:
    static Ref<T> Instance() {
        auto& state = State();
        if (!state.instance) {
            Scope scope;
            state.instance = detail::FindOrMake(
                ComponentClass::Of<T>(), [](Component& c) { return dynamic_cast<T*>(&c) != nullptr; }, scope);
        }
        return Ref<T>(static_cast<T*>(state.instance.Ptr()), state.instance.GetCell());
    }

    static bool HasInstance() { return static_cast<bool>(State().instance); }

    static void PreWarm() {
        if (!Instance()) LogError("PreWarm failed: " + TypeName<T>());
    }

    static void DestroySingleton() {
        auto& state = State();
        if (!state.instance) return;
        state.isBeingManuallyDestroyed = true;
        Destroy(state.instance->Owner());
        state.instance = nullptr;
    }

    static void ResetStatics() { State() = {}; }

    template <class U> static Ref<Entity> GetSingletonContainerObject() {
        return Entity::Make(ComponentClass::Of<U>().Name());
    }

    void OnApplicationQuit() override {
        if (Scope().IsGameScope()) State().applicationIsQuitting = true;
    }

    void OnDestroyed() override {
        auto& state = State();
        if (!std::exchange(state.isBeingManuallyDestroyed, false) && state.applicationIsQuitting) OnShutdown();
        SceneBehaviour::OnDestroyed();
    }

    virtual void OnShutdown() {}  // The application ends.

private:
    static detail::SingletonState& State() { return detail::StateOf(ComponentClass::Of<T>()); }
};

}  // namespace game::runtime
