#include "events/kinds/rolling/RollingOfferPopup.h"

#include <fmt/format.h>

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/tween/Tween.h"
#include "events/hub/EventManager.h"
#include "events/kinds/rolling/ClaimFreeOfferOperation.h"
#include "foundation/records/RewardItem.h"
#include "foundation/records/ShopConfig.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/offers/OfferManager.h"
#include "meta/popups/rewards/ShopIAPBoughtPopup.h"
#include "meta/shop/PrePurchasePopup.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/analytics/AnalyticsManager.h"
#include "shared/contracts/IEnvelopeBundleOpener.h"

namespace game::events::rolling {

using popups::ShopIAPBoughtPopup;
using ui::PopupHost;

// --- The part that sells

void RollingOfferView::OnStart() {
    ShopViewBase::OnStart();
    WaitForInitialization({}, /*showSpinner=*/false);
}

// --- Opening and closing

void RollingOfferPopup::Describe(Fields& f) {
    EventPopup::Describe(f);
    STORED(m_offerView, m_offerParent, m_offerTemplate, m_offerContainerPadding);
    STORED(m_offerLockedErrorTitleKey, m_offerLockedErrorMessageKey, m_globalDiscountBadge, m_globalDiscountLabel);
    STORED(m_descriptionText);
}

void RollingOfferPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    EventPopup::Setup(ev, std::move(onCloseCallback));
    m_chain = ev.As<OfferChainEvent>();
    if (!m_chain) return CloseImmediate();
    m_offerView->SetLandingScreen(LandingScreen());
    UpdateTimer(/*animateClock=*/true);
    if (m_eventManager->GetTimeLeft(ev) <= 0) SetEndedState();
    BuildCards();
    ShowGlobalDiscount();
    RegisterUpdate();
    SendOfferViewEvent();
}

