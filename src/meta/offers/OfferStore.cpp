// Connects the offers to the shop's configuration and to the platform's payments.
#include <fmt/format.h>

#include "meta/offers/IOfferStore.h"
#include "platform/payments/OsprinPayments.h"
#include "server/http/ServerRequestHandler.h"
#include "shared/analytics/AnalyticsManager.h"
#include "shared/analytics/PlayerState.h"

namespace game::offers {
namespace {

using namespace contracts;

class OfferStore : public Object, public IOfferStore {
public:
    bool IsLoggedInToGameServer() override { return m_requestHandler->IsLoggedIn(); }

    void InitializePayments(Action<> onFinished) override { m_payments->InitializePayments(std::move(onFinished)); }

    Token OnPaymentsInitialized(Action<> handler) override {
        return Signals::Connect<payments::PaymentsInitializedSignal>(std::move(handler));
    }

    Ref<records::ShopProduct> FindShopProduct(const std::string& productId) override {
        return m_shopConfig->GetProduct(productId, /*isFree=*/false);
    }

    StoreProduct FindStoreProduct(const std::string& productId) override { return m_payments->GetProduct(productId); }

    std::string PriceInUsd(const std::string& productId) override {
        return fmt::format("{}", m_payments->BillingHandler()->GetUSDPrice(productId));
    }

    void SendImpression(const StoreProduct& product) override {
        if (auto billed = product.As<payments::BillingProductWrapper>())
            m_analytics->SendImpressionEvent(payments::OsprinBillingHandler::RecommendationOf(*billed->Product()));
    }

    std::vector<Recommendation> RecommendationsFor(const std::string& offerId) override {
        std::vector<Recommendation> found;
        for (auto& product : m_payments->BillingHandler()->GetRecommendedProductsWithProperty("offer", offerId)) {
            found.push_back({product->VirtualProductName, {}});
            for (auto& [name, value] : product->Properties)
                if (name == "referenceIAP") found.back().referenceProductName = value;
        }
        return found;
    }

    void RefreshRecommendations(Action<> onSuccess) override {
        Json fields;
        for (auto& [name, value] : m_playerState->Build(m_analytics->GetCachedCurrentLevelInfo()))
            fields.Set(name, value);
        fields.Set("show_conversion_offer", true);
        m_osprinServices->SetProfileFields(fields);
        m_payments->BillingHandler()->RefreshRecommendedCatalog(std::move(onSuccess));
    }

private:
    Inject<server::ServerRequestHandler> m_requestHandler;
    Inject<payments::OsprinPayments> m_payments;
    Inject<records::ShopConfig> m_shopConfig;
    Inject<IOsprinServices> m_osprinServices;
    Inject<analytics::AnalyticsManager> m_analytics;
    Inject<analytics::PlayerState> m_playerState;
};

void InstallOfferStore(Container& c) { c.Single<OfferStore, IOfferStore>(); }

INSTALLER("App", InstallOfferStore);

}  // namespace
}  // namespace game::offers
