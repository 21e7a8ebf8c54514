// RoutineRunner: an object that lives for the whole run and hosts routines. It also steps those that run on a clock of
// the TimeManager, which slow down, stand still and go on with it. They are started by RoutineExtensions.
#pragma once
#include "framework/runtime/TimeManager.h"

namespace game::runtime {

class ClockRoutine {
public:
    ClockRoutine(Ref<Entity> host, Routine body, Ref<TimeManager::Clock> clock, std::string id);

    const Ref<Entity>& Host() const { return m_host; }  // The routine ends with this object.

    const std::string& Id() const { return m_id; }  // It can be stopped by this name, if it has one.

    const Ref<TimeManager::Clock>& Clock() const { return m_clock; }

    Ref<ClockRoutine> Parent() const { return m_parent.Lock(); }  // The routine that started it, if it exists.

    int YieldCount() const { return m_yieldCount; }  // Counts the frames in which it was resumed.

    bool IsFinished() const { return m_isFinished; }

    void Stop();

private:
    friend class RoutineRunner;
    void Step();
    std::string Trace() const;
    Ref<Entity> m_host;
    Routine m_body;
    Ref<TimeManager::Clock> m_clock;
    std::string m_id;
    Weak<ClockRoutine> m_parent;
    int m_yieldCount = 0;
    bool m_isFinished = false, m_stepping = false;
};

class RoutineRunner : public SingletonSceneBehaviour<RoutineRunner, SingletonScopeGame> {
public:
    void OnAwake() override;
    void OnUpdate() override;

    // They are in the order of their start.
    const std::vector<Ref<ClockRoutine>>& Routines() const { return m_routines; }

    const Ref<ClockRoutine>& Current() const { return m_currentRoutine; }  // It is taking a step now.

    void Run(const Ref<ClockRoutine>& routine);  // Its first step is taken in the call.
    bool Stop(const Ref<ClockRoutine>& routine);
    bool Stop(const Ref<Entity>& host, const std::string& id);     // Stops the first one with that name.
    void StopAll(const Ref<Entity>& host, const std::string& id);  // "": all of the host

    Actions<const Ref<ClockRoutine>&> RoutineStarted, RoutineFinished, RoutineStopped;

    static std::string GetStack(const Ref<ClockRoutine>& routine);
    void PrintState() const;  // Writes to the developers' log.
    void PrintStack() const;

private:
    bool UpdateRoutine(const Ref<ClockRoutine>& routine);  // Returns true if it has finished.
    std::vector<Ref<ClockRoutine>> m_routines;
    Ref<ClockRoutine> m_currentRoutine;
};

}  // namespace game::runtime
