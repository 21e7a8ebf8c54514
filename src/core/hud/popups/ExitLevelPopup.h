// ExitLevelPopup: shows what quitting a level would cost. Its button goes on, and closing it returns to the level.
#pragma once
#include "framework/ui/popups/CallbackPopups.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::hud {

class LossAversionFlowHandler;

class ExitLevelPopup : public ui::ButtonCallbackPopup, public contracts::IExitLevelPopup {
public:
    // Leaves the level at once if that costs nothing, and otherwise shows this popup.
    static void AskOrLeave(Container& services);

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;

    const Ref<hud::LossAversionFlowHandler>& LossAversionFlowHandler() const { return m_lossAversionFlowHandler; }

private:
    void WarnOfRewardLevel(Action<> leave);

    Ref<hud::LossAversionFlowHandler> m_lossAversionFlowHandler;
};

}  // namespace game::hud
