#include "meta/offers/ScrollingOfferPopup.h"

#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/offers/OfferManager.h"
#include "meta/offers/OfferPopup.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::offers {

using ui::PopupHost;

// --- ScrollingBubble

void ScrollingBubble::Describe(Fields& f) {
    STORED(m_bubbleImage, m_imageActive, m_imageInactive);
    f.Operation("OnPressed", this, &ScrollingBubble::OnPressed);
}

void ScrollingBubble::SetActiveBubble(bool active) {
    m_isActive = active;
    m_bubbleImage->SetSprite(active ? m_imageActive : m_imageInactive);
}

void ScrollingBubble::OnPressed() {
    Owner()->FindInParents<ui::BaseScroller>()->ScrollImmediateTo(static_cast<int>(Owner()->SiblingIndex()));
}

COMPONENT(ScrollingBubble);

// --- ScrollingOffersScroller

void ScrollingOffersScroller::Describe(Fields& f) {
    BaseScroller::Describe(f);
    STORED(m_bubblesContainer, m_bubbleTemplate);
}

parameters::ScrollingOffersParameters ScrollingOffersScroller::Parameters() const {
    auto& configured = m_gameParameters->Data()->ScrollingOffersParameters;
    return configured ? *configured : parameters::ScrollingOffersParameters{.maxOffersInScroller = 1};
}

bool ScrollingOffersScroller::CanAddBanner() const { return ScreenCount() < Parameters().maxOffersInScroller; }

void ScrollingOffersScroller::AddScreen(const Ref<Entity>& screen, bool keepWorldPosition) {
    BaseScroller::AddScreen(screen, keepWorldPosition);
    Instantiate(m_bubbleTemplate, m_bubblesContainer);
    UpdateActiveBubbles(CurrentScreenIndex());
}

void ScrollingOffersScroller::RemoveChild(int index) {
    auto screen = GetChild(index);
    if (!screen) return;
    BaseScroller::RemoveChild(index);
    screen->SetParent(Owner());  // It exists until the end of the frame, but must not count as a screen.
    DestroyNow(m_bubblesContainer->Child(static_cast<std::size_t>(index)));
    if (ScreenCount() <= 1) EnableScrollLooping(false);
    if (ScreenCount() > 0) ScrollImmediateTo(0);
}

void ScrollingOffersScroller::UpdateActiveBubbles(int index) {
    m_bubblesContainer->SetActive(ScreenCount() > 1);
    for (int i = 0; auto& dot : m_bubblesContainer->Children())
        dot->Find<ScrollingBubble>()->SetActiveBubble(i++ == index);
}

void ScrollingOffersScroller::ScrollImmediateTo(int index) {
    StopAllRoutines();
    UpdateActiveBubbles(index);
    BaseScroller::ScrollImmediateTo(index);
    OnScreenShown(index);
    RestartAutoScrolling();
}

Routine ScrollingOffersScroller::ScrollToIndex(int index) {
    UpdateActiveBubbles(index);
    co_await BaseScroller::ScrollToIndex(index);
    OnScreenShown(index);
}

void ScrollingOffersScroller::OnDragBegin(Pointer& pointer) {
    BaseScroller::OnDragBegin(pointer);
    StopAutoScrolling();
}

void ScrollingOffersScroller::OnDragEnd(Pointer& pointer) {
    BaseScroller::OnDragEnd(pointer);
    RestartAutoScrolling();
}

void ScrollingOffersScroller::StopAutoScrolling() {
    m_autoScrollingOn = false;
    std::exchange(m_timer, {}).Cancel();
}

void ScrollingOffersScroller::StartAutoScrolling(bool addInitialDelay) {
    StopAutoScrolling();
    if (ScreenCount() < 2) return;
    m_autoScrollingOn = true;
    AutoScroll(addInitialDelay ? Parameters().firstScrollDelayInMs : 0, m_timer.Token()).Forget();
}

void ScrollingOffersScroller::RestartAutoScrolling() {
    StopAutoScrolling();
    if (ScreenCount() >= 2) AutoScroll(Parameters().restartScrollingInMs, m_timer.Token()).Forget();
}

