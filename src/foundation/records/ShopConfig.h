// The shop's products, their order, and the product that the level-fail screen may offer.
#pragma once
#include "foundation/records/Items.h"
#include "framework/runtime/Config.h"

namespace game::records {

struct BundleItem {
    ItemType type{};
    std::string itemID;
    int amount = 0;

    void Describe(Fields& f) { f("type", type)("itemID", itemID)("amount", amount); }

    InventoryItemStacked Stacked() const { return {ToString(type), itemID, amount}; }
};

struct ShopProduct {
    std::string productId;
    std::string name;  // The key of a text.
    bool showCoinBonusAsAbsoluteValue = false;
    std::string itemBackgroundId;
    std::vector<BundleItem> bundleItems;

    void Describe(Fields& f);
    bool IsEnvelopeOnly() const;
    bool ContainsEnvelopeAndOtherItems() const;
    bool HasInvalidEnvelopeConfig() const;  // It mixes other items with envelopes of several kinds.
    std::vector<InventoryItemStacked> Items() const;
};

struct ShopConfigData : runtime::IConfigurable {
    std::string ID;
    std::vector<ShopProduct> Products, FreeProducts;

    void Describe(Fields& f) { f("ID", ID)("Products", Products)("FreeProducts", FreeProducts); }

    void SetID(const std::string& newID) override { ID = newID; }

    const ShopProduct* Find(std::string_view productId, bool isFree) const;
};

class ShopConfig : public runtime::ConfigContainerBase<ShopConfigData> {
public:
    runtime::IConfigurable& Configurable() override { return m_data; }

    const std::vector<ShopProduct>& Products() const { return m_data.Products; }

    const std::vector<ShopProduct>& FreeProducts() const { return m_data.FreeProducts; }

    // Returns a copy, which stays valid when a new configuration arrives, or null.
    Ref<ShopProduct> GetProduct(std::string_view productId, bool isFree) const;
    std::string GetProductCategory(std::string_view productId) const;  // "coins", "bundle" or "unknown".
};

struct ShopOrderConfigData : runtime::IConfigurable {
    std::string ID;
    bool showPopular = false, showMostValuable = false, showLinkedBaseBundles = false;
    std::string popular, mostValuable;
    std::vector<std::string> highlightedBundles, visibleBundles;
    std::vector<std::string> linkedBaseBundles;  // It is aligned with visibleBundles.

    void Describe(Fields& f);

    void SetID(const std::string& newID) override { ID = newID; }
};

class ShopOrderConfig : public runtime::ConfigContainerBase<ShopOrderConfigData> {
public:
    runtime::IConfigurable& Configurable() override { return m_data; }

    const std::vector<std::string>& VisibleBundles() const { return m_data.visibleBundles; }

    const std::vector<std::string>& HighlightedBundles() const { return m_data.highlightedBundles; }

    const std::vector<std::string>& LinkedBaseBundles() const { return m_data.linkedBaseBundles; }

    const std::string& MostValuable() const { return m_data.mostValuable; }

    const std::string& Popular() const { return m_data.popular; }

    bool ShowMostValuable() const { return m_data.showMostValuable; }

    bool ShowPopular() const { return m_data.showPopular; }

    bool ShowLinkedBaseBundles() const { return m_data.showLinkedBaseBundles; }
};

struct ShopProductInFailScreenConfigData : runtime::IConfigurable {
    std::string ID;
    std::string ProductID;    // If it is empty, nothing is offered.
    int CooldownSeconds = 0;  // Counted from a purchase.
    // A condition of 0 or less is not used.
    int ShowOnlyIfCoinsBelow = 0, ShowOnlyIfAnyBoosterBelow = 0, ShowOnlyIfAnyPowerupBelow = 0;
    int CoinIconIndex = 0, Priority = 0;

    void Describe(Fields& f);

    void SetID(const std::string& newID) override { ID = newID; }
};

class ShopProductInFailScreenConfig : public runtime::ConfigContainerBase<ShopProductInFailScreenConfigData> {
public:
    runtime::IConfigurable& Configurable() override { return m_data; }
};

struct ExpertModeConfigData : runtime::IConfigurable {
    std::string ID;
    std::vector<std::string> ExpertModeWhitelist;  // Only these products may be offered in expert mode.
    std::optional<ShopProductInFailScreenConfigData> ExpertModeShopProductInFailScreenData;

    void Describe(Fields& f);

    void SetID(const std::string& newID) override { ID = newID; }
};

class ExpertModeConfig : public runtime::ConfigContainerBase<ExpertModeConfigData> {
public:
    runtime::IConfigurable& Configurable() override { return m_data; }
};

}  // namespace game::records
