// ShopView lists the shop's products under their banners. It is shown in ShopPopup and on the home screen's first page.
#pragma once
#include "meta/shop/ShopObject.h"
#include "meta/shop/ShopViewBase.h"
#include "shared/Forward.h"

namespace game::shop {

class ShopView;

// A live event that has a tile of its own in the shop binds one of these.
class IShopViewExtension {
public:
    virtual ~IShopViewExtension() = default;
    virtual void OnBuildingShop(const Ref<ShopView>& view) = 0;  // It may call RegisterItem from now on.
    virtual void OnShopInitialized(const Ref<ShopView>& view) = 0;
};

class ShopView : public ShopViewBase {
public:
    ENUM_MEMBER(ShopSortingType, Truncated, Full)  // The highlighted products, or all visible ones.

    // These are paths, so that a template is loaded with its first tile and not in the frame that opens the shop.
    struct ShopTemplateSet {
        std::string bigShopObject, bigTimedShopObject, smallShopObject, mediumShopObject, smallShopObjectGrid;
        std::string smallDoubleShopObject, bigDoubleShopObject;
        std::string coinsGrid, offersBanner, bundlesBanner, coinsBanner;

        void Describe(Fields& f);
    };

    struct SpecialButtonSet {
        Ref<Button> moreOffersButton, halvexButton;

        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void CloseShop() override;

    void SetParentPopup(const Ref<ui::Popup>& popup) { m_shopPopup = popup; }

    bool ProductListBuilt() const { return m_productListBuilt; }

    void ShowShopItems(ShopSortingType type);
    void UpdateItemsOrder(ShopSortingType type);
    void OnBuyButtonClicked(const Ref<records::ShopProduct>& product, const Product& iap);

    // An item is shown while its key is in the current list of the order configuration.
    void RegisterItem(const std::string& key, const Ref<Entity>& item) { m_items.Set(key, item); }

    void UnregisterItem(const std::string& key) { m_items.Remove(key); }

    const Ref<Entity>& HighlightBundleArea() const { return m_highlightBundleArea; }

private:
    using Listing = ShopObject::Listing;

    const ShopTemplateSet& Templates() const;
    const SpecialButtonSet& SpecialButtons() const;
    std::vector<std::string> KeysOf(ShopSortingType type) const;
    Ref<Entity> BannerOf(const std::string& key) const;
    bool IsGridInUse() const;
    bool IsDirectIAPEnabled() const;

    void Build();
    void OnShopInitialized();
    void TrySendShopOpenAnalytics();
    void OnMetaScreenChanged(const contracts::MetaScreenChangedSignal& signal);
    void SetSpecialButtons();
    void SetMoreOffersVisible(bool visible);
    void OnMoreOffers();

    Routine BuildProductItems();
    void ClearItems();
    Ref<Entity> Create(const std::string& templatePath, const Ref<Entity>& parent);
    void AddProduct(const Ref<records::ShopProduct>& product, const Ref<records::ShopProduct>& baseProduct);
    Ref<records::ShopProduct> GetBaseProduct(std::size_t index) const;
    Ref<Entity> CreateBundleItem(Listing listing);
    void AddBannerFor(const Listing& listing);
    Ref<Entity> CreateLinkedPair(const Listing& listing, const Product& baseIap);
    Ref<Entity> CreateTile(const Listing& listing);
    void SetupTile(ShopObject& tile, const Listing& listing);

    Ref<Entity> m_highlightBundleArea, m_templatesParent, m_emptyMessage;
    ShopTemplateSet m_oldTemplates, m_newTemplates;
    SpecialButtonSet m_oldSpecialButtons, m_newSpecialButtons;
    std::string m_popularLocalizationKey, m_bestValueLocalizationKey;

    OrderedMap<std::string, Ref<Entity>> m_items;
    Ref<Entity> m_coinsGrid, m_offersBanner, m_bundlesBanner, m_coinsBanner;
    Ref<ui::Popup> m_shopPopup;  // It is null on the home screen's page.
    bool m_productListBuilt = false, m_initialized = false, m_shopOpenSent = false;

    Inject<Container> m_diContainer;
    Inject<contracts::ICorvaneAccountController> m_corvaneAccountController;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<contracts::IOfferManager> m_offerManager;
    Inject<analytics::AnalyticsManager> m_analyticsManager;
};

}  // namespace game::shop
