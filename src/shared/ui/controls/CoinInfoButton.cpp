#include "shared/ui/controls/CoinInfoButton.h"

#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "shared/contracts/IPlatformServices.h"

namespace game::ui {

void SetupCoinInfoButton(const Ref<Button>& button, const Ref<contracts::IServicePaymentActProvider>& paymentAct,
                         const std::string& triggerPlace) {
    if (!button) return;
    bool applies = paymentAct->IsServicePaymentActEnabled();
    button->Owner()->SetActive(applies);
    button->OnClick().Clear();
    if (applies) button->OnClick().Add([paymentAct, triggerPlace] { paymentAct->ShowCoinBalancePopup(triggerPlace); });
}

}  // namespace game::ui
