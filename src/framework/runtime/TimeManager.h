// TimeManager: named clocks beside the game's own time. A clock runs at its own scale times those of all clocks above
// it, and stands while one of them is paused; so do the routines on it.
//   auto clock = TimeManager::Instance()->NewClock("Board");   clock->SetTimeScale(0.5f);
#pragma once
#include "framework/runtime/Singleton.h"

namespace game::runtime {

class TimeManager : public SingletonSceneBehaviour<TimeManager, SingletonScopeGame> {
public:
    class Clock {
    public:
        explicit Clock(std::string name, Ref<Clock> parent = nullptr)
            : m_name(std::move(name)), m_parent(std::move(parent)) {}

        const std::string& Name() const { return m_name; }

        const Ref<Clock>& Parent() const { return m_parent; }

        float Dt() const { return m_dt; }  // The seconds of this frame.

        double Time() const { return m_time; }  // In seconds since it was made.

        // From the next frame on.
        float TimeScale() const { return m_timeScale; }

        void SetTimeScale(float scale) { m_timeScale = scale; }

        bool IsPaused() const { return m_isPaused; }  // Its parents may be paused even if it is not.

        void SetIsPaused(bool paused) { m_isPaused = paused; }

        void Update(float dt);
        float GetCumulativeTimeScale(bool& isPaused) const;  // Includes its parents. It is 0 if one of them is paused.
        std::string StateText() const;

    private:
        std::string m_name;
        Ref<Clock> m_parent;
        float m_dt = 0, m_timeScale = 1;
        double m_time = 0;
        bool m_isPaused = false;
    };

    void OnAwake() override;
    void OnUpdate() override;

    const Ref<Clock>& DefaultClock() const { return m_defaultClock; }

    const std::vector<Ref<Clock>>& Clocks() const { return m_clocks; }  // They are in the order of their making.

    Ref<Clock> NewClock(const std::string& name, const Ref<Clock>& parent = nullptr);  // It exists until the game ends.
    void PrintState() const;                                                           // Writes to the developers' log.

private:
    std::vector<Ref<Clock>> m_clocks;
    Ref<Clock> m_defaultClock;
};

}  // namespace game::runtime
