// RadioContext: hosts one session for each radio module and ticks them, the newest first.
// The game's own is content/sounds/radio/RadioContext.json.
#pragma once
#include <typeindex>

#include "audio/radio/RadioSession.h"

namespace game::audio {

// A component that binds radio signals and releases them when it is destroyed.
class RadioComponent : public Component, public Bindable {
public:
    virtual void Initialize() {}

    virtual void Dispose() { Unbind(); }

    void OnDestroyed() override { Dispose(); }
};

class RadioContext : public RadioComponent {
public:
    // Rebuilds every session. The game sends it when the player logs in again.
    struct OnReload {
        bool RestoreDynamicallyLoadedModules = false;
    };

    struct Entry {
        Ref<RadioModule> Module;
        Ref<IRadioSession> Session;
        const std::type_info* Type;  // The module's class, which is still needed after the module was destroyed.
    };

    template <class T> static void ReloadDefaultModuleOfType() {
        RadioChannel<OnReloadDefaultModule>::Send({&typeid(T)});
    }

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void Initialize() override;
    void Dispose() override;

    const std::vector<Entry>& SessionLookup() const { return m_sessions; }  // In the order of creation.

    bool IsInit() const { return m_isInit; }

private:
    struct OnReloadDefaultModule {
        const std::type_info* Type = nullptr;
    };

    void ValidateUnique();
    Ref<IRadioSession> InstantiateSession(const Ref<RadioModule>& module);  // Null when none was made.
    void StartSession(const Ref<RadioModule>& module);
    void DisposeSessionOfType(const std::type_info& type);
    void RestoreDefault(const std::type_info& type);
    bool HasSession(const Ref<RadioModule>& module) const;
    Ref<RadioModule> FindDefault(const std::type_info& type) const;
    void HandleReload(const OnReload& signal);
    void HandleReloadDefault(const OnReloadDefaultModule& signal);
    void HandleLoad(const RadioModule::OnLoad& signal);
    void HandleUnload(const RadioModule::OnUnload& signal);

    bool m_autoInitialize = true, m_alwaysRoot = true, m_autoPersist = true;
    bool m_autoValidate = false;  // An option for authoring tools; the game does not read it.
    std::vector<Ref<RadioModule>> m_radioModules;
    std::vector<Entry> m_sessions;
    std::vector<Ref<ITickable>> m_tickables;
    std::vector<Ref<ILateTickable>> m_lateTickables;
    bool m_isInit = false;
};

}  // namespace game::audio
