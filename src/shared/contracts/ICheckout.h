// The one way to sell something. It has the player confirm the purchase where a law demands that, sends the waiting
// operations to the server, opens the platform's store, and tells the player how it ended.
//   m_checkout->Buy({.product = m_payments->GetProduct(id), .landingScreen = "pig", .successCallback = onBought});
// Views of the shop and of events call ShopViewBase::TryPurchase, which leads here and closes the view afterwards.
// What costs coins is confirmed here too, and then bought through the inventory:
//   m_checkout->Confirm(New<services::PreLevelBoosterModel>(onAnswer, "out_of_power_ups", id, 3, "900", 0));
#pragma once
#include <map>

#include "engine/core/Delegate.h"
#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"

namespace game::bases {
class PrePurchasePopupModelBase;
}  // namespace game::bases

namespace game::contracts {

struct StorePurchase {
    using Confirmation = Ref<bases::PrePurchasePopupModelBase>;

    Ref<bases::OsprinProductWrapper> product{};
    std::string landingScreen{};  // Where it is sold, for analytics.
    Func<Confirmation, Action<bool>>
        confirmation{};             // Makes what is shown for it. By default it is the shop's product.
    Action<> openCallback{};        // The store is about to open.
    Action<> successCallback{};     // It is delivered, or on its way.
    Action<bool> closedCallback{};  // It ends every purchase, even an unconfirmed one, and tells whether it completed.
    Parameters additionalAnalytics{};
    std::map<std::string, std::string> purchaseMetaData{};  // For the server, such as "event_id".
    Action<> closeView{};                                   // Closes what it was sold in, once it is bought.
    bool useRuskWaitingSpinner = false;
};

class ICheckout {
public:
    virtual ~ICheckout() = default;
    virtual void Buy(StorePurchase purchase) = 0;  // During another purchase it does nothing but end.
    // Where no law applies, it confirms at once. While the player is being asked, a second question is dropped.
    virtual void Confirm(const StorePurchase::Confirmation& model) = 0;
};

}  // namespace game::contracts
