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

        float Dt() const { return m_dt; }  // seconds of this frame

        double Time() const { return m_time; }  // since it was made

        // From the next frame on.
        float TimeScale() const { return m_timeScale; }

        void SetTimeScale(float scale) { m_timeScale = scale; }

        bool IsPaused() const { return m_isPaused; }  // itself, whatever those above it do

        void SetIsPaused(bool paused) { m_isPaused = paused; }

        void Update(float dt);
        float GetCumulativeTimeScale(bool& isPaused) const;  // with all above it; 0 while one is paused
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

    const std::vector<Ref<Clock>>& Clocks() const { return m_clocks; }  // in the order they were made

    Ref<Clock> NewClock(const std::string& name, const Ref<Clock>& parent = nullptr);  // stays for the whole run
    void PrintState() const;                                                           // to the developers' log

private:
    std::vector<Ref<Clock>> m_clocks;
    Ref<Clock> m_defaultClock;
};

}  // namespace game::runtime
