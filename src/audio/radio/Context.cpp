/*
 * Hosts modules and passes the frame callbacks on to them. Initialize disposes of the configured
 * modules and loads them again; Load connects a module and sorts it into the tick lists by the
 * interfaces it has, and Unload takes it out of them.
 */
#include "audio/radio/Context.h"

#include "audio/radio/TickBackwards.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"

namespace game::audio {

void Context::Describe(Fields& f) {
    f("_modules", m_modules)("_autoInitialize", m_autoInitialize)("_autoPersist", m_autoPersist);
}

void Context::OnAwake() {
    if (m_autoInitialize) Initialize();
}

void Context::OnFrame() { TickBackwards(m_tickables, &ITickable::Tick); }

void Context::OnLateFrame() { TickBackwards(m_lateTickables, &ILateTickable::LateTick); }

// Only this context's own handlers are released. The radio sessions keep listening.
void Context::OnDestroyed() {
    Dispose();
    // Dispose has already removed the configured modules, so these were loaded by code. The list
    // is emptied first, so a module that calls Unload while it is disposed does not disturb the
    // loop.
    for (auto& module : std::exchange(m_loaded, {}))
        if (module) module->RadioDispose();
}

void Context::Initialize() {
    // Keeps a repeated Initialize from connecting the same modules twice.
    Dispose();
    if (m_autoPersist) Scenes::Keep(Owner());
    for (auto& module : m_modules) {
        if (!module) LogWarning("[Context] Null module — remove null entries to suppress this warning");
        Load(module);
    }
}

void Context::Dispose() {
    for (auto& module : m_modules) {
        if (!module) continue;
        module->RadioDispose();
        std::erase(m_loaded, Ref<IRadioable>(module));
    }
    m_tickables.clear();
    m_lateTickables.clear();
}

void Context::Load(const Ref<IRadioable>& module) {
    if (!module) return;
    // The reset must come before the ports connect, or it could wipe what a first signal has
    // stored.
    module->RadioResetRuntime();
    module->RadioInitialize();
    m_loaded.push_back(module);
    if (auto loadable = module.As<ILoadable>()) loadable->Load();
    if (auto tickable = module.As<ITickable>()) m_tickables.push_back(tickable);
    if (auto tickable = module.As<ILateTickable>()) m_lateTickables.push_back(tickable);
}

void Context::Unload(const Ref<IRadioable>& module) {
    if (!module) return;
    if (auto unloadable = module.As<IUnloadable>()) unloadable->Unload();
    module->RadioDispose();
    std::erase(m_loaded, module);
    std::erase(m_tickables, module.As<ITickable>());
    std::erase(m_lateTickables, module.As<ILateTickable>());
}

COMPONENT(Context);

}  // namespace game::audio
