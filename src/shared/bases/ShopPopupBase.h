// ShopPopupBase: the shop, for code that only opens it.   ShopPopupBase::Open("out_of_coins", callback);
#pragma once
#include "framework/ui/popups/Banner.h"
#include "framework/ui/popups/CallbackPopups.h"

namespace game::bases {

class ShopPopupBase : public ui::GenericCallbackPopup {
public:
    // The callback runs when the shop closes. Null when there is no shop: nothing runs.
    static Ref<ShopPopupBase> Open(const std::string& landingScreen, Action<> callback);
    void Setup(const std::string& landingScreen, Action<> callback);
    virtual void SetLandingScreen(const std::string& landingScreen) = 0;  // The shop opens there.
};

class ResourceBarBase : public ui::Banner {};  // The bar at the top with the player's coins and lives.

}  // namespace game::bases
