// Routine: a member function stepped once a frame; it ends when its object is deactivated or destroyed.
//   Routine Badge::Blink() { for (;;) { m_on = !m_on; co_await Seconds(0.3f); } }        StartRoutine(Blink());
// Waits: Frames(n), EndOfFrame(), Seconds(s), RealSeconds(s), Until(condition), another Routine, a Task.
#pragma once
#include "engine/core/Task.h"

namespace game {

struct WaitState {  // The waiting routine keeps this, so that one wait object can serve many.
    double until = 0;
    int frames = 0;
};

struct Wait {
    virtual ~Wait() = default;

    virtual void Begin(WaitState&) {}

    virtual bool Done(WaitState&) = 0;  // Called once a frame, starting with the next frame.

    virtual bool AtEndOfFrame() const { return false; }

    bool await_ready() const { return false; }

    template <class P> void await_suspend(std::coroutine_handle<P> h) {
        h.promise().wait = this;
        Begin(h.promise().state);
    }

    void await_resume() const {}
};

struct Frames : Wait {
    int count;

    explicit Frames(int n = 1) : count(n) {}

    void Begin(WaitState& s) override { s.frames = count; }

    bool Done(WaitState& s) override { return --s.frames <= 0; }
};

struct EndOfFrame : Wait {  // Waits until after drawing.

    bool Done(WaitState&) override { return true; }

    bool AtEndOfFrame() const override { return true; }
};

struct Seconds : Wait {  // Waits in scaled time. A wait of 0 still gives up the frame.
    float length;

    explicit Seconds(float s) : length(s) {}

    void Begin(WaitState& s) override;
    bool Done(WaitState& s) override;
};

struct RealSeconds : Wait {
    float length;

    explicit RealSeconds(float s) : length(s) {}

    void Begin(WaitState& s) override;
    bool Done(WaitState& s) override;
};

struct Until : Wait {
    Func<bool> ready;

    explicit Until(Func<bool> f) : ready(std::move(f)) {}

    bool Done(WaitState&) override { return ready(); }
};

template <class T> struct TaskWait : Wait {
    Task<T> task;

    explicit TaskWait(Task<T> t) : task(std::move(t)) {}

    bool await_ready() const { return task.IsDone(); }

    bool Done(WaitState&) override { return task.IsDone(); }

    T await_resume() const { return task.Result(); }
};

class [[nodiscard]] Routine final : public Wait {
public:
    struct promise_type {
        Wait* wait = nullptr;
        WaitState state;
        std::exception_ptr error;
        detail::PinSelf self;
        promise_type() = default;

        template <class... A>
            requires(sizeof...(A) > 0)
        explicit promise_type(A&... a) : self(a...) {}

        Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }

        std::suspend_always initial_suspend() noexcept { return {}; }

        std::suspend_always final_suspend() noexcept { return {}; }

        void return_void() {}

        void unhandled_exception() { error = std::current_exception(); }

        template <class W>
            requires std::is_base_of_v<Wait, std::remove_cvref_t<W>>
        W&& await_transform(W&& wait) {
            return std::forward<W>(wait);
        }

        template <class T> TaskWait<T> await_transform(Task<T> task) { return TaskWait<T>(std::move(task)); }
    };

    Routine() = default;

    Routine(Routine&& o) noexcept : m_frame(std::exchange(o.m_frame, nullptr)) {}

    Routine& operator=(Routine o) noexcept {
        std::swap(m_frame, o.m_frame);
        return *this;
    }

    ~Routine() override {
        if (m_frame) m_frame.destroy();
    }

    explicit operator bool() const { return static_cast<bool>(m_frame); }

    bool Step();  // Returns false when the routine has ended. Rethrows its failure.

    // An awaited routine takes its first step at once; its failure reaches the one who awaits it.
    bool await_ready() { return !Step(); }

    void await_resume() {
        if (m_failure) std::rethrow_exception(std::exchange(m_failure, {}));
    }

    bool Done(WaitState&) override;
    bool AtEndOfFrame() const override;

private:
    explicit Routine(std::coroutine_handle<promise_type> h) : m_frame(h) {}

    std::coroutine_handle<promise_type> m_frame;
    std::exception_ptr m_failure;
};

// A started routine. Test it to see whether it still runs.
struct RunningRoutine {
    Routine routine;
    bool stopped = false, stepping = false;
    int64_t lastFrame = -1;
    int64_t lastEndOfFrame = -1;
    std::string owner;  // Names the routine in the log.
    void Stop();        // A routine that is taking a step ends at its next wait.
};

class RoutineHandle {
public:
    RoutineHandle() = default;

    explicit RoutineHandle(Ref<RunningRoutine> r) : m_running(std::move(r)) {}

    explicit operator bool() const { return m_running && !m_running->stopped; }

    void Stop() const {
        if (m_running) m_running->Stop();
    }

private:
    Ref<RunningRoutine> m_running;
};

// Starts a routine without a component, which outlives scene loads. The first step runs at once.
RoutineHandle StartRoutine(Routine routine);

// RoutineHost owns routines. It is a base of Component.
class RoutineHost {
public:
    ~RoutineHost() { StopAllRoutines(); }

    void StopRoutine(const RoutineHandle& handle) { handle.Stop(); }

    void StopAllRoutines();

protected:
    RoutineHandle Start(Routine routine, const std::string& owner);

private:
    std::vector<Ref<RunningRoutine>> m_own;
};

void StepRoutines();            // The frame calls this in its routine step.
void StepEndOfFrameRoutines();  // The frame calls this after drawing.

}  // namespace game

template <class... A> struct std::coroutine_traits<game::Routine, A...> {
    static_assert(game::detail::SafeArgs<A...>());
    using promise_type = game::Routine::promise_type;
};
