#include "core/hud/popups/ExitLevelPopup.h"

#include "core/hud/lossaversion/LossAversionFlowHandler.h"
#include "core/level/facade/CoreManager.h"
#include "core/level/facade/LevelLostFlow.h"
#include "core/level/facade/OutOfMovesFlow.h"
#include "engine/core/Game.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::hud {

void ExitLevelPopup::AskOrLeave(Container& services) {
    auto coreManager = services.Resolve<level::CoreManager>();
    // The board goes on behind the popups, so the level may have been won meanwhile.
    auto isWon = [coreManager] {
        return coreManager->HasTevikLevelInstance() && coreManager->TevikLevelInstance()->IsWon();
    };
    Action<> leave = [lost = services.Resolve<level::LevelLostFlow>(), isWon] {
        if (!isWon()) lost->LevelFailed(/*firstEntry=*/true, records::Screens::pause);
    };
    if (isWon() || !coreManager->IsAttemptCounted() ||
        !services.Resolve<level::OutOfMovesFlow>()->ShouldShowLossAversion())
        return leave();

    auto popup = ui::PopupHost::Show<ExitLevelPopup>();
    if (coreManager->IsRewardLevel()) return popup->WarnOfRewardLevel(leave);
    auto& flow = popup->LossAversionFlowHandler();
    flow->InitLossAversionFlow(services.Resolve<contracts::IPlayerStatistics>(), leave,
                               coreManager->CurrentDifficultyLabel(), records::LossAversionState::ExitLevel);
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
