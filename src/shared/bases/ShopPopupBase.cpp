/*
 * Shows the shop through the popup host, and sets it up only if the host returned one.
 */
#include "shared/bases/ShopPopupBase.h"

#include "engine/core/Game.h"
#include "framework/ui/popups/PopupHost.h"

namespace game::bases {

Ref<ShopPopupBase> ShopPopupBase::Open(const std::string& landingScreen, Action<> callback) {
    auto shop = ui::PopupHost::Show<ShopPopupBase>();
    if (shop) shop->Setup(landingScreen, std::move(callback));
    return shop;
}

void ShopPopupBase::Setup(const std::string& landingScreen, Action<> callback) {
    SetLandingScreen(landingScreen);
    // An empty callback is not added to the popup's list.
    if (callback) Callback().Add(std::move(callback));
}

}  // namespace game::bases
