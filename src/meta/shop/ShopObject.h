// ShopObject is the tile of one product: its name, its items, its price and what it has more than its base product.
#pragma once
#include "engine/core/Container.h"
#include "foundation/records/ShopConfig.h"
#include "framework/runtime/SceneBehaviour.h"
#include "framework/ui/controls/ControlBase.h"
#include "shared/Forward.h"

namespace game::economy {
class ShopSpriteMapping;
}

namespace game::shop {

class EnvelopeBundleItemControl : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<Sprite>& icon, int quantity, const std::string& envelopeItemId);

private:
    Ref<Image> m_icon;
    Ref<RichText> m_quantity;
};

// Every part of a tile is optional in its template.
class ShopObject : public ui::ControlBase {
public:
    using Product = records::ShopProduct;
    using Items = std::vector<records::BundleItem>;

    struct Listing {
        Ref<Product> product{}, baseProduct{};
        Ref<bases::OsprinProductWrapper> iap{};
        std::string tagLocalizationKey{};
        bool isBundleItem = false, isSpecialItem = false, isFastSpringProduct = false;
    };

    void Describe(Fields& f) override;
    void OnAwake() override;
    void Setup(const Listing& listing);
    void SetupButtonListener(Action<> action);

    // These are empty if there is no bonus.
    static std::string BonusAmountText(int baseAmount, int amount);
    static std::string BonusAmountPercentageText(int baseAmount, int amount);

    static Items GetBonusItems(const Product& product, const Ref<Product>& baseProduct);
    static Items ItemsDiff(const Product& a, const Product& b);  // The items that b lacks or has less of.
    static std::string AmountsDiffText(const Items& items, const Product& compareProduct, bool showCompareAmountFirst);

private:
    void SetupLayout(const Listing& listing);
    void SetupTag(const std::string& key);
    void SetupBundleItems(const Listing& listing);
    void SetCoins(const Listing& listing, const records::BundleItem& coins);
    void CreateShopItem(const records::BundleItem& item, const Items& bonusItems);
    void SetupEnvelope(const records::BundleItem& item);
    void ShowTexts();

    Ref<Button> m_button;
    Ref<ui::LocalizedRichText> m_title, m_tag;
    Ref<RichText> m_price, m_coinAmount, m_coinBonusAmount, m_timedAmount, m_itemName;
    Ref<Image> m_coinIcon;
    bool m_forceOldCoinStackSprites = false;
    Ref<EnvelopeBundleItemControl> m_envelopeBundleItemControl;
    Ref<Entity> m_shopItemTemplate;
    Ref<ui::CompositeStateSwitcher> m_stateSwitcher, m_envelopeStateSwitcher;
    std::vector<std::pair<Ref<RichText>, records::BundleItem>> m_counts;
    std::string m_envelopeId;
    Inject<Container> m_diContainer;
    Inject<economy::ShopSpriteMapping> m_shopSpriteMapping;
    Inject<analytics::AnalyticsManager> m_analyticsManager;
};

// A product of the platform's store beside its twin of the web store.
class DoubleShopObject : public Component {
public:
    void Describe(Fields& f) override { f("ShopObjectBase", ShopObjectBase)("ShopObject", ShopObject); }

    Ref<shop::ShopObject> ShopObjectBase, ShopObject;
};

}  // namespace game::shop
