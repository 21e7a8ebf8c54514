// What offers need of the shop and of the platform's store.
#pragma once
#include "foundation/records/ShopConfig.h"
#include "shared/contracts/IOsprinServices.h"

namespace game::bases {
class OsprinProductWrapper;
}

namespace game::offers {

using StoreProduct = Ref<bases::OsprinProductWrapper>;

struct Recommendation {
    std::string productName;
    std::optional<std::string> referenceProductName;
};

struct PurchaseConfirmation {
    std::string productId, triggerPlace;
    std::optional<std::string> headerKey{};
    double timeLeft = 0;  // In seconds. 0 means that the offer does not end.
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

    // Calls back at once, or after the player's confirmation where the law asks for one.
    virtual void Confirm(const PurchaseConfirmation& purchase, Action<> onConfirmed) = 0;
};

class IOfferView {  // The component through which a popup or a banner buys.
public:
    virtual ~IOfferView() = default;
    virtual std::string GetLandingScreen() const = 0;
    virtual void SetLandingScreen(const std::string& landingScreen) = 0;
    // onClosed runs after every outcome. A delivered purchase also closes the popup around the view.
    virtual void Buy(const StoreProduct& product, Action<> onSuccess, const contracts::Parameters& analytics,
                     Action<> onClosed) = 0;
};

}  // namespace game::offers