void RollingOfferPopup::Close() {
    if (IsDissappearing() || IsClosed()) return;
    if (m_seenEventEnd && m_eventReference && !m_eventReference->DontClearOnEnd())
        m_eventManager->ClaimAndEndEvent(m_eventReference, {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
    EventPopup::Close();
}

void RollingOfferPopup::ShowGlobalDiscount() {
    auto offer = m_chain.As<RollingOfferEvent>();
    bool isActive = offer && offer->globalDiscount.IsActive() && m_globalDiscountLabel;
    runtime::Show(m_globalDiscountBadge, isActive);
    if (!isActive) return;
    auto& key = offer->globalDiscount.localizationKey;
    m_globalDiscountLabel->SetArgument("number", offer->globalDiscount.discountNumber);
    m_globalDiscountLabel->SetKey(ui::Localizer::HasLocalization(key) ? key : "SHOP/SPECIAL_OFFER/discount");
}

// --- The list

Ref<OfferCard> RollingOfferPopup::AddCard(int index) {
    auto card = Instantiate(m_offerTemplate, m_offerParent);
    card->Owner()->SetName("Offer" + std::to_string(index + 1));
    card->Setup(Ref(this), *m_chain, index);
    m_cards.push_back(card);
    return card;
}

void RollingOfferPopup::BuildCards() {
    float height = m_offerTemplate->Owner()->Rect().SizeDelta().y, total = 0;
    for (int index = 0; index < m_chain->Count(); ++index) {
        auto& place = AddCard(index)->Owner()->Rect();
        place.SetAnchoredPosition(place.AnchoredPosition() - Vec2(0, total));
        total += height + m_offerContainerPadding;
    }
    m_offerParent->Rect().SetSizeDelta({m_offerParent->Rect().SizeDelta().x, total});
    ShowAtOnce();
}

void RollingOfferPopup::ShowCard(int index) {
    if (index >= 0 && index < std::ssize(m_cards))
        m_cards[index]->ShowState(*m_chain, index <= m_chain->LastUnlocked());
}

void RollingOfferPopup::ShowCards() {
    for (int index = 0; index < std::ssize(m_cards); ++index) ShowCard(index);
    if (IsOver() && !m_chain->HasPaidGift()) m_descriptionText->SetText(EXPIRED_KEY);
}

// The last offer that is open goes to the top, unless the end of the list would then leave a gap.
float RollingOfferPopup::ScrollTarget(int index) const {
    constexpr int SHOWN_AT_ONCE = 3;
    int topmost = std::min(std::max(m_chain->Count() - SHOWN_AT_ONCE, 0), index);
    return static_cast<float>(topmost) * (m_offerTemplate->Owner()->Rect().SizeDelta().y + m_offerContainerPadding);
}

void RollingOfferPopup::ShowAtOnce() {
    m_shownClaims = 0;
    for (auto& purchase : m_chain->purchases) m_shownClaims += purchase.claimAmount;
    m_offerParent->Rect().SetAnchoredPosition({0, ScrollTarget(m_chain->LastUnlocked())});
    ShowCards();
}

void RollingOfferPopup::ShowTaken() {
    m_scrolling.Stop();
    m_scrolling = StartRoutine(ScrollOn());
}

Routine RollingOfferPopup::ScrollOn() {
    constexpr float GIFT_DELAY_SECONDS = 0.3f, SCROLL_SECONDS = 0.4f;
    do co_await Seconds(GIFT_DELAY_SECONDS);  // The common popup of a bought gift opens a moment after the answer.
    while (PopupHost::IsPopupOpen<ShopIAPBoughtPopup>());
    float target = ScrollTarget(m_chain->LastUnlocked());
    auto& place = m_offerParent->Rect();
    if (std::abs(place.AnchoredPosition().y - target) > 1) {
        audio::Core::PostEvent("event/giftchain/scroll");
        AnchoredYTo(m_offerParent, target, SCROLL_SECONDS);
        co_await Seconds(SCROLL_SECONDS);
    }
    ShowCards();
}

// --- After an answer of the server, or a free gift

bool RollingOfferPopup::CanRefresh() const { return !m_isBuying && !IsDissappearing() && !IsClosed(); }

void RollingOfferPopup::OnServerAnswer() {
    if (CanRefresh()) RefreshOffers();
}

void RollingOfferPopup::RefreshOffers() {
    RefreshEventData();
    auto chain = m_eventReference.As<OfferChainEvent>();
    int claims = 0;
    if (chain)
        for (auto& purchase : chain->purchases) claims += purchase.claimAmount;
    if (!chain && (m_hasBought || m_seenEventEnd)) return;  // The player may be looking at the last gift.
    if (!chain || claims < m_shownClaims) return ShowOfferExpired();
    m_chain = chain;
    if (m_eventManager->HasEventEnded(chain)) SetEndedState();
    if (std::exchange(m_shownClaims, claims) == claims) return ShowCards();  // A purchase may be on its way.
    ShowCard(m_chain->LastUnlocked() - 1);
    SendOfferViewEvent();
    ShowTaken();
}

void RollingOfferPopup::ShowOfferExpired() {
    if (std::exchange(m_hasExpired, true)) return;
    auto message = PopupHost::Show<ui::MessagePopup>("ROLLING_OFFERS/DEFAULT/ExpiredTitle", EXPIRED_KEY);
    message->OnCloseActions().push_back(Action<>(this, &RollingOfferPopup::Close));
}

// --- Taking an offer

void RollingOfferPopup::PurchaseOffer(int offerIndex) {
    RefreshEventData();
    auto chain = m_eventReference.As<OfferChainEvent>();
    auto offer = chain ? chain->OfferAt(offerIndex) : nullptr;
    if (!offer || (!offer->isFree && m_eventManager->HasEventEnded(chain))) return ShowOfferExpired();
    m_chain = chain;
    if (!chain->IsUnlocked(offerIndex)) {
        PopupHost::Show<ui::TroubleMessagePopup>(m_offerLockedErrorTitleKey, m_offerLockedErrorMessageKey);
    } else if (chain->IsSoldOut(offerIndex)) {
        ShowCards();  // Another answer has taken it meanwhile.
    } else if (offer->isFree) {
        ClaimForFree(offerIndex);
    } else {
        Buy(offerIndex, *offer);
    }
}

void RollingOfferPopup::ClaimForFree(int offerIndex) {
    auto operation = New<ClaimFreeOfferOperation>(m_chain->Id(), offerIndex);
    if (m_operations->ApplyOperation(operation) != records::ClientOperationResult::Succeed) return ShowCards();
    m_operations->SaveToDisk();
    SendPurchase(offerIndex, m_chain->offers[offerIndex]);
    OnFreeGift(offerIndex);
}

Ref<records::Reward> RollingOfferPopup::GiftOf(const Offer& offer) const {
    auto product = m_shopConfig->GetProduct(offer.productId, offer.isFree);
    std::vector<Ref<records::RewardItem>> items;
    if (product)
        for (auto& item : product->bundleItems) items.push_back(New<records::RewardItem>(item.Stacked()));
    return New<records::Reward>(items, /*bundle=*/"");
}

void RollingOfferPopup::OnFreeGift(int offerIndex) {
    auto offer = m_chain->offers[offerIndex];
    audio::Core::PostEvent("ui/ui_teamrace_celebration");
    auto popup = PopupHost::Show<ShopIAPBoughtPopup>();
    popup->Setup(GiftOf(offer), {}, /*isFreeReward=*/true);
    popup->OnCloseActions().emplace_back([self = Ref(this), productId = offer.productId] {
        if (self) self->OpenEnvelopes(productId);
    });
    RefreshOffers();
}

void RollingOfferPopup::OpenEnvelopes(const std::string& productId) {
    auto product = m_shopConfig->GetProduct(productId, /*isFree=*/true);
    bool hasEnvelopes = product && (product->IsEnvelopeOnly() || product->ContainsEnvelopeAndOtherItems());
    if (hasEnvelopes && m_envelopeOpener) OpenEnvelopesAsync(product).Forget();
}

Task<> RollingOfferPopup::OpenEnvelopesAsync(Ref<records::ShopProduct> product) {
    if (auto opening = m_envelopeOpener->OpenFromProduct(*product, DestroyToken()))
        co_await opening->WaitForCompletionAsync(DestroyToken());
}

void RollingOfferPopup::Buy(int offerIndex, const Offer& offer) {
    auto product = m_payments->GetProduct(offer.productId);
    if (!product || m_payments->IsOnItsWay(offer.productId)) return ShowCards();
    m_isBuying = true;
    m_offerView->TryPurchase({.product = product,
                              .confirmation = shop::ConfirmShopProduct(offer.productId, OfferType(), /*headerKey=*/"",
                                                                       m_eventManager->GetTimeLeft(m_eventReference)),
                              .successCallback =
                                  [self = Ref(this), offerIndex, offer] {
                                      if (!self) return;
                                      self->m_hasBought = true;
                                      self->SendPurchase(offerIndex, offer);
                                  },
                              .closedCallback =
                                  [self = Ref(this)](bool) {
                                      if (!self) return;
                                      self->m_isBuying = false;
                                      if (self->CanRefresh()) self->RefreshOffers();
                                  },
                              .additionalAnalytics = {{"offer", "1"}},
                              .purchaseMetaData = {{"data_type", ToString(m_chain->eventType)},
                                                   {"event_id", m_chain->Id()},
                                                   {"offer_index", std::to_string(offerIndex)}}});
}

// --- Analytics

void RollingOfferPopup::SendPurchase(int offerIndex, const Offer& offer) {
    auto product = offer.isFree ? nullptr : m_payments->GetProduct(offer.productId);
    m_analytics->SendOfferPurchasedAnalytics(
        {.OfferPurchased = offer.productId,
         .OfferPrice = product ? fmt::format("{}", product->GetReferencePrice()) : "0",
         .OfferNumber = std::to_string(offerIndex + 1),
         .OfferLength = std::to_string(m_chain->Count()),
         .CampaignID = m_chain->Id(),
         .OfferTier = "1",
         .EventName = "rolling_offer_purchased",
         .AdditionalData = PurchaseDetails(offer)});
}

void RollingOfferPopup::SendOfferViewEvent() {
    int open = m_chain->LastUnlocked();
    auto offer = m_chain->OfferAt(open);
    if (!offer || (!ReportsEveryView() && (offer->isFree || m_chain->IsSoldOut(open)))) return;
    Signals::Send(offers::OfferOpenedEvent{.ProductId = offer->productId,
                                           .LandingScreen = "main_screen",
                                           .OfferType = OfferType(),
                                           .AutoTriggered = !m_eventManager->HasEventInfoBeenShown(m_chain),
                                           .TriggerType = "event"});
}

COMPONENT(RollingOfferView);
COMPONENT(RollingOfferPopup);

}  // namespace game::events::rolling
