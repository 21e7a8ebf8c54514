// What the start-up sequence asks of a service. All are reset, in list order, before a new login and at the end.
#pragma once
#include "engine/core/Game.h"

namespace game::runtime {

class IInitializable {
public:
    virtual ~IInitializable() = default;
    virtual bool IsInit() const = 0;
    virtual void BeforeReset() = 0;  // All services get this call before the first Reset.
    virtual void Reset() = 0;        // Restores the state before Init. It may come before Init, and twice in a row.
};

class IInitializableWithInit : public virtual IInitializable {
public:
    virtual void Init() = 0;  // It is complete when the call returns.
};

class IInitializableWithInitCallback : public virtual IInitializable {
public:
    // Calls back once, with itself, when IsInit has become true; at once or after a server's answer.
    virtual void Init(Action<Ref<IInitializable>> callback) = 0;
};

}  // namespace game::runtime
