/*
 * Steps coroutines frame by frame. Launch puts a routine into a shared record, takes its first
 * step at once and lists it in s_running if it has not ended. The two step functions then walk
 * that list, each taking the routines whose current wait belongs to its part of the frame. The
 * stopped flag marks a record as finished, and the end of a pass removes such records.
 */
#include "engine/core/Routine.h"

#include "engine/core/Statics.h"
#include "engine/core/Time.h"

namespace game {
namespace {
std::vector<Ref<RunningRoutine>> s_running;  // They are in the order of their start.
constexpr double ROUNDING = 1e-6;            // Ten frames of 0.1 s must make a second.
}  // namespace

void Seconds::Begin(WaitState& s) { s.until = Time::Now() + length; }

bool Seconds::Done(WaitState& s) { return Time::Now() + ROUNDING >= s.until; }

void RealSeconds::Begin(WaitState& s) { s.until = Time::Unscaled() + length; }

bool RealSeconds::Done(WaitState& s) { return Time::Unscaled() + ROUNDING >= s.until; }

bool Routine::Step() {
    if (!m_frame || m_frame.done()) return false;
    auto& p = m_frame.promise();
    if (p.wait && !p.wait->Done(p.state)) return true;
    // Cleared before resuming, because the wait object may die as the coroutine goes on, and the
    // next co_await stores its own.
    p.wait = nullptr;
    m_frame.resume();
    if (p.error) std::rethrow_exception(std::exchange(p.error, {}));
    return !m_frame.done();
}

bool Routine::Done(WaitState&) {
    try {
        return !Step();
    } catch (...) {
        // The failure is kept and the wait counts as over, so that await_resume can rethrow it
        // inside the awaiting routine.
        m_failure = std::current_exception();
        return true;
    }
}

bool Routine::AtEndOfFrame() const {
    // An awaited routine is itself a wait, so this asks down the chain to the innermost one.
    return m_frame && !m_frame.done() && m_frame.promise().wait && m_frame.promise().wait->AtEndOfFrame();
}

void RunningRoutine::Stop() {
    stopped = true;
    // A coroutine must not be destroyed while it runs; StepOne does it after the step.
    if (!stepping) routine = {};
}

static void StepOne(RunningRoutine& r) {
    if (r.stopped || r.stepping) return;
    r.stepping = true;
    r.lastFrame = Time::Frame();
    if (!Guarded(r.owner.c_str(), [&] {
            if (!r.routine.Step()) r.stopped = true;
        }))
        r.stopped = true;
    r.stepping = false;
    if (r.stopped) r.routine = {};
}

static RoutineHandle Launch(Routine routine, const std::string& owner, std::vector<Ref<RunningRoutine>>* own) {
    auto r = New<RunningRoutine>();
    if (own) own->push_back(r);  // It is added before its first step, which may stop them all.
    r->routine = std::move(routine);
    r->owner = owner;
    StepOne(*r);
    if (!r->stopped) s_running.push_back(r);
    return RoutineHandle(r);
}

RoutineHandle StartRoutine(Routine routine) { return Launch(std::move(routine), "routine", nullptr); }

RoutineHandle RoutineHost::Start(Routine routine, const std::string& owner) {
    // Drops ended routines, so the list does not grow with each start.
    std::erase_if(m_own, [](const auto& r) { return r->stopped; });
    return Launch(std::move(routine), owner, &m_own);
}

void RoutineHost::StopAllRoutines() {
    // The list is emptied first, since destroying a coroutine runs destructors that may reach this
    // host again.
    for (auto& r : std::exchange(m_own, {})) r->Stop();
}

static void StepWhere(bool endOfFrame) {
    // An index survives the reallocation that a start during a step can cause; an iterator would
    // not.
    for (std::size_t i = 0; i < s_running.size(); ++i) {  // Routines that started meanwhile have had their step.
        auto r = s_running[i];
        if (r->stopped || r->stepping || r->routine.AtEndOfFrame() != endOfFrame) continue;
        // Each pass has its own mark. A routine stepped in frame 7 that then awaits EndOfFrame may
        // step again after drawing in frame 7, but neither pass steps it twice.
        if (endOfFrame ? r->lastEndOfFrame == Time::Frame() : r->lastFrame == Time::Frame()) continue;
        if (endOfFrame) r->lastEndOfFrame = Time::Frame();
        StepOne(*r);
    }
    std::erase_if(s_running, [](const auto& r) { return r->stopped; });
}

void StepRoutines() { StepWhere(false); }

void StepEndOfFrameRoutines() { StepWhere(true); }

STATIC_RESET(EndRoutines) {
    for (auto& r : std::exchange(s_running, {})) r->Stop();
}

}  // namespace game
