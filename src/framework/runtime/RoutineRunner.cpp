/*
 * Keeps the clock routines in a list and gives each a step per update, unless its clock is paused.
 * Run, Stop and the update pass share this list and the current routine, through which waits find
 * their clock and new routines their parent. Routines that end by themselves are reported by
 * RoutineFinished, those removed through Stop by RoutineStopped.
 */
#include "framework/runtime/RoutineRunner.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "framework/runtime/Debug.h"

namespace game::runtime {

ClockRoutine::ClockRoutine(Ref<Entity> host, Routine body, Ref<TimeManager::Clock> clock, std::string id)
    : m_host(std::move(host)), m_body(std::move(body)), m_clock(std::move(clock)), m_id(std::move(id)) {}

void ClockRoutine::Stop() {
    m_isFinished = true;
    // A routine may stop itself during its step. Its body is then still executing and must not be
    // destroyed, so Step releases it afterwards.
    if (!m_stepping) m_body = {};
}

void ClockRoutine::Step() {
    // This comes before the test for a pause, so a routine whose host is gone ends even on a
    // paused clock.
    if (!m_host) return Stop();
    if (m_clock->IsPaused()) return;
    m_stepping = true;
    ++m_yieldCount;
    // A cancelled routine ends silently, any other exception is logged. None gets out, so the
    // remaining routines still have their steps.
    try {
        if (!m_body.Step()) m_isFinished = true;
    } catch (const CancelledError&) { m_isFinished = true; } catch (...) {
        m_isFinished = true;
        LogError("Coroutine exception: " + Describe(std::current_exception()) + "\n\n" + m_id +
                 "\n\nCoroutine trace:\n" + Trace());
    }
    m_stepping = false;
    if (m_isFinished) m_body = {};
}

std::string ClockRoutine::Trace() const {
    auto parent = Parent();
    return "  " + (m_host ? m_host->Path() : "") + ": " + m_id + "\n" + (parent ? parent->Trace() : "");
}

void RoutineRunner::OnAwake() {
    SingletonSceneBehaviour::OnAwake();
    RegisterUpdate();
}

void RoutineRunner::OnUpdate() {
    std::vector<Ref<ClockRoutine>> finished;
    // The index and the size read anew allow for routines appended during the pass, which may move
    // the storage. Finished ones are removed after the loop, so their removal shifts no index.
    for (std::size_t i = 0; i < m_routines.size(); ++i)  // A step may start and stop others.
        if (auto routine = m_routines[i]; UpdateRoutine(routine)) finished.push_back(routine);
    for (auto& routine : finished) std::erase(m_routines, routine);
}

bool RoutineRunner::UpdateRoutine(const Ref<ClockRoutine>& routine) {
    if (!routine->IsFinished()) {
        // Steps can nest: if A starts B, B is current during its first step, and then A must be
        // current again.
        auto outer = std::exchange(m_currentRoutine, routine);
        routine->Step();
        m_currentRoutine = outer;
        if (!routine->IsFinished()) return false;
    }
    RoutineFinished(routine);
    return true;
}

void RoutineRunner::Run(const Ref<ClockRoutine>& routine) {
    // Whichever routine is taking a step now is the one that starts this one; outside a step the
    // parent is null.
    routine->m_parent = m_currentRoutine;
    m_routines.push_back(routine);
    RoutineStarted(routine);
    if (UpdateRoutine(routine)) std::erase(m_routines, routine);
}

bool RoutineRunner::Stop(const Ref<ClockRoutine>& routine) {
    if (std::erase(m_routines, routine) == 0) return false;
    routine->Stop();
    RoutineStopped(routine);
    return true;
}

bool RoutineRunner::Stop(const Ref<Entity>& host, const std::string& id) {
    // Stop erases from the list, so it gets a reference of its own instead of one into the list's
    // storage.
    for (auto& routine : m_routines)
        if (routine->Id() == id && routine->Host() == host) return Stop(Ref<ClockRoutine>(routine));
    return false;
}

void RoutineRunner::StopAll(const Ref<Entity>& host, const std::string& id) {
    // Each Stop changes the list, so a copy is walked, from the latest started to the earliest.
    auto all = m_routines;
    for (auto routine = all.rbegin(); routine != all.rend(); ++routine)
        if ((*routine)->Host() == host && (id.empty() || (*routine)->Id() == id)) Stop(*routine);
}

std::string RoutineRunner::GetStack(const Ref<ClockRoutine>& routine) {
    std::string stack = fmt::format("Yield #{}\n", routine->YieldCount());
    for (auto at = routine; at; at = at->Parent()) stack += at->Id() + "\n";
    return stack;
}

void RoutineRunner::PrintStack() const {
    if (m_currentRoutine) CHEATS_ONLY(Debug::Log(GetStack(m_currentRoutine)));
}

void RoutineRunner::PrintState() const {
    std::string state;
    for (std::size_t i = 0; i < m_routines.size(); ++i) {
        auto& r = m_routines[i];
        state +=
            fmt::format("INDEX: {}\n{}\n\nSTACK\n{}CLOCK {}\n\n", i, r->Id(), GetStack(r), r->Clock()->StateText());
    }
    CHEATS_ONLY(Debug::Log(state));
}

COMPONENT(RoutineRunner);

}  // namespace game::runtime
