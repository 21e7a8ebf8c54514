#include "engine/core/Task.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/core/Statics.h"
#include "engine/core/Time.h"

namespace game {

Token CancelToken::OnCancel(Action<> f) const {
    if (!m_state) return {};
    if (m_state->cancelled) {
        f();
        return {};
    }
    return m_state->onCancel.Add(std::move(f));
}

void CancelSource::Cancel() const {
    auto keep = m_state;
    if (std::exchange(keep->cancelled, true)) return;
    for (auto& l : keep->links) l.Dispose();
    keep->links.clear();
    keep->onCancel();
}

CancelSource CancelSource::Linked(std::initializer_list<CancelToken> tokens) {
    CancelSource s;
    for (auto& t : tokens) {
        Weak<CancelToken::State> weak(s.m_state);
        s.m_state->links.push_back(t.OnCancel([weak] {
            auto state = weak.Lock();
            if (!state) return;
            CancelSource source;
            source.m_state = state;
            source.Cancel();
        }));
    }
    return s;
}

void CancelSource::CancelAfter(float realSeconds) const {
    Run([s = *this, realSeconds](Async) -> Task<> {
        co_await DelayReal(realSeconds, s.Token());
        s.Cancel();
    }).Forget();
}

bool TaskState::Finish(TaskStatus s, std::exception_ptr e) {
    if (status != TaskStatus::Pending) return false;
    status = s;
    error = std::move(e);
    AddRef();
    auto more = std::exchange(m_more, {});
    if (auto first = std::exchange(m_first, nullptr)) first.resume();
    for (auto h : more) h.resume();
    Release();
    return true;
}

bool TaskState::Fail(std::exception_ptr e) {
    auto s = TaskStatus::Failed;
    try {
        std::rethrow_exception(e);
    } catch (const CancelledError&) { s = TaskStatus::Cancelled; } catch (...) {
    }
    return Finish(s, std::move(e));
}

namespace {
struct Wake {  // looked at in every frame after the one it was made in
    CompletionSource<> done;
    Func<bool> ready;
    CancelToken ct;
    double at;
    bool real;
    int64_t made;

    bool Due() const { return (real ? Time::Unscaled() : Time::Now()) + 1e-6 >= at; }
};

std::vector<Wake> s_wakes;

Task<> AddWake(Func<bool> ready, CancelToken ct, float seconds, bool real) {
    CompletionSource<> done;
    if (ct.IsCancelled())
        done.TrySetCancelled();
    else
        s_wakes.push_back({done, std::move(ready), std::move(ct), (real ? Time::Unscaled() : Time::Now()) + seconds,
                           real, Time::Frame()});
    return done.Task();
}

Task<> Watch(Settled s, std::source_location where) {
    co_await s;
    if (s.State()->error) LogException(where.function_name(), s.State()->error);
}

std::mutex s_mutex;
std::vector<std::function<void()>> s_posted;

// A few threads for files and other blocking work, made on first use and joined at the end of the process.
class Workers {
public:
    void Start(std::function<void()> work) {
        std::lock_guard lock(m_mutex);
        m_work.push_back(std::move(work));
        if (m_idle < m_work.size() && m_threads.size() < 4) m_threads.emplace_back([this] { Loop(); });
        m_wake.notify_one();
    }

    ~Workers() {
        {
            std::lock_guard lock(m_mutex);
            m_end = true;
        }
        m_wake.notify_all();
        for (auto& t : m_threads) t.join();
    }

private:
    void Loop() {
        std::unique_lock lock(m_mutex);
        for (;;) {
            ++m_idle;
            m_wake.wait(lock, [this] { return m_end || !m_work.empty(); });
            --m_idle;
            if (m_work.empty()) return;
            auto work = std::move(m_work.front());
            m_work.pop_front();
            lock.unlock();
            work();
            lock.lock();
        }
    }

    std::mutex m_mutex;
    std::condition_variable m_wake;
    std::deque<std::function<void()>> m_work;
    std::vector<std::thread> m_threads;
    std::size_t m_idle = 0;
    bool m_end = false;
};
}  // namespace

STATIC_RESET(CancelWaits) {
    while (!s_wakes.empty())
        for (auto& w : std::exchange(s_wakes, {})) w.done.TrySetCancelled();
}

void StepTasks() {
    auto wakes = std::exchange(s_wakes, {});
    std::vector<Wake> kept;
    for (auto& w : wakes) {
        try {
            if (w.ct.IsCancelled())
                w.done.TrySetCancelled();
            else if (w.made < Time::Frame() && w.Due() && (!w.ready || w.ready()))
                w.done.TrySetResult();
            else
                kept.push_back(std::move(w));
        } catch (...) { w.done.TrySetError(std::current_exception()); }
    }
    s_wakes.insert(s_wakes.begin(), std::make_move_iterator(kept.begin()), std::make_move_iterator(kept.end()));

    std::vector<std::function<void()>> posted;
    {
        std::lock_guard lock(s_mutex);
        posted.swap(s_posted);
    }
    for (auto& action : posted) Guarded("posted action", action);
}

Task<> NextFrame(CancelToken ct) { return AddWake({}, std::move(ct), 0, true); }

Task<> Delay(float seconds, CancelToken ct) { return AddWake({}, std::move(ct), seconds, false); }

Task<> DelayReal(float seconds, CancelToken ct) { return AddWake({}, std::move(ct), seconds, true); }

Task<> WaitUntil(Func<bool> ready, CancelToken ct) {
    if (!ct.IsCancelled() && ready()) return CompletedTask();
    return AddWake(std::move(ready), std::move(ct), 0, true);
}

Task<> CompletedTask() {
    CompletionSource<> s;
    s.TrySetResult();
    return s.Task();
}

void ForgetTask(Settled s, std::source_location where) { (void)Watch(std::move(s), where); }

Task<> WhenAll(std::vector<Task<>> tasks) {
    for (auto& t : tasks) co_await Settled(t);
    for (auto& t : tasks) t.Result();
}

Task<int> WhenAny(std::vector<Task<>> tasks) {
    CompletionSource<int> first;
    for (int i = 0; i < static_cast<int>(tasks.size()); ++i)
        Run([first, i, t = tasks[static_cast<std::size_t>(i)]](Async) -> Task<> {
            co_await Settled(t);
            first.TrySetResult(i);
        }).Forget();
    co_return co_await first.Task();
}

Task<AsyncGate::Slot> AsyncGate::Enter(CancelToken ct) const {
    auto state = m_state;
    while (state->taken) {
        ct.ThrowIfCancelled();
        CompletionSource<> turn;
        state->waiting.push_back(turn);
        auto cancelled = ct.OnCancel([turn] { turn.TrySetCancelled(); });
        auto wait = turn.Task();
        co_await Settled(wait);
        cancelled.Dispose();
        wait.Result();
    }
    ct.ThrowIfCancelled();
    state->taken = true;
    co_return Slot([state] { Leave(state); });
}

void AsyncGate::Leave(Ref<State> state) {
    state->taken = false;
    while (!state->taken && !state->waiting.empty()) {
        auto next = state->waiting.front();
        state->waiting.erase(state->waiting.begin());
        next.TrySetResult();  // false for one that gave up meanwhile
    }
}

void PostToMain(std::function<void()> action) {
    std::lock_guard lock(s_mutex);
    s_posted.push_back(std::move(action));
}

void StartBackground(std::function<void()> work) {
    static Workers workers;
    workers.Start(std::move(work));
}

}  // namespace game
