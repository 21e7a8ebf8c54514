// ShopManager answers which products the shop sells, as the current configuration has them.
#pragma once
#include "engine/core/Container.h"
#include "foundation/records/ShopConfig.h"
#include "framework/runtime/Initializable.h"
#include "shared/Forward.h"

namespace game::shop {

class ShopManager : public Object, public runtime::IInitializableWithInit {
public:
    using Products = std::vector<Ref<records::ShopProduct>>;

    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override;

    Ref<records::ShopOrderConfig> ShopOrderConfig() const { return m_shopOrderConfig; }

    // An unknown id leaves a null in its place, so that the positions match those of the linked base products.
    Products GetShopProducts(const std::vector<std::string>& bundleIds) const;

    Products GetShopProductsVisible() const { return GetShopProducts(m_shopOrderConfig->VisibleBundles()); }

    Ref<records::ShopProduct> GetProduct(const std::string& bundleId) const;

    const std::vector<records::ShopProduct>& GetAllProducts() const { return m_shopConfig->Products(); }

    // These are empty while the tag is switched off.
    std::string GetBestValueProductName() const;
    std::string GetPopularProductName() const;

    std::string GetProductCategory(const std::string& id) const { return m_shopConfig->GetProductCategory(id); }

private:
    void OnAppConfigLoaded();

    bool m_isInit = false;
    Inject<records::ShopConfig> m_shopConfig;
    Inject<records::ShopOrderConfig> m_shopOrderConfig;
    Inject<contracts::IOsprinServices> m_osprinServices;
};

}  // namespace game::shop
