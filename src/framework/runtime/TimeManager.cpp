#include "framework/runtime/TimeManager.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "framework/runtime/Debug.h"

namespace game::runtime {

void TimeManager::Clock::Update(float dt) {
    bool isPaused;
    m_dt = dt * GetCumulativeTimeScale(isPaused);
    m_time += m_dt;
}

float TimeManager::Clock::GetCumulativeTimeScale(bool& isPaused) const {
    isPaused = false;
    float scale = 1;
    for (auto* clock = this; clock; clock = clock->m_parent.Get()) {
        isPaused |= clock->m_isPaused;
        scale *= clock->m_timeScale;
    }
    return isPaused ? 0 : scale;
}

std::string TimeManager::Clock::StateText() const {
    return fmt::format("{} - Paused: {} - Time scale: {}", m_name, m_isPaused ? "True" : "False", m_timeScale);
}

void TimeManager::OnAwake() {
    SingletonSceneBehaviour::OnAwake();
    m_defaultClock = NewClock("Default");
    RegisterHighPriorityUpdate();  // It comes before all that need these clocks.
}

void TimeManager::OnUpdate() {
    for (auto& clock : m_clocks) clock->Update(game::Time::Delta());
}

Ref<TimeManager::Clock> TimeManager::NewClock(const std::string& name, const Ref<Clock>& parent) {
    return m_clocks.emplace_back(New<Clock>(name, parent));
}

void TimeManager::PrintState() const {
    std::string state;
    for (auto& clock : m_clocks) state += "Clock " + clock->StateText() + "\n";
    CHEATS_ONLY(Debug::Log(state));
}

COMPONENT(TimeManager);

}  // namespace game::runtime
