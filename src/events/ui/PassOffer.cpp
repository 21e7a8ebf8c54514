#include "events/ui/PassOffer.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "events/framework/SinglePlayerEvent.h"
#include "events/hub/EventManager.h"
#include "events/ui/PassPurchase.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "meta/offers/OfferManager.h"
#include "meta/offers/ScrollingOfferPopup.h"
#include "platform/payments/OsprinPayments.h"
#include "shared/contracts/IPopupService.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/parameters/OfferConfig.h"
#include "shared/skins/EventSkin.h"
#include "shared/ui/timers/EventTimer.h"

namespace game::events {

// --- Whether and how the pass is offered

bool PassOfferHandler::MatchesOfferGroup(const Ref<parameters::Offer>& offer) {
    return offer && std::ranges::count(m_groups, offer->OfferGroup) > 0;
}

bool PassOfferHandler::IsOfferValid() {
    auto pass = CurrentPass();
    return pass && !pass->PassPurchased() && !m_osprinPayments->IsOnItsWay(GetProductId()) && pass->IsPlayerEligible();
}

std::string PassOfferHandler::GetProductId() {
    auto pass = CurrentPass();
    if (!pass) return "";
    auto& discount = m_gameParameters->Data()->passDiscount;
    auto discounted = discount ? pass->DiscountProduct(discount->eligibleForDiscountAfterStartTime) : "";
    return discounted.empty() ? pass->PassProduct() : discounted;
}

bool PassOfferHandler::CheckProduct() {
    auto productId = GetProductId();
    if (productId.empty()) return false;
    if (m_osprinPayments->CurrentPaymentStatus() == contracts::PaymentStatus::Initialized)
        return static_cast<bool>(m_osprinPayments->GetProduct(productId));
    LogError("Payments not initialized. Could not check event pass offer product in Osprin catalog: " + productId);
    return false;
}

double PassOfferHandler::ClampRemainingTime(double remaining) {
    auto pass = CurrentPass();
    return pass ? std::min(remaining, m_eventManager->GetTimeLeft(pass)) : remaining;
}

bool PassOfferHandler::CanTriggerOnFailScreen(const Ref<parameters::GameParametersBase>& gameParameters) {
    return gameParameters->Data()->showEventPassOfferOnFailScreen && IsOfferValid();
}

// --- The banner

void PassOfferBanner::Describe(Fields& f) {
    OfferBanner::Describe(f);
    STORED(m_eventTimer, m_numberLives, m_plusXMovesText);
}

bool PassOfferBanner::Setup(const Offer& offer, double timeLeft, Action<> callback, const std::string& iapIdOverride,
                            const std::string&) {
    return OfferBanner::Setup(offer, timeLeft, std::move(callback),
                              CurrentPass() ? m_offerManager->GetOfferIapId(offer) : iapIdOverride);
}

bool PassOfferBanner::SetOfferVisuals(const Offer& offer, double timeLeft, const std::string&, const std::string&) {
    auto pass = CurrentPass();
    auto skin = pass ? m_eventManager->GetEventSkin(pass) : nullptr;
    m_purchasePopup = skin ? PurchasePopupOf(*skin) : nullptr;
    if (!m_purchasePopup) return false;
    if (m_eventTimer) m_eventTimer->StartSelfUpdate(timeLeft);
    if (m_numberLives) m_numberLives->SetText(std::to_string(pass->PassMaxLives()));
    SetPlusMovesTexts(m_plusXMovesText, ResolveExtraMoves(offer, /*grantsMovesByDefault=*/true));
    return true;
}

void PassOfferBanner::OnConfirm() {
    auto pass = CurrentPass();
    auto strip = Owner()->FindInParents<offers::ScrollingOfferPopup>();
    if (strip) strip->PauseScrolling();
    auto popup = pass ? m_popupService->ShowFromBundle<PassPurchasePopup>(m_purchasePopup) : nullptr;
    if (!popup) return;
    int moves = ExtraMovesToGrant();
    Action<> onPurchased = [manager = Ref<offers::OfferManager>(m_offerManager), offer = GetActualOffer(), moves] {
        manager->OfferPurchased(offer, moves);
    };
    Action<> onClosed = [strip] {
        if (strip) strip->RefreshScrollingOffers();
    };
    popup->Sell(
        pass,
        {.onPurchased = onPurchased, .onClosed = onClosed, .landingScreen = GetLandingScreen(), .extraMoves = moves});
}

}  // namespace game::events
