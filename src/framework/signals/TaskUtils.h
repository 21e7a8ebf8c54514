// Waits for tasks and routines that many features share.
#pragma once
#include "engine/core/Game.h"
#include "engine/scene/AuthoredEvent.h"

namespace game::signals {

class TaskUtils {
public:
    template <class T> static void Forget(const Task<T>& task) {  // Logs a failure and ignores a cancellation.
        task.Forget();
    }

    // Looks at once, then every sleep milliseconds. Ends normally when it finds the token cancelled at a look,
    // cancelled when that happens in between.
    static Task<> WaitUntilAsync(Func<bool> predicate, CancelToken ct = {}, int sleep = 50);
};

//   co_await WaitUntilTime0_1(0.3f, [this](float t) { Fade(t); });     reports its progress each frame
// The last report may lie beyond the end. ResetElapsed makes it serve again.
class IWaitUntilTime : public Wait {
public:
    virtual void ResetElapsed() = 0;

protected:
    void Setup(Action<float> action, float initialElapsed, float period = 1, std::optional<Curve> curve = {});
    float Advance(float direction);  // Raises and returns the new progress.

    void SetElapsed(float elapsed) { m_timeElapsed = elapsed; }

private:
    Action<float> m_action;
    float m_period = 1, m_timeElapsed = 0;
    std::optional<Curve> m_curve;
};

class WaitUntilTime0_1 : public IWaitUntilTime {
public:
    explicit WaitUntilTime0_1(Action<float> action) : WaitUntilTime0_1(1, std::move(action)) {}

    WaitUntilTime0_1(float period, Action<float> action) { Setup(std::move(action), 0, period); }

    WaitUntilTime0_1(float period, Curve curve, Action<float> action) {
        Setup(std::move(action), 0, period, std::move(curve));
    }

    void ResetElapsed() override;

    bool Done(WaitState&) override { return Advance(1) > 1; }
};

class WaitUntilTime1_0 : public IWaitUntilTime {
public:
    struct SequenceData {  // It is authored.
        float period = 1;
        Curve curve;
        AuthoredEvent<float> action;

        void Describe(Fields& f) { f("period", period)("curve", curve)("action", action); }
    };

    explicit WaitUntilTime1_0(const Ref<SequenceData>& data);

    explicit WaitUntilTime1_0(Action<float> action) : WaitUntilTime1_0(1, std::move(action)) {}

    WaitUntilTime1_0(float period, Action<float> action) { Setup(std::move(action), 1, period); }

    WaitUntilTime1_0(float period, Curve curve, Action<float> action) {
        Setup(std::move(action), 1, period, std::move(curve));
    }

    void ResetElapsed() override;

    bool Done(WaitState&) override { return Advance(-1) < 0; }
};

}  // namespace game::signals
