/*
 * Prepares the play popup for the player's current level. It starts in the loading state and
 * writes the number into both titles, then either loads the level info or, past the cached last
 * saga level, shows the error state.
 */
#include "shared/ui/popups/PlayLevelPopup.h"

#include "engine/core/Game.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::ui {

void PlayLevelPopup::Describe(Fields& f) {
    GenericPlayPopup::Describe(f);
    f("m_titleText", m_titleText)("m_hardTitleText", m_hardTitleText);
}

void PlayLevelPopup::SetInitialGoalState() {
    SetContentState(ContentState::Loading);
    int level = m_coreProgress->CurrentLevelNumber();
    ShowLevelNumber(level);
    // With a cached maximum of 100, level 100 loads and level 101 is an error.
    if (m_nimbraPeakManager->CachedMaxSagaLevel() < level)
        SetContentState(ContentState::Error);
    else
        LoadLevelInfo(-1, {});
}

void PlayLevelPopup::ShowLevelNumber(int number) {
    for (auto& title : {m_titleText, m_hardTitleText}) title->SetArgument("LevelNumber", number);
}

void PlayLevelPopup::SendLoadLevelEvent() { Signals::Send<contracts::LoadCoreLevelEvent>(); }

COMPONENT(PlayLevelPopup);

}  // namespace game::ui
