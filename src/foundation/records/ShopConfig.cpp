#include "foundation/records/ShopConfig.h"

#include "engine/core/Game.h"

namespace game::records {

static bool IsEnvelope(const BundleItem& item) { return item.type == ItemType::Envelope; }

void ShopProduct::Describe(Fields& f) {
    f("productId", productId)("name", name)("showCoinBonusAsAbsoluteValue", showCoinBonusAsAbsoluteValue);
    f("itemBackgroundId", itemBackgroundId)("bundleItems", bundleItems);
}

bool ShopProduct::IsEnvelopeOnly() const {
    return !bundleItems.empty() && std::ranges::all_of(bundleItems, IsEnvelope);
}

bool ShopProduct::ContainsEnvelopeAndOtherItems() const {
    return !IsEnvelopeOnly() && std::ranges::any_of(bundleItems, IsEnvelope);
}

bool ShopProduct::HasInvalidEnvelopeConfig() const {
    if (!ContainsEnvelopeAndOtherItems()) return false;
    auto& first = std::ranges::find_if(bundleItems, IsEnvelope)->itemID;
    return std::ranges::any_of(bundleItems, [&](auto& item) { return IsEnvelope(item) && item.itemID != first; });
}

std::vector<InventoryItemStacked> ShopProduct::Items() const {
    std::vector<InventoryItemStacked> items;
    for (auto& item : bundleItems) items.push_back(item.Stacked());
    return items;
}

const ShopProduct* ShopConfigData::Find(std::string_view productId, bool isFree) const {
    auto& products = isFree ? FreeProducts : Products;
    auto found = std::ranges::find(products, productId, &ShopProduct::productId);
    return productId.empty() || found == products.end() ? nullptr : &*found;
}

Ref<ShopProduct> ShopConfig::GetProduct(std::string_view productId, bool isFree) const {
    auto product = m_data.Find(productId, isFree);
    return product ? New<ShopProduct>(*product) : nullptr;
}

std::string ShopConfig::GetProductCategory(std::string_view productId) const {
    auto product = m_data.Find(productId, /*isFree=*/false);
    if (!product) return "unknown";
    return product->bundleItems.size() == 1 ? "coins" : "bundle";
}

void ShopOrderConfigData::Describe(Fields& f) {
    f("ID", ID)("showPopular", showPopular)("showMostValuable", showMostValuable)("popular", popular);
    f("mostValuable", mostValuable)("highlightedBundles", highlightedBundles)("visibleBundles", visibleBundles);
    f("showLinkedBaseBundles", showLinkedBaseBundles)("linkedBaseBundles", linkedBaseBundles);
}

void ShopProductInFailScreenConfigData::Describe(Fields& f) {
    f("ID", ID)("ProductID", ProductID)("CooldownSeconds", CooldownSeconds);
    f("ShowOnlyIfCoinsBelow", ShowOnlyIfCoinsBelow)("ShowOnlyIfAnyBoosterBelow", ShowOnlyIfAnyBoosterBelow);
    f("ShowOnlyIfAnyPowerupBelow", ShowOnlyIfAnyPowerupBelow)("CoinIconIndex", CoinIconIndex)("Priority", Priority);
}

void ExpertModeConfigData::Describe(Fields& f) {
    f("ID", ID)("ExpertModeWhitelist", ExpertModeWhitelist);
    f("ExpertModeShopProductInFailScreenData", ExpertModeShopProductInFailScreenData);
}

CONFIG_ASSET(ShopConfig);
CONFIG_ASSET(ShopOrderConfig);
CONFIG_ASSET(ShopProductInFailScreenConfig);
CONFIG_ASSET(ExpertModeConfig);

template <class Asset> static void BindAsset(Container& c, const char* path) {
    c.TransientFrom<Asset>([path](Container&) { return Assets::Get<Asset>(path); });
}

static void InstallShopConfigs(Container& c) {
    BindAsset<ShopConfig>(c, "config/ShopConfig");
    BindAsset<ShopOrderConfig>(c, "config/ShopOrderConfig");
    BindAsset<ShopProductInFailScreenConfig>(c, "config/ShopProductInFailScreenConfig");
    BindAsset<ExpertModeConfig>(c, "config/ExpertModeConfig");
}

INSTALLER("App", InstallShopConfigs);

}  // namespace game::records
