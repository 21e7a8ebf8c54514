/*
 * Decides whether a transition shows a tutorial tip, and which one. Setup gets a state name for
 * the current level and source from FindStateName, turns it into an enum value and switches the
 * widget to it. Its result tells CloudTransitionPopup whether the tip takes the place of the
 * moving wall.
 */
#include "shared/ui/popups/CloudTransitionPopupTutorialHandler.h"

#include "engine/core/Game.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "shared/contracts/IInventory.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::ui {

using records::TransitionSource;

void CloudTransitionPopupTutorialHandler::Describe(Fields& f) { f("m_stateSwitcher", m_stateSwitcher); }

bool CloudTransitionPopupTutorialHandler::Setup(TransitionSource source) {
    auto state = LoadingTutorialState::None;
    auto name = FindStateName(source);
    // An empty name means no tip and is not an error. A name that fails the parse or the lookup is
    // logged, and the state is reset in case the parse has changed it.
    if (!name.empty() && !(TryParseEnum(name, state) && EnumOf(state).Find(Bits(state)))) {
        LogError("Failed to parse tutorial state: " + name + ", setting it as None");
        state = LoadingTutorialState::None;
    }
    bool hasTip = state != LoadingTutorialState::None;
    OwnerPtr()->SetActive(hasTip);
    if (hasTip) m_stateSwitcher->ChangeState(ToString(state));
    return hasTip;
}

std::string CloudTransitionPopupTutorialHandler::FindStateName(TransitionSource source) {
    if (!m_gameParameters || !m_coreProgress) return "";
    // After a win the progress has already moved on to the next level.
    int level = m_coreProgress->CurrentLevelNumber() - (source == TransitionSource::LevelComplete ? 1 : 0);
    auto data = m_gameParameters->Data();
    // After a win on level 12 the current level is 13, so the entry for 12 is sought. The first
    // match counts.
    auto entry = std::ranges::find(data->LoadingTutorials, level, &parameters::TransitionScreenTutorial::LevelNumber);
    if (entry == data->LoadingTutorials.end()) return "";
    switch (source) {
        case TransitionSource::Meta: return entry->EnterFromMeta;
        case TransitionSource::Retry: return entry->RetryLevel;
        case TransitionSource::Quit: return entry->QuitLevel;
        case TransitionSource::LevelComplete: return entry->CompleteLevel;
        default: return "";
    }
}

COMPONENT(CloudTransitionPopupTutorialHandler);

}  // namespace game::ui
