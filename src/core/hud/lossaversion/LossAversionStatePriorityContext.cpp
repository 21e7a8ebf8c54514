#include "core/hud/lossaversion/LossAversionStatePriorityContext.h"

#include "engine/core/Game.h"
#include "foundation/records/GameModes.h"
#include "shared/contracts/IGameMode.h"
#include "shared/parameters/LossAversionPriority.h"

namespace game::hud {

using contracts::IState;
using records::LossAversionState;

void LossAversionStatePriorityContext::Initialize() {
    RefreshStates();
    m_osprinService->OnAppConfigFetched().Add(this, &LossAversionStatePriorityContext::RefreshStates);
}

void LossAversionStatePriorityContext::RefreshStates() {
    // A section of another kind leaves the last good list in place.
    if (auto fetched = m_osprinService->LossAversionConfigData().As<records::LossAversionPriorityConfigData>())
        m_priorityConfig->SetData(*fetched);
    m_states.clear();
    int priority = 1;
    for (auto& name : m_priorityConfig->GetEventPriorityList()) {
        LossAversionState type;
        if (TryParseEnum(name, type) && type != LossAversionState::ExpertMode && AddState(type, priority)) ++priority;
    }
    if (!GetState(LossAversionState::OutOfMoves)) AddState(LossAversionState::OutOfMoves, 0);
    if (!GetState(LossAversionState::ExitLevel)) AddState(LossAversionState::ExitLevel, priority);
}

bool LossAversionStatePriorityContext::AddState(LossAversionState type, int priority) {
    auto state = TryCreate(type);
    if (!state) return false;  // The list names the states of all kinds of events, and a build may lack some kinds.
    state->SetPriority(priority);
    m_states.push_back(state);
    return true;
}

Ref<IState> LossAversionStatePriorityContext::TryCreate(LossAversionState type) const {
    return m_registered->Contains(type) ? m_factory->Create(type) : nullptr;
}

Ref<IState> LossAversionStatePriorityContext::GetState(LossAversionState type) const {
    auto found = std::ranges::find_if(m_states, [type](auto& state) { return state->State() == type; });
    return found == m_states.end() ? nullptr : *found;
}

void LossAversionStatePriorityContext::SetInitialState(LossAversionState initialState) {
    m_queuedStates.clear();
    if (auto& rules = m_gameModeService->Rules(); rules.LossAversionScope == records::LossAversionScope::OwnModeOnly)
        return SetOwnModeOnlyState(rules.OwnLossAversionState, initialState);
    if (m_states.empty()) {
        LogError("SetInitialState: m_states is not initialized. App config may not be loaded yet.");
        m_currentState = m_factory->Create(initialState);
        return;
    }

    bool isExit = initialState == LossAversionState::ExitLevel;
    m_currentState = GetState(initialState);
    std::ranges::stable_sort(m_states, contracts::StatePriorityComparer());
    if (!m_currentState || isExit) m_currentState = m_states.front();
    auto otherFlow = isExit ? LossAversionState::OutOfMoves : LossAversionState::ExitLevel;
    std::copy_if(std::find(m_states.begin(), m_states.end(), m_currentState) + 1, m_states.end(),
                 std::back_inserter(m_queuedStates), [otherFlow](auto& state) { return state->State() != otherFlow; });
    if (isExit && m_currentState->State() == LossAversionState::OutOfMoves) GetNext(/*ensureExitLevelIsShown=*/true);
}

void LossAversionStatePriorityContext::SetOwnModeOnlyState(LossAversionState ownState, LossAversionState initialState) {
    m_currentState = GetState(ownState);
    if (!m_currentState) m_currentState = TryCreate(ownState);
    if (!m_currentState || !m_currentState->CanBeShown()) m_currentState = m_factory->Create(initialState);
}

Ref<IState> LossAversionStatePriorityContext::GetNext(bool ensureExitLevelIsShown) {
    while (!m_queuedStates.empty()) {
        auto state = m_queuedStates.front();
        m_queuedStates.pop_front();
        if (!state->CanBeShown() || state->Priority() > std::ssize(m_states)) continue;
        // The list may rank a state once for each flow, but no flow shows it twice.
        std::erase_if(m_queuedStates, [&](auto& other) { return other->State() == state->State(); });
        if (!ensureExitLevelIsShown || state->State() != LossAversionState::End) return m_currentState = state;
        m_queuedStates.clear();
        return m_currentState = m_factory->Create(LossAversionState::ExitLevel);
    }
    return m_currentState = m_factory->Create(LossAversionState::End);
}

void LossAversionStatePriorityContext::SetRefEventsShownList(const Ref<EventsShown>& eventsShownRef) {
    for (auto& state : m_states)
        if (auto progress = state.As<LossAversionStateEventProgress>()) progress->UpdateEventsShown(eventsShownRef);
}

static void InstallLossAversionPriorityContext(Container& c) {
    using Config = records::LossAversionPriorityConfig;
    c.TransientFrom<Config, contracts::ILossAversionPriority>(
        [](Container&) { return Assets::Get<Config>("config/LossAversionPriority"); });
    c.Single<LossAversionStatePriorityContext, ILossAversionStatePriorityContext>();
}

INSTALLER("App", InstallLossAversionPriorityContext);

}  // namespace game::hud
