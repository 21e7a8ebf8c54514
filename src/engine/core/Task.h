// Task<T>: an asynchronous function on the main thread. It runs at once up to its first wait.
//   Task<int> Shop::BuyAsync(std::string id, CancelToken ct) { co_await Delay(0.5f, ct); co_return 3; }
//   int n = co_await BuyAsync("x", ct);        BuyAsync("x", ct).Forget();    // logs a failure, ignores a cancellation
// An async member keeps its object's memory until it ends. References as parameters do not compile.
// A lambda that captures takes (Async) first and is started by Run:  Run([this](Async) -> Task<> { ... }).Forget();
#pragma once
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <source_location>
#include <tuple>
#include <vector>

#include "engine/core/Delegate.h"
#include "engine/core/Log.h"

namespace game {

class CancelToken {
public:
    struct State : Object {
        bool cancelled = false;
        Actions<> onCancel;
        std::vector<Token> links;

        ~State() override {
            for (auto& l : links) l.Dispose();
        }
    };

    CancelToken() = default;  // This token is never cancelled.

    explicit CancelToken(Ref<State> s) : m_state(std::move(s)) {}

    bool IsCancelled() const { return m_state && m_state->cancelled; }

    void ThrowIfCancelled() const {
        if (IsCancelled()) throw CancelledError();
    }

    Token OnCancel(Action<> f) const;  // Runs f at once if the token is already cancelled.

private:
    Ref<State> m_state;
};

class CancelSource {
public:
    CancelSource() : m_state(New<CancelToken::State>()) {}

    static CancelSource Linked(std::initializer_list<CancelToken> tokens);

    CancelToken Token() const { return CancelToken(m_state); }

    bool IsCancelled() const { return m_state->cancelled; }

    void Cancel() const;  // The callbacks run inside this call.
    void CancelAfter(float realSeconds) const;

private:
    Ref<CancelToken::State> m_state;
};

enum class TaskStatus : uint8_t { Pending, Succeeded, Failed, Cancelled };

class TaskState {  // A Task refers to this: a coroutine's promise or a CompletionSource's state.
public:
    TaskState() = default;
    TaskState(const TaskState&) = delete;

    void AddRef() { ++m_refs; }

    void Release() {
        if (--m_refs == 0) m_free(this);
    }

    bool Sole() const { return m_refs == 1; }

    TaskStatus status = TaskStatus::Pending;
    std::exception_ptr error;

    void Then(std::coroutine_handle<> h) {
        if (m_first)
            m_more.push_back(h);
        else
            m_first = h;
    }

    void Unhook(std::coroutine_handle<> h);  // Undoes Then.

    void AddSource() { ++m_sources; }

    void DropSource();  // A pending task without a source can never end, so it is cancelled in the next task step.

    // Resumes the waiters. Returns false if it was already finished.
    bool Finish(TaskStatus s, std::exception_ptr e = {});
    bool Fail(std::exception_ptr e);  // A CancelledError gives the status Cancelled.

    void Check() {
        if (status == TaskStatus::Pending) throw Error("the result of a task that still runs was read");
        if (status != TaskStatus::Succeeded) std::rethrow_exception(error);
    }

protected:
    void (*m_free)(TaskState*) = nullptr;

private:
    uint32_t m_refs = 0, m_sources = 0;
    std::coroutine_handle<> m_first;  // There is nearly always just one waiter.
    std::vector<std::coroutine_handle<>> m_more;
};

struct Nothing {};

template <class T> struct TaskValue : TaskState {
    std::optional<std::conditional_t<std::is_void_v<T>, Nothing, T>> value;

    static TaskValue* Make() {
        auto* s = new TaskValue;
        s->m_free = [](TaskState* p) { delete static_cast<TaskValue*>(p); };
        return s;
    }
};

template <class T = void> class [[nodiscard]] Task {
public:
    Task() = default;

    explicit Task(TaskValue<T>* s) : m_state(s) {
        if (s) s->AddRef();
    }

    Task(const Task& o) : Task(o.m_state) {}

    Task(Task&& o) noexcept : m_state(std::exchange(o.m_state, nullptr)) {}

    Task& operator=(Task o) noexcept {
        std::swap(m_state, o.m_state);
        return *this;
    }

    ~Task() {
        if (m_state) m_state->Release();
    }

    explicit operator bool() const { return m_state; }

    TaskStatus Status() const { return m_state->status; }

    bool IsDone() const { return Status() != TaskStatus::Pending; }

    T Result() const { return await_resume(); }  // Rethrows the task's failure.

    T TakeResult() const {  // Like Result, for the only reader of a large result.
        m_state->Check();
        return std::move(*m_state->value);
    }

    void Forget(std::source_location where = std::source_location::current()) const;

    TaskState* State() const { return m_state; }

    // These three make the task awaitable.
    bool await_ready() const { return IsDone(); }

    void await_suspend(std::coroutine_handle<> h) const { m_state->Then(h); }

    T await_resume() const {
        m_state->Check();
        if constexpr (!std::is_void_v<T>) {
            if constexpr (std::is_copy_constructible_v<T>)
                if (!m_state->Sole()) return *m_state->value;
            return std::move(*m_state->value);
        }
    }

private:
    TaskValue<T>* m_state = nullptr;
};

// co_await Settled(task): waits for its end, whatever the end is, and throws nothing.
class Settled {
public:
    explicit Settled(TaskState* s) : m_state(s) { s->AddRef(); }

