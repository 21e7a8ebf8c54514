/*
 * Opens the pause popup on a click if CanPause agrees, which depends on the level's result, the
 * moves left and the active boosters.
 */
#include "core/hud/widgets/PauseButton.h"

#include "core/boosters/BoosterManager.h"
#include "core/boosters/powerups/PowerUpManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::hud {

void PauseButton::Describe(Fields& f) {
    f("m_tevikLevel", m_tevikLevel)("m_powerUpManager", m_powerUpManager);
    f.Operation("OnClick", this, &PauseButton::OnClick);
}

void PauseButton::OnClick() {
    if (!CanPause()) return;
    // Comes after the check, so that a refused click leaves the power-ups alone.
    if (m_powerUpManager) m_powerUpManager->CancelAll();
    ui::PopupHost::Show<contracts::IPausePopup>(
        {}, analytics::AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Pause"));
}

// The last move may still win or lose the level while its boosters go off.
bool PauseButton::CanPause() {
    if (m_tevikLevel->IsWon()) return false;
    auto& goals = m_tevikLevel->LevelGoals()->Progress();
    int movesLeft = goals ? goals->MovesLeft() : 0;
    // Two or more moves allow the pause and 0 forbids it, as does missing progress. Only with
    // exactly 1 left do the boosters decide.
    if (movesLeft != 1) return movesLeft > 0;
    auto& boosters = m_tevikLevel->Boosters();
    return !boosters || !boosters->HasActiveBoosters();
}

COMPONENT(PauseButton);

}  // namespace game::hud
