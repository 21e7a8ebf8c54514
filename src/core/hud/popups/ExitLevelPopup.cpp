#include "core/hud/popups/ExitLevelPopup.h"

#include "core/hud/lossaversion/LossAversionFlowHandler.h"
#include "core/level/facade/CoreManager.h"
#include "engine/core/Game.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::hud {

void ExitLevelPopup::AskOrLeave(const Ref<level::CoreManager>& coreManager) {
    // The board goes on behind the popups, so the level may have been won meanwhile.
    auto isWon = [coreManager] {
        return coreManager->HasTevikLevelInstance() && coreManager->TevikLevelInstance()->IsWon();
    };
    Action<> leave = [coreManager, isWon] {
        if (!isWon()) coreManager->LevelFailed(/*firstEntry=*/true, records::Screens::pause);
    };
    if (isWon() || !coreManager->IsAttemptCounted() || !coreManager->ShouldShowLossAversion()) return leave();

    auto popup = ui::PopupHost::Show<ExitLevelPopup>();
    if (coreManager->IsRewardLevel()) return popup->WarnOfRewardLevel(leave);
    auto& flow = popup->LossAversionFlowHandler();
    flow->InitLossAversionFlow(coreManager->PlayerStats(), leave, coreManager->CurrentDifficultyLabel(),
                               records::LossAversionState::ExitLevel);
    popup->Callback().Add(flow, &hud::LossAversionFlowHandler::AdvanceState);
}

void ExitLevelPopup::WarnOfRewardLevel(Action<> leave) {
    Callback().Add([this, leave] {
        Close();
        leave();
    });
    m_lossAversionFlowHandler->ShowRewardLevelLossAversion();
}

void ExitLevelPopup::Describe(Fields& f) {
    ButtonCallbackPopup::Describe(f);
    f("m_lossAversionFlowHandler", m_lossAversionFlowHandler);
}

void ExitLevelPopup::OnAwake() {
    Signals::Connect<contracts::LevelCompleted>(this, &ExitLevelPopup::Close);
    ButtonCallbackPopup::OnAwake();
}

void ExitLevelPopup::OnDestroyed() {
    Signals::Disconnect<contracts::LevelCompleted>(this, &ExitLevelPopup::Close);
    ButtonCallbackPopup::OnDestroyed();
}

COMPONENT(ExitLevelPopup);

}  // namespace game::hud