    template <class T> explicit Settled(const Task<T>& t) : Settled(t.State()) {}

    Settled(const Settled& o) : Settled(o.m_state) {}

    Settled& operator=(const Settled&) = delete;

    ~Settled() { m_state->Release(); }

    bool await_ready() const { return m_state->status != TaskStatus::Pending; }

    void await_suspend(std::coroutine_handle<> h) const { m_state->Then(h); }

    void await_resume() const {}

    TaskState* State() const { return m_state; }

private:
    TaskState* m_state;
};

void ForgetTask(Settled, std::source_location);

template <class T> void Task<T>::Forget(std::source_location where) const { ForgetTask(Settled(m_state), where); }

// co_await Logged(task): waits for its end, logs a failure and goes on.
template <class T> Settled Logged(const Task<T>& task, std::source_location where = std::source_location::current()) {
    task.Forget(where);
    return Settled(task);
}

// Ends a task by hand; the first completion wins. When the last copy is dropped before that, the task is cancelled.
template <class T = void> class CompletionSource {
public:
    CompletionSource() : m_task(TaskValue<T>::Make()) { m_task.State()->AddSource(); }

    CompletionSource(const CompletionSource& o) : m_task(o.m_task) { m_task.State()->AddSource(); }

    CompletionSource& operator=(CompletionSource o) {
        std::swap(m_task, o.m_task);
        return *this;
    }

    ~CompletionSource() { m_task.State()->DropSource(); }

    game::Task<T> Task() const { return m_task; }

    template <class... V> bool TrySetResult(V&&... v) const {
        auto* s = static_cast<TaskValue<T>*>(m_task.State());
        if (s->status != TaskStatus::Pending) return false;
        s->value.emplace(std::forward<V>(v)...);
        return s->Finish(TaskStatus::Succeeded);
    }

    bool TrySetError(std::exception_ptr e) const { return m_task.State()->Fail(std::move(e)); }

    bool TrySetCancelled() const { return TrySetError(std::make_exception_ptr(CancelledError())); }

private:
    game::Task<T> m_task;
};

namespace detail {
struct Starter;
}

class Async {  // Only Run can make one.
    Async() = default;
    friend detail::Starter;
};

namespace detail {
struct Starter {
    static Async Key() { return {}; }
};
// Checks a coroutine's parameters, so that one that would dangle after the first wait does not compile.
template <class T>
concept Complete = requires { sizeof(T); };  // A lambda's class is incomplete inside its own body.

template <class F, class... B> consteval bool SafeSelf() {
    using Self = std::remove_cvref_t<F>;
    if constexpr (!std::is_reference_v<F>)
        return true;
    else if constexpr (Complete<Self> && !requires { &Self::operator(); })
        static_assert(std::is_base_of_v<Object, Self>,
                      "coroutine parameters are taken by value, and a class with async members derives from Object");
    else
        static_assert((std::is_same_v<B, Async> || ...),
                      "a coroutine lambda takes (Async) and is started with Run(...)");
    return true;
}

template <int = 0> consteval bool SafeArgs() { return true; }

template <class F, class... B> consteval bool SafeArgs() {
    static_assert((!std::is_reference_v<B> && ...), "coroutine parameters are taken by value, not by reference");
    return SafeSelf<F, B...>();
}

struct PinSelf {  // Keeps the object of an async member in memory.
    Cell* cell = nullptr;
    PinSelf() = default;

    template <class F, class... A> explicit PinSelf(F& f, A&...) {
        if constexpr (requires { f.GetCell()->Pin(); } && std::is_base_of_v<Object, F>) {
            cell = f.GetCell();
            cell->Pin();
        }
    }

    PinSelf(const PinSelf&) = delete;

    ~PinSelf() { End(); }