Task<> ScrollingOffersScroller::AutoScroll(int delayInMs, CancelToken ct) {
    auto seconds = [](int ms) { return static_cast<float>(ms) / 1000; };
    if (Parameters().autoScrollingInMs <= 0) co_return;  // It would turn a page in every frame.
    co_await DelayReal(seconds(delayInMs), ct);
    m_autoScrollingOn = true;
    for (;;) {
        co_await DelayReal(seconds(Parameters().autoScrollingInMs), ct);
        ScrollToNext();
    }
}

COMPONENT(ScrollingOffersScroller);

// --- ScrollingOfferPopup

void ScrollingOfferPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_failShopProductBanner, m_scrollingOffers, m_canAutoScroll);
}

void ScrollingOfferPopup::Init(const Ref<PopupHost>& host, const Content& content) {
    Popup::Init(host, content);
    m_popupClosedSubscription = host->OnPopupClosed().Add(this, &ScrollingOfferPopup::OnPopupClosed);
    m_scrollingOffers->OnScreenShown.Add(this, &ScrollingOfferPopup::OnScreenShown);
    auto outOfMoves = PopupHost::GetOpenedPopup<contracts::IOutOfMovesPopup>();
    if (!outOfMoves) return;
    m_outOfMovesPopup = outOfMoves.As<ui::Popup>();
    outOfMoves->ShopCloseCallback() = {this, &ScrollingOfferPopup::RefreshScrollingOffers};
    outOfMoves->ShopOpenCallback() = {this, &ScrollingOfferPopup::PauseScrolling};
}

void ScrollingOfferPopup::OnDestroyed() {
    m_popupClosedSubscription.Dispose();
    Popup::OnDestroyed();
}

void ScrollingOfferPopup::OnPopupClosed(const Ref<ui::Popup>& popup) {
    if (popup == m_outOfMovesPopup) return Close();
    auto banner = popup.As<ProductPopup>();
    if (banner && std::ranges::count(m_screens, banner, &Screen::banner) > 0) RefreshScrollingOffers();
}

void ScrollingOfferPopup::BackButtonPress() {
    if (m_outOfMovesPopup && m_outOfMovesPopup->IsActiveAndEnabled()) m_outOfMovesPopup->BackButtonPress();
}

template <class T> Ref<T> ScrollingOfferPopup::MakeBanner(const Ref<T>& original, bool forceAdd) {
    if (!original || (!forceAdd && !m_scrollingOffers->CanAddBanner())) return nullptr;
    auto banner = Instantiate(original, Owner(), m_diContainer);
    banner->Owner()->SetActive(true);
    banner->Init(Host(), {});
    return banner;
}

void ScrollingOfferPopup::Append(const Ref<ProductPopup>& banner) {
    banner->PlayAppearAnimation();
    banner->ParentPopup = m_outOfMovesPopup;
    banner->SetLandingScreen(LANDING_SCREEN);
    // A banner destroys its object when it closes, so each gets a holder that keeps its place until the next refresh.
    auto holder = Entity::Make("Screen", Owner());
    holder->SetLayer(Owner()->Layer());
    holder->Rect().SetSize(banner->Owner()->Rect().Size());
    banner->Owner()->SetParent(holder, Keep::Local);
    m_screens.push_back({banner});
    m_scrollingOffers->AddScreen(holder);
}

Ref<OfferBanner> ScrollingOfferPopup::AddBanner(const Ref<OfferBanner>& original, bool forceAdd) {
    auto banner = MakeBanner(original, forceAdd);
    if (banner) Append(banner);
    return banner;
}

bool ScrollingOfferPopup::AddShopProduct(const records::ShopProductInFailScreenConfigData& data, bool forceAdd) {
    auto banner = MakeBanner(m_failShopProductBanner, forceAdd);
    if (!banner || !banner->Setup(data, {this, &ScrollingOfferPopup::RefreshScrollingOffers})) return false;
    Append(banner);
    return true;
}

