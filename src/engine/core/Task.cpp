/*
 * Implements the waits, cancellation and completion behind Task. A wait becomes a Wake with a
 * CompletionSource, and StepTasks finishes those that are due; finishing a task resumes its
 * waiters inside the same call. The step then runs the actions posted by other threads, and last
 * cancels the pending tasks that lost their final source. The resets push all of these to an end,
 * round after round, until nothing is left.
 */
#include "engine/core/Task.h"

#include <map>
#include <mutex>

#include "engine/core/Statics.h"
#include "engine/core/Time.h"
#include "engine/core/Workers.h"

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
    // A callback may drop the last source, so this reference keeps the state until the end. The
    // flag is set before the callbacks run, so they see the cancellation, and a nested Cancel
    // returns at once.
    auto keep = m_state;
    if (std::exchange(keep->cancelled, true)) return;
    for (auto& l : keep->links) l.Dispose();
    keep->links.clear();
    keep->onCancel();
}

CancelSource CancelSource::Linked(std::initializer_list<CancelToken> tokens) {
    CancelSource s;
    for (auto& t : tokens) {
        // The parents' callbacks hold the new state weakly, so a long-lived parent doesn't keep it
        // in memory. If a token is already cancelled, OnCancel runs the callback here and the
        // source is returned cancelled.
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
        // Waiting on its own token ends the delay early when something else cancels first.
        co_await DelayReal(realSeconds, s.Token());
        s.Cancel();
    }).Forget();
}

bool TaskState::Finish(TaskStatus s, std::exception_ptr e) {
    if (status != TaskStatus::Pending) return false;
    status = s;
    error = std::move(e);
    // A resumed waiter may drop the last outside reference, so the state holds one on itself
    // during the loop. The status is already set, because waiters read the result as they resume.
    AddRef();
    while (auto next = m_first) {  // One at a time, because a waiter may unhook a later one.
        Unhook(next);
        next.resume();
    }
    Release();
    return true;
}

void TaskState::Unhook(std::coroutine_handle<> h) {
    // Clearing m_more first means that the handle promoted below can't be h again, even if WhenAny
    // was given the same task twice.
    std::erase(m_more, h);
    if (m_first != h) return;
    m_first = m_more.empty() ? nullptr : m_more.front();
    if (m_first) m_more.erase(m_more.begin());
}

// The list is never freed, because sources in other statics may be dropped at exit.
static std::vector<Settled>& Abandoned() {
    static auto* tasks = new std::vector<Settled>;
    return *tasks;
}

void TaskState::DropSource() {
    // The source being dropped still holds one reference, so Sole means that nobody else could see
    // the task end. Otherwise the task is queued, and no waiter is resumed inside a destructor.
    if (--m_sources == 0 && status == TaskStatus::Pending && !Sole()) Abandoned().emplace_back(this);
}

static void CancelAbandoned() {
    // Failing a task can abandon others. They land in the fresh list and are handled by the next
    // round.
    while (!Abandoned().empty())
        for (auto& task : std::exchange(Abandoned(), {})) task.State()->Fail(std::make_exception_ptr(CancelledError()));
}

bool TaskState::Fail(std::exception_ptr e) {
    auto s = TaskStatus::Failed;
    try {
        // Rethrowing is how the type of the stored exception is found. The error is kept for a
        // cancellation too, because Check rethrows it.
        std::rethrow_exception(e);
    } catch (const CancelledError&) { s = TaskStatus::Cancelled; } catch (...) {
    }
    return Finish(s, std::move(e));
}

namespace {
struct Wake {  // It is looked at in every frame after the one that made it.
    CompletionSource<> done;
    Func<bool> ready;
    CancelToken ct;
    double at;
    bool real;
    int64_t made;

    // The tolerance absorbs rounding: a wait for 2.5 is due at 2.4999995.
    bool Due() const { return (real ? Time::Unscaled() : Time::Now()) + 1e-6 >= at; }
};

std::vector<Wake> s_wakes;

// With a cancelled token the task comes back already cancelled and no Wake is stored. Otherwise
// the copy of done in s_wakes is the source that keeps the task from being abandoned.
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
    // Settled doesn't throw, so the failure is read from the state instead.
    co_await s;
    if (s.State()->error) LogException(where.function_name(), s.State()->error);
}

std::mutex s_mutex;
std::vector<std::function<void()>> s_posted;
std::map<uint64_t, Action<>> s_backgroundFinishers;  // Used by the main thread only.
}  // namespace

// Empties the list under the lock but leaves running to the caller, so an action may itself call
// PostToMain without a deadlock.
static std::vector<std::function<void()>> TakePosted() {
    std::lock_guard lock(s_mutex);
    return std::exchange(s_posted, {});
}

// Cancelled tasks unwind here, and may free objects that hold further sources.
static void CancelAllWaits() {
    do {
        for (auto& w : std::exchange(s_wakes, {})) w.done.TrySetCancelled();
        // Work that is still running posts its id later, finds no finisher and does nothing.
        s_backgroundFinishers.clear();
        TakePosted();
        CancelAbandoned();
    } while (SweepDestroyed() || !s_wakes.empty() || !Abandoned().empty());
}

