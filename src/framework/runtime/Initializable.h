// What the start-up sequence asks of a service. All are reset, in list order, before a new login and at the end.
#pragma once
#include "engine/core/Game.h"

namespace game::runtime {

class IInitializable {
public:
    virtual ~IInitializable() = default;
    virtual bool IsInit() const = 0;
    virtual void BeforeReset() = 0;  // on every service before any service's Reset
    virtual void Reset() = 0;        // back to the state before Init; may come before Init and twice in a row
};

class IInitializableWithInit : public virtual IInitializable {
public:
    virtual void Init() = 0;  // completes inside the call
};

class IInitializableWithInitCallback : public virtual IInitializable {
public:
    // Calls back once, with itself, when IsInit has become true; at once or after a server's answer.
    virtual void Init(Action<Ref<IInitializable>> callback) = 0;
};

}  // namespace game::runtime
