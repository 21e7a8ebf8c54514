#include "shared/bases/CustomIapBundleHandler.h"

#include "engine/core/Game.h"
#include "foundation/records/Items.h"

namespace game::bases {

bool CustomIapBundleHandler::ConnectHandler(const std::string& handlerId, ProductBundleHandler productHandler) {
    return m_bundleHandlers.TryAdd(handlerId, std::move(productHandler));
}

void CustomIapBundleHandler::DisconnectHandler(const std::string& handlerId) { m_bundleHandlers.Remove(handlerId); }

Task<bool> CustomIapBundleHandler::HandleIapBundleAsync(Ref<records::InventoryItemBundle> itemBundle, CancelToken ct) {
    const std::string& product = itemBundle->SourceData;
    if (product.empty()) co_return false;
    for (auto& [id, handler] : m_bundleHandlers) {
        if (!handler.BundleHandler || std::ranges::find(handler.ProductIds, product) == handler.ProductIds.end())
            continue;
        auto handle = handler.BundleHandler;  // Its feature may disconnect meanwhile.
        co_await handle(itemBundle, ct);
        co_return true;
    }
    co_return false;
}

}  // namespace game::bases
