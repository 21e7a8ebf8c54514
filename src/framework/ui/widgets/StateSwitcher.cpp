#include "framework/ui/widgets/StateSwitcher.h"

#include "engine/core/Game.h"

namespace game::ui {

void CompositeStateSwitcher::Describe(Fields& f) {
    f("stateChangers", m_stateChangers);
    f.Operation("ChangeState", this, &CompositeStateSwitcher::ChangeState);
}

void CompositeStateSwitcher::ChangeState(const std::string& state) {
    if (m_currentState == state) return;
    bool complete = true;
    for (auto& changer : m_stateChangers) {
        if (!changer)
            LogError("[CompositeStateSwitcher] Empty state changer slot on '" + Owner()->Name() + "'");
        else if (!changer->ChangeState(state))
            LogError("[CompositeStateSwitcher] No state '" + state + "' found in '" + changer->Class().Name() +
                     "' on '" + changer->Owner()->Name() + "'");
        else
            continue;
        complete = false;
    }
    if (complete) m_currentState = state;
}

const std::vector<std::string>& CompositeStateSwitcher::States() {
    if (m_statesCache.empty()) UpdateStates();
    return m_statesCache;
}

std::vector<std::string> CompositeStateSwitcher::GetStates() const {
    std::vector<std::string> states;
    for (auto& changer : m_stateChangers)
        if (changer)
            for (auto* container : changer->StateContainers())
                for (auto& name : container->GetStateNames())
                    if (!std::ranges::count(states, name)) states.push_back(name);
    return states;
}

COMPONENT(CompositeStateSwitcher);

}  // namespace game::ui
