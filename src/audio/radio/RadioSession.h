// RadioSession<T>: the run-time half of a sound feature. It binds the feature's signals and posts its audio events.
// A session that is an ITickable or an ILateTickable is ticked by the radio context.
#pragma once
#include "audio/radio/Bindable.h"
#include "audio/radio/RadioModule.h"

namespace game::audio {

class IRadioSession {
public:
    virtual ~IRadioSession() = default;
    virtual void Initialize(const Ref<Component>& worker) = 0;
    virtual void Dispose() = 0;
};

class RadioSessionBase : public Object, public IRadioSession, public Bindable {
public:
    void Initialize(const Ref<Component>& worker) override;
    void Dispose() override;

protected:
    virtual void Connect() {}  // Binds the signals.

    virtual void Disconnect() {}  // Undoes the session's own state; the signals are already unbound.

    const Ref<Component>& Worker() const { return m_worker; }  // Hosts the routines; null after Dispose.

    RoutineHandle StartRoutine(Routine routine);
    void StopRoutine(RoutineHandle& handle);  // Also forgets the handle.

private:
    Ref<Component> m_worker;
};

template <class T> class RadioSession : public RadioSessionBase {
public:
    explicit RadioSession(Ref<T> module) : m_mod(std::move(module)) {}

protected:
    const Ref<T>& Mod() const { return m_mod; }

private:
    Ref<T> m_mod;
};

}  // namespace game::audio
