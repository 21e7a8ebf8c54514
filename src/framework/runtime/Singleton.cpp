#include "framework/runtime/Singleton.h"

#include "engine/core/Game.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Scene.h"

namespace game::runtime {

void SingletonScopeGame::OnAwake(const Ref<Component>& target) { Scenes::Keep(target->Owner()); }

namespace detail {

static std::map<const ComponentClass*, SingletonState>& States() {
    static std::map<const ComponentClass*, SingletonState> all;
    return all;
}

SingletonState& StateOf(const ComponentClass& type) { return States()[&type]; }

STATIC_RESET(ForgetSingletons) { States().clear(); }

static Ref<Component> Make(const ComponentClass& type, bool (*is)(Component&)) {
    auto& name = type.Name();
    auto original = Assets::TryGet<Entity>("resources/" + name);
    if (!original) return Entity::Make(name)->Add(type);
    auto object = Instantiate(original);
    object->SetName(name);
    for (auto& c : object->Components())
        if (is(*c)) return c;
    throw Error("There doesn't seem to be a " + name + " component on the " + name + " template.");
}

Ref<Component> FindOrMake(const ComponentClass& type, bool (*is)(Component&), SingletonScope& scope) {
    if (StateOf(type).applicationIsQuitting) return nullptr;
    Ref<Component> found;
    for (auto& c : Scenes::FindAll<Component>()) {
        if (!is(*c)) continue;
        if (found) throw Error("Detected multiple instances of singleton type " + type.Name());
        found = c;
    }
    if (found) return found;  // One that is part of a scene ends with it.
    auto made = Make(type, is);
    scope.OnAwake(made);
    return made;
}

}  // namespace detail
}  // namespace game::runtime