void ScrollingOfferPopup::OnScreenShown(int index) {
    if (auto& banner = m_screens.at(static_cast<std::size_t>(index)).banner) MarkOfferAsSeen(banner->Owner());
}

void ScrollingOfferPopup::MarkOfferAsSeen(const Ref<Entity>& offerObject) {
    constexpr const char* TRIGGER = "FailAfterLevel";
    ++m_totalBannersSeen;
    auto screen = std::ranges::find(m_screens, offerObject->Find<ProductPopup>(), &Screen::banner);
    if (screen == m_screens.end() || std::exchange(screen->reported, true)) return;
    if (auto offer = screen->banner.As<OfferBanner>())
        m_offerManager->SendOfferViewEvent(offer->GetActualOffer(), LANDING_SCREEN, TRIGGER,
                                           offer->OfferAnalyticsType());
    if (auto product = screen->banner.As<FailShopProductBanner>())
        Signals::Send(OfferOpenedEvent{product->Data().ProductID, LANDING_SCREEN, OfferManager::REGULAR_OFFERS,
                                       /*AutoTriggered=*/true, TRIGGER, "0"});
}

void ScrollingOfferPopup::StartAutoScrolling() {
    if (m_canAutoScroll) m_scrollingOffers->StartAutoScrolling(/*addInitialDelay=*/true);
}

void ScrollingOfferPopup::PauseScrolling() {
    m_wasAutoScrolling = m_scrollingOffers->IsAutoScrolling();
    m_scrollingOffers->StopAutoScrolling();
}

void ScrollingOfferPopup::RefreshScrollingOffers() {
    if (IsDissappearing() || IsClosed()) return;
    for (int i = 0; i < std::ssize(m_screens); ++i)
        if (TryRemoveSold(i)) break;
    // A banner can also close unsold, for example when the connection is lost.
    for (auto i = static_cast<int>(m_screens.size()); i-- > 0;) {
        auto& banner = m_screens[static_cast<std::size_t>(i)].banner;
        if (!banner || banner->IsDissappearing() || banner->IsClosed()) RemoveScreen(i);
    }
    m_wasAutoScrolling = false;
    m_screens.empty() ? Close() : StartAutoScrolling();
}

bool ScrollingOfferPopup::TryRemoveSold(int index) {
    auto& banner = m_screens[static_cast<std::size_t>(index)].banner;
    auto offer = banner.As<OfferBanner>();
    auto product = banner.As<FailShopProductBanner>();
    if (offer && offer->GetActualOffer() && m_offerManager->IsOfferSold(offer->GetActualOffer()))
        SendScrollingOfferPurchasedAnalytics(m_offerManager->GetOfferIapId(offer->GetActualOffer()), index + 1,
                                             offer->ExtraMovesToGrant());
    else if (product && m_offerManager->IsShopProductOnCooldown())
        SendScrollingOfferPurchasedAnalytics(product->Data().ProductID, index + 1, 0);
    else
        return false;
    RemoveScreen(index);
    m_totalBannersSeen = 1;
    return true;
}

void ScrollingOfferPopup::RemoveScreen(int index) {
    m_screens.erase(m_screens.begin() + index);
    m_scrollingOffers->RemoveChild(index);
}

void ScrollingOfferPopup::SendScrollingOfferPurchasedAnalytics(const std::string& iapId, int offerPos, int extraMoves) {
    contracts::Parameters analytics{{"iap_product_id", iapId},
                                    {"offer_auto_scrolled", m_wasAutoScrolling ? "1" : "0"},
                                    {"price_usd", m_store->PriceInUsd(iapId)},
                                    {"offer_order", std::to_string(m_totalBannersSeen)},
                                    {"offer_position", std::to_string(offerPos)}};
    OfferManager::AddExtraMovesAnalytics(analytics, extraMoves);
    m_analyticsManager->SendAnalyticsEvent("scrolling_offer_purchased", analytics);
}

COMPONENT(ScrollingOfferPopup);

}  // namespace game::offers
