// Context: a lighter host than RadioContext. Its modules connect to the channels themselves and have no sessions.
// ExampleConf shows how such a module is written.
#pragma once
#include "audio/radio/Bindable.h"

namespace game::audio {

class IRadioable {
public:
    virtual ~IRadioable() = default;
    virtual void RadioInitialize() = 0;    // Connects the ports.
    virtual void RadioDispose() = 0;       // Disconnects them.
    virtual void RadioResetRuntime() = 0;  // Gives the temporary fields their initial values.
};

class ILoadable {
public:
    virtual ~ILoadable() = default;
    virtual void Load() = 0;
};

class IUnloadable {
public:
    virtual ~IUnloadable() = default;
    virtual void Unload() = 0;
};

// A module may also be an ILoadable, an IUnloadable, an ITickable or an ILateTickable.
class Module : public ConfigAsset, public IRadioable {
public:
    void RadioInitialize() override {}

    void RadioDispose() override { m_ports.Unbind(); }

    void RadioResetRuntime() override {}

protected:
    // Connects a member function to the channel of its signal until the module is disposed.
    template <class T, class C> void Port(void (C::*handler)(const T&)) {
        m_ports.Bind<T>(static_cast<C*>(this), handler);
    }

private:
    Bindable m_ports;
};

class Context : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDestroyed() override;
    void Initialize();
    void Dispose();
    void Load(const Ref<IRadioable>& module);
    void Unload(const Ref<IRadioable>& module);

private:
    std::vector<Ref<Module>> m_modules;
    bool m_autoInitialize = true, m_autoPersist = false;
    std::vector<Ref<IRadioable>> m_loaded;  // Also those that code has loaded directly.
    std::vector<Ref<ITickable>> m_tickables;
    std::vector<Ref<ILateTickable>> m_lateTickables;
};

}  // namespace game::audio
