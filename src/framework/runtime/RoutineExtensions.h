// Starts and stops routines on clocks. Their bodies are written as any routine; what they await through Co goes by
// their clock, the engine's own waits do not.
//   Routine Console::Send(std::string text) { co_await Co::Wait(0.2f); auto r = Post(text); co_await Co::Wait(r); }
//   RoutineExtensions::RunRoutine(Owner(), Send(text), "send");
// While the application quits nothing is started or stopped.
#pragma once
#include "framework/runtime/RoutineRunner.h"

namespace game::runtime {

struct YieldWaitSeconds : Wait {  // They pass on the clock of the waiting routine.
    float delay;

    explicit YieldWaitSeconds(float seconds) : delay(seconds) {}

    void Begin(WaitState& s) override;
    bool Done(WaitState& s) override;
};

struct YieldWaitUntil : Wait {
    Func<bool> ready;
    std::optional<double> timeout;  // In real seconds.
    Action<> onTimeout;
    bool waitOn = false;  // After the time has passed, onTimeout then comes with every step until it is ready.

    explicit YieldWaitUntil(Func<bool> f, std::optional<double> t = {}) : ready(std::move(f)), timeout(t) {}

    void Begin(WaitState& s) override;
    bool Done(WaitState& s) override;
};

class Co {
public:
    static YieldWaitSeconds Wait(float delay) { return YieldWaitSeconds(delay); }

    static RealSeconds WaitRealtime(float delay) { return RealSeconds(delay); }

    static YieldWaitUntil WaitUntil(Func<bool> func, std::optional<double> timeout = {}) {
        return YieldWaitUntil(std::move(func), timeout);
    }

    static YieldWaitUntil Wait(const Ref<ClockRoutine>& routine) {
        return YieldWaitUntil([routine] { return routine->IsFinished(); });
    }

    template <class T> static YieldWaitUntil Wait(const Task<T>& operation) {  // It ends in any case.
        return YieldWaitUntil([operation] { return operation.IsDone(); });
    }

    template <class T>
    static YieldWaitUntil Wait(const Task<T>& operation, double timeout, Action<> onTimeout = {},
                               bool waitForOperationEvenAfterTimeout = false) {
        auto wait = Wait(operation);
        wait.timeout = timeout;
        wait.onTimeout = std::move(onTimeout);
        wait.waitOn = waitForOperationEvenAfterTimeout;
        return wait;
    }
};

class RoutineExtensions {
public:
    using Host = const Ref<Entity>&;
    using Clock = Ref<TimeManager::Clock>;  // Null means the default one.

    static Ref<ClockRoutine> RunRoutine(Host host, Routine body, const Clock& clock, const std::string& id = "");

    static Ref<ClockRoutine> RunRoutine(Host host, Routine body, const std::string& id = "") {
        return RunRoutine(host, std::move(body), nullptr, id);
    }

    static bool StopRoutine(Host host, const Ref<ClockRoutine>& routine);
    static bool StopRoutine(Host host, const std::string& id);
    static void StopAllRoutines(Host host, const std::string& id = "");

    static Ref<ClockRoutine> Invoke(Host host, Action<> callback, float delaySeconds, const Clock& clock = nullptr);
    static Ref<ClockRoutine> InvokeRepeating(Host host, Action<> callback, float delaySeconds, float repeatDelaySeconds,
                                             const Clock& clock = nullptr);
    static Ref<ClockRoutine> InvokeRealtime(Host host, Action<> callback, float delaySeconds);
    static Ref<ClockRoutine> InvokeRepeatingRealtime(Host host, Action<> callback, float delaySeconds,
                                                     float repeatDelaySeconds);
};

}  // namespace game::runtime