// Runs before the resets of order 0, so coroutines that unwind here still find the state those
// resets clear.
STATIC_RESET_ORDERED(CancelWaitsOfTheGame, -1) { CancelAllWaits(); }

STATIC_RESET_ORDERED(CancelWaitsLeftByOtherResets, 1) { CancelAllWaits(); }

void StepTasks() {
    // Resumed coroutines may add wakes, so the loop works on a list of its own.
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
    // Older waits go back in front of those added during the loop, which keeps them in order of
    // creation.
    s_wakes.insert(s_wakes.begin(), std::make_move_iterator(kept.begin()), std::make_move_iterator(kept.end()));

    for (auto& action : TakePosted()) Guarded("posted action", action);
    CancelAbandoned();
}

Task<> NextFrame(CancelToken ct) { return AddWake({}, std::move(ct), 0, true); }

Task<> Delay(float seconds, CancelToken ct) { return AddWake({}, std::move(ct), seconds, false); }

Task<> DelayReal(float seconds, CancelToken ct) { return AddWake({}, std::move(ct), seconds, true); }

Task<> WaitUntil(Func<bool> ready, CancelToken ct) {
    // An exception from this first check goes straight to the caller; one from a later check ends
    // up in the task.
    if (!ct.IsCancelled() && ready()) return CompletedTask();
    return AddWake(std::move(ready), std::move(ct), 0, true);
}

Task<> CompletedTask() {
    CompletionSource<> s;
    s.TrySetResult();
    return s.Task();
}

void ForgetTask(Settled s, std::source_location where) { (void)Watch(std::move(s), where); }

// Waits for every task even after a failure. The failure thrown is the first in list order, not in
// time: if task 2 fails before task 1, that of task 1 is thrown.
Task<> WhenAll(std::vector<Task<>> tasks) {
    for (auto& t : tasks) co_await Settled(t);
    for (auto& t : tasks) t.Result();
}

Task<int> WhenAny(std::vector<Task<>> tasks) {
    struct FirstEnd {  // It leaves no waiter behind on the tasks that go on.
        const std::vector<Task<>>& tasks;
        std::coroutine_handle<> waiter = nullptr;

        bool await_ready() const { return std::ranges::any_of(tasks, &Task<>::IsDone); }

        void await_suspend(std::coroutine_handle<> h) {
            waiter = h;
            for (auto& task : tasks) task.State()->Then(h);
        }

        int await_resume() const {
            // Unhooks from the tasks that still run, or they would later resume a coroutine that
            // has moved on. The waiter is null if a task was done from the start. If several are
            // done, the lowest index wins.
            if (waiter)
                for (auto& task : tasks) task.State()->Unhook(waiter);
            return static_cast<int>(std::ranges::find_if(tasks, &Task<>::IsDone) - tasks.begin());
        }
    };

    // As this is a coroutine, the error is stored in the returned task.
    if (tasks.empty()) throw ArgumentError("WhenAny needs at least one task");
    co_return co_await FirstEnd{tasks};
}

Task<AsyncGate::Slot> AsyncGate::Enter(CancelToken ct) const {
    auto state = m_state;
    while (state->taken) {
        ct.ThrowIfCancelled();
        CompletionSource<> turn;
        state->waiting.push_back(turn);
        auto cancelled = ct.OnCancel([turn] { turn.TrySetCancelled(); });
        auto wait = turn.Task();
        // Settled lets the callback be disposed before Result throws for a cancelled turn.
        co_await Settled(wait);
        cancelled.Dispose();
        wait.Result();
    }
    ct.ThrowIfCancelled();
    state->taken = true;
    // The slot lives in the task's result until it is taken, so dropping an unread result frees
    // the gate too.
    co_return Slot([state] { Leave(state); });
}

void AsyncGate::Leave(Ref<State> state) {
    state->taken = false;
    // TrySetResult resumes the waiter inside the call, and the waiter sets taken, which ends the
    // loop. With [A, B] waiting and A cancelled, A leaves taken false and B gets its turn.
    while (!state->taken && !state->waiting.empty()) {
        auto next = state->waiting.front();
        state->waiting.erase(state->waiting.begin());
        next.TrySetResult();  // The call returns false for one that gave up meanwhile.
    }
}

void PostToMain(std::function<void()> action) {
    std::lock_guard lock(s_mutex);
    s_posted.push_back(std::move(action));
}

static Workers& TheWorkers() {
    static Workers workers(4);
    return workers;
}

void detail::StartBackground(std::function<void()> work, Action<> finish) {
    static uint64_t lastId = 0;
    // The finisher stays on the main thread and only its id travels, so the worker never touches
    // what it captured. Ids aren't reused after a reset, so late work can't trigger a newer
    // finisher.
    s_backgroundFinishers[++lastId] = std::move(finish);
    TheWorkers().Start([work = std::move(work), id = lastId] {
        work();
        PostToMain([id] {
            if (auto finisher = s_backgroundFinishers.extract(id)) finisher.mapped()();
        });
    });
}

}  // namespace game
