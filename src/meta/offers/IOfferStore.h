// What offers need of the shop and of the platform's store.
#pragma once
#include "foundation/records/ShopConfig.h"
#include "shared/Forward.h"
#include "shared/contracts/ICheckout.h"
#include "shared/contracts/IOsprinServices.h"

namespace game::offers {

using StoreProduct = Ref<bases::OsprinProductWrapper>;

struct Recommendation {
    std::string productName;
    std::optional<std::string> referenceProductName;
};

class IOfferStore {
public:
    virtual ~IOfferStore() = default;
    virtual bool IsLoggedInToGameServer() = 0;
    virtual void InitializePayments(Action<> onFinished) = 0;
    virtual Token OnPaymentsInitialized(Action<> handler) = 0;

    virtual Ref<records::ShopProduct> FindShopProduct(const std::string& productId) = 0;
    virtual StoreProduct FindStoreProduct(const std::string& productId) = 0;  // Returns null if the store lacks it.
    virtual std::string PriceInUsd(const std::string& productId) = 0;         // Returns "0" if the store lacks it.
    virtual void SendImpression(const StoreProduct& product) = 0;

    virtual std::vector<Recommendation> RecommendationsFor(const std::string& offerId) = 0;
    virtual void RefreshRecommendations(Action<> onSuccess) = 0;
};

class IOfferView {  // The component through which a popup or a banner buys.
public:
    virtual ~IOfferView() = default;
    virtual std::string GetLandingScreen() const = 0;
    virtual void SetLandingScreen(const std::string& landingScreen) = 0;
    virtual void Buy(contracts::StorePurchase purchase) = 0;  // This also closes the popup around the view.
};

}  // namespace game::offers
