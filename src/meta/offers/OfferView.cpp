// OfferView: the shop view through which the popup or banner on its object buys.
#include "engine/scene/Entity.h"
#include "framework/ui/popups/Popup.h"
#include "meta/offers/IOfferStore.h"
#include "meta/shop/ShopViewBase.h"

namespace game::offers {

class OfferView : public shop::ShopViewBase, public IOfferView {
public:
    void OnStart() override {
        WaitForInitialization([] {}, /*showSpinner=*/false);
    }

    void CloseShop() override { Owner()->FindInParents<ui::Popup>()->Close(); }

    std::string GetLandingScreen() const override { return LandingScreen(); }

    void SetLandingScreen(const std::string& landingScreen) override { ShopViewBase::SetLandingScreen(landingScreen); }

    void Buy(contracts::StorePurchase purchase) override { TryPurchase(std::move(purchase)); }
};

COMPONENT(OfferView);

}  // namespace game::offers
