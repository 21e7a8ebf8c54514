// CustomIapBundleHandler: features that take over the bundles of what they sell, as passes and piggy banks do.
//   billing->CustomIapHandler()->ConnectHandler("pass-iap-handler", {{"pass_full"}, {this, &PassScreen::TakeAsync}});
#pragma once
#include "engine/core/OrderedMap.h"
#include "engine/core/Task.h"
#include "shared/Forward.h"

namespace game::bases {

class CustomIapBundleHandler : public Object {
public:
    struct ProductBundleHandler {
        std::vector<std::string> ProductIds;
        Func<Task<>, Ref<records::InventoryItemBundle>, CancelToken> BundleHandler;
    };

    // False when the id is taken: the handler that was there stays.
    bool ConnectHandler(const std::string& handlerId, ProductBundleHandler productHandler);
    void DisconnectHandler(const std::string& handlerId);
    // False when nobody wants the bundle: its buyer claims it as any other. Ends with the failure of its handler.
    Task<bool> HandleIapBundleAsync(Ref<records::InventoryItemBundle> itemBundle, CancelToken ct);

private:
    OrderedMap<std::string, ProductBundleHandler> m_bundleHandlers;
};

}  // namespace game::bases
