// The button beside a coin counter that explains the balance, in countries whose law asks for it.
#pragma once
#include <string>

#include "engine/core/Ref.h"
#include "shared/Forward.h"

namespace game::ui {

// Shows the button only where the law applies. The button may be null.
void SetupCoinInfoButton(const Ref<Button>& button, const Ref<contracts::IServicePaymentActProvider>& paymentAct,
                         const std::string& triggerPlace);

}  // namespace game::ui
