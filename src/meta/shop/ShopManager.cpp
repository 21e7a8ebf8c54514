/*
 * Loads the shop's configs from the fetched app config and looks up products in them. Init
 * subscribes to the fetch and Reset undoes it; each fetch writes to the shared config objects that
 * the getters read, so a lookup before the first fetch sees what they already hold.
 */
#include "meta/shop/ShopManager.h"

#include "engine/core/Game.h"
#include "framework/runtime/StartUp.h"
#include "shared/contracts/IOsprinServices.h"

namespace game::shop {

void ShopManager::Init() {
    // A repeated Init without a Reset between does not subscribe twice.
    if (!std::exchange(m_isInit, true))
        m_osprinServices->OnAppConfigFetched().Add(this, &ShopManager::OnAppConfigLoaded);
}

void ShopManager::Reset() {
    m_osprinServices->OnAppConfigFetched().Remove(this, &ShopManager::OnAppConfigLoaded);
    m_isInit = false;
}

void ShopManager::OnAppConfigLoaded() {
    // The two sections are independent, and a missing one leaves the earlier data in place.
    if (auto products = m_osprinServices->ConfigSection<records::ShopConfigData>("ShopConfigData"))
        m_shopConfig->SetData(*products);
    if (auto order = m_osprinServices->ConfigSection<records::ShopOrderConfigData>("ShopOrderConfigData"))
        m_shopOrderConfig->SetData(*order);
}

ShopManager::Products ShopManager::GetShopProducts(const std::vector<std::string>& bundleIds) const {
    Products products;
    for (auto& id : bundleIds) {
        bool isTileOfEvent = id.starts_with("event-");  // It is named after the event's bundle.
        // A missing product still takes its place as null, so results line up with bundleIds and
        // callers must check each entry.
        if (!products.emplace_back(GetProduct(id)) && !isTileOfEvent)
            LogError("Product with ID " + id + " not found in shop config.");
    }
    return products;
}

Ref<records::ShopProduct> ShopManager::GetProduct(const std::string& bundleId) const {
    return m_shopConfig->GetProduct(bundleId, /*isFree=*/false);
}

std::string ShopManager::GetBestValueProductName() const {
    // An empty name means that no product is to be marked.
    return m_shopOrderConfig->ShowMostValuable() ? m_shopOrderConfig->MostValuable() : "";
}

std::string ShopManager::GetPopularProductName() const {
    return m_shopOrderConfig->ShowPopular() ? m_shopOrderConfig->Popular() : "";
}

static void InstallShopManager(Container& c) { c.Single<ShopManager>(); }

INSTALLER("App", InstallShopManager);
START_UP(37, ShopManager);

}  // namespace game::shop