    void End() {
        if (auto* c = std::exchange(cell, nullptr)) c->Unpin();
    }
};

template <class T> struct PromiseBase : TaskValue<T> {
    struct Final {
        bool await_ready() noexcept { return false; }

        template <class P> void await_suspend(std::coroutine_handle<P> h) noexcept {
            P& p = h.promise();  // Its own reference keeps it until the waiters have run.
            if (p.error)
                p.Fail(p.error);
            else
                p.Finish(TaskStatus::Succeeded);
            p.self.End();  // Holding a finished task must not keep the object alive.
            p.Release();
        }

        void await_resume() noexcept {}
    };

    std::suspend_never initial_suspend() noexcept { return {}; }

    Final final_suspend() noexcept { return {}; }

    void unhandled_exception() { this->error = std::current_exception(); }
};

template <class T> struct PromiseResult : PromiseBase<T> {
    template <class V> void return_value(V&& v) { this->value.emplace(std::forward<V>(v)); }
};

template <> struct PromiseResult<void> : PromiseBase<void> {
    void return_void() {}
};

template <class T> struct Promise : PromiseResult<T> {
    PinSelf self;

    Promise() { Init(); }

    template <class... A>
        requires(sizeof...(A) > 0)
    explicit Promise(A&... a) : self(a...) {
        Init();
    }

    void Init() {
        this->m_free = [](TaskState* p) {
            std::coroutine_handle<Promise>::from_promise(*static_cast<Promise*>(p)).destroy();
        };
        this->AddRef();
    }

    Task<T> get_return_object() { return Task<T>(this); }
};
}  // namespace detail

}  // namespace game

template <class T, class... A> struct std::coroutine_traits<game::Task<T>, A...> {
    static_assert(game::detail::SafeArgs<A...>());
    using promise_type = game::detail::Promise<T>;
};

namespace game {

// Starts a coroutine lambda and keeps its captures until it ends.
template <class F> auto Run(F f) -> decltype(f(detail::Starter::Key())) {
    co_return co_await f(detail::Starter::Key());
}

Task<> NextFrame(CancelToken ct = {});
Task<> Delay(float seconds, CancelToken ct = {});  // Waits in scaled time. A delay of 0 still waits for the next frame.
Task<> DelayReal(float seconds, CancelToken ct = {});     // Ignores the time scale, but stops while the game is paused.
Task<> WaitUntil(Func<bool> ready, CancelToken ct = {});  // The condition is checked at once, then once a frame.
Task<> CompletedTask();

template <class T> Task<T> FromResult(T value) {
    CompletionSource<T> s;
    s.TrySetResult(std::move(value));
    return s.Task();
}

// Waits for all tasks, then throws the first failure.
Task<> WhenAll(std::vector<Task<>> tasks);

template <class T> Task<std::vector<T>> WhenAll(std::vector<Task<T>> tasks) {
    std::vector<T> results;
    for (auto& t : tasks) co_await Settled(t);
    for (auto& t : tasks) results.push_back(t.Result());
    co_return results;
}

template <class... T>
    requires(sizeof...(T) > 1 && (!std::is_void_v<T> && ...))
Task<std::tuple<T...>> WhenAll(Task<T>... t) {
    (co_await Settled(t), ...);
    co_return std::tuple<T...>(t.Result()...);
}

Task<int> WhenAny(std::vector<Task<>> tasks);  // Returns the index of the first task to end.

// An AsyncGate admits one task at a time: auto slot = co_await m_gate.Enter(ct); The slot's destructor frees the gate.
class AsyncGate : public Object {
public:
    struct Slot {
        Action<> release;

        Slot(Action<> f) : release(std::move(f)) {}

        Slot(Slot&& o) noexcept : release(std::exchange(o.release, {})) {}

        ~Slot() {
            if (release) release();
        }
    };

    Task<Slot> Enter(CancelToken ct = {}) const;

private:
    struct State {
        bool taken = false;
        std::vector<CompletionSource<>> waiting;
    };

    static void Leave(Ref<State> state);
    Ref<State> m_state = New<State>();  // It outlives the gate while a task is inside.
};

// Any thread may call this. The actions run on the main thread in the frame's task step, in arrival order.
void PostToMain(std::function<void()> action);

namespace detail {
// Runs work on another thread, then finish on the main thread. If the game ends first, finish is dropped.
void StartBackground(std::function<void()> work, Action<> finish);
}  // namespace detail

// Runs work on another thread and resumes on the main thread. The work takes and gives plain values, never a Ref.
template <class F> auto InBackground(F work) -> Task<decltype(work())> {
    using T = decltype(work());

    struct Outcome {
        std::exception_ptr error;
        std::optional<std::conditional_t<std::is_void_v<T>, Nothing, T>> result;
    };

    auto outcome = std::make_shared<Outcome>();
    CompletionSource<T> done;
    detail::StartBackground(
        [outcome, work = std::move(work)]() mutable {
            try {
                if constexpr (std::is_void_v<T>)
                    work();
                else
                    outcome->result.emplace(work());
            } catch (...) { outcome->error = std::current_exception(); }
        },
        [outcome, done] {
            if (outcome->error)
                done.TrySetError(outcome->error);
            else if constexpr (std::is_void_v<T>)
                done.TrySetResult();
            else
                done.TrySetResult(std::move(*outcome->result));
        });
    return done.Task();
}

void StepTasks();  // The frame calls this in its task step.

}  // namespace game
