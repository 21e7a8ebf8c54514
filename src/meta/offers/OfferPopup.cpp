#include "meta/offers/OfferPopup.h"

#include "audio/Core.h"
#include "engine/net/Network.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/economy/ShopSpriteMapping.h"
#include "meta/offers/OfferManager.h"
#include "meta/offers/ScrollingOfferPopup.h"
#include "meta/shop/PrePurchasePopup.h"
#include "shared/bases/OsprinBilling.h"
#include "shared/ui/timers/EventTimer.h"

namespace game::offers {

using contracts::Parameters;
using ui::LocalizedRichText;
using ui::PopupHost;

namespace {

// Pauses the strip around a banner, if there is one. The result refreshes that strip.
Action<bool> PauseStripAround(const Entity& banner) {
    auto strip = banner.FindInParents<ScrollingOfferPopup>();
    if (strip) strip->PauseScrolling();
    return [strip](bool) {
        if (strip) strip->RefreshScrollingOffers();
    };
}

}  // namespace

void ShowTaggedObjects(const std::vector<ui::TagObjectList>& lists, const std::vector<std::string>& tags) {
    for (auto& list : lists)
        for (auto& object : list.ObjectList) object->SetActive(std::ranges::count(tags, list.Tag) > 0);
}

// --- ProductPopup

void ProductPopup::Describe(Fields& f) {
    Popup::Describe(f);
    m_contents.Describe(f);
    STORED(m_shopView);
    f.Operation("OnConfirm", this, &ProductPopup::OnBuyTapped);
}

void ProductPopup::OnAwake() {
    Popup::OnAwake();
    m_popupClosedSubscription = PopupHost::Instance()->OnPopupClosed().Add(this, &ProductPopup::OnPopupClosed);
}

void ProductPopup::OnDestroyed() {
    m_popupClosedSubscription.Dispose();
    Popup::OnDestroyed();
}

void ProductPopup::OnPopupClosed(const Ref<ui::Popup>& popup) {
    if (popup == ParentPopup) Close();
}

void ProductPopup::Close() {
    Popup::Close();
    if (auto callback = std::exchange(m_callback, {})) callback();
}

void ProductPopup::OnBuyTapped() {
    bool hasGivenUpLevel = ParentPopup && ParentPopup->IsDissappearing();
    if (!hasGivenUpLevel) OnConfirm();
}

std::string ProductPopup::GetLandingScreen() const { return m_shopView ? m_shopView->GetLandingScreen() : ""; }

void ProductPopup::SetLandingScreen(const std::string& landingScreen) {
    if (m_shopView) m_shopView->SetLandingScreen(landingScreen);
}

bool ProductPopup::CanBuy(const std::string& className) const {
    if (m_product && m_shopView) return true;
    LogError(className + (m_product ? " doesn't have m_shopView" : " doesn't have product"));
    return false;
}

bool ProductPopup::PassBackKeyToParent() {
    if (!ParentPopup || !ParentPopup->IsActiveAndEnabled()) return false;
    ParentPopup->BackButtonPress();
    return true;
}

// --- OfferPopup

void OfferPopup::Describe(Fields& f) {
    ProductPopup::Describe(f);
    f("defaultSkin", m_defaultSkin);
    STORED(m_badgeSprite, m_badgeRibbon, m_priceOldBtn, m_priceNewBtn, m_discountTexts, m_buttonContainer, m_spinner);
    STORED(m_baseBackground, m_dynamicObjects);
    f.Operation("OnPlayerClose", this, &OfferPopup::OnPlayerClose);
}

std::string OfferPopup::OfferAnalyticsType() const { return OfferManager::REGULAR_OFFERS; }

bool OfferPopup::IsPassEvent(const Offer& offer) const {
    auto handler = m_offerManager->FindHandler(offer);
    return handler && !handler->RequiresShopConfigProduct();
}

bool OfferPopup::Setup(const Offer& offer, double timeLeft, Action<> callback, const std::string& iapIdOverride,
                       const std::string& iapIdReferenceOverride) {
    m_buttonContainer->SetActive(true);
    if (m_spinner) m_spinner->SetActive(false);
    if (GetLandingScreen().empty()) SetLandingScreen("offer");
    m_offer = offer;
    m_timeLeft = timeLeft;
    m_callback = std::move(callback);

    m_productId = iapIdOverride.empty() ? offer->IapID : iapIdOverride;
    auto& referenceId = iapIdReferenceOverride.empty() ? offer->ReferenceIapID : iapIdReferenceOverride;
    m_product = m_store->FindShopProduct(m_productId);
    m_iap = m_store->FindStoreProduct(m_productId);
    auto reference = referenceId.empty() ? nullptr : m_store->FindStoreProduct(referenceId);
    bool known = m_product || IsPassEvent(offer);
    if (!known) LogError("Could not find product: " + m_productId);
    if (!m_iap) LogError("Could not find item in Osprin catalog: " + m_productId);
    if (!referenceId.empty() && !reference) LogError("Could not reference item in Osprin catalog: " + referenceId);
    if (!known || !m_iap) {
        CloseImmediate();
        return false;
    }
    m_store->SendImpression(m_iap);
    return SetOfferVisuals(offer, timeLeft, m_iap->GetPriceString(), reference ? reference->GetPriceString() : "");
}

bool OfferPopup::SetOfferVisuals(const Offer& offer, double timeLeft, const std::string& price,
                                 const std::string& oldPrice) {
    m_contents.Show(m_product ? *m_product : records::ShopProduct());
    if (auto timer = Owner()->FindInChildren<ui::EventTimer>()) timer->StartSelfUpdate(timeLeft);
    if (auto header = FindHeader(); header && !offer->Title.empty()) header->SetKey(offer->Title);
    SetPrices(price, oldPrice);
    SetDiscounts(offer->DiscountPercentage);
    if (offer->AssetBundle.empty()) SetSkinVisual(offer->SkinName);
    if (offer->Tags.empty()) offer->Tags = {"Normal"};
    ShowTaggedObjects(m_dynamicObjects, offer->Tags);
    return true;
}

void OfferPopup::SetPrices(const std::string& price, const std::string& oldPrice) {
    m_priceOldBtn->Owner()->SetActive(!oldPrice.empty());
    m_priceOldBtn->SetText(oldPrice);
    m_priceNewBtn->SetText(price);
}

void OfferPopup::SetDiscounts(int percentage) {
    for (auto& text : m_discountTexts) {
        text->Owner()->Parent()->SetActive(percentage >= 1);
        text->SetArgument("number", percentage);
    }
}

void OfferPopup::SetSkinVisual(const std::string& skinName) {
    if (skinName.empty()) return;
    auto wrapper = m_spriteMapping->GetWrapperSprite(skinName).first;
    m_baseBackground->SetSprite(wrapper ? wrapper : m_defaultSkin);
}

Ref<LocalizedRichText> OfferPopup::FindHeader() const {
    auto header = Owner()->FindDeep("Header");
    return header ? header->FindInChildren<LocalizedRichText>(Include::Inactive) : nullptr;
}

std::string OfferPopup::TryGetTitleText() const {
    auto header = FindHeader();
    return header ? header->LocalizationKey() : "";
}

void OfferPopup::OnConfirm() {
    if (!CanBuy("OfferPopup")) return;
    int moves = ExtraMovesToGrant();
    Parameters analytics{{"offer", "1"},
                         {"trigger", m_offer ? ToString(m_offer->TriggerType) : ""},
                         {"trigger_value", m_offer ? std::to_string(m_offer->TriggerValue) : ""}};
    OfferManager::AddExtraMovesAnalytics(analytics, moves);
    Action<> onSuccess = [manager = Ref<OfferManager>(m_offerManager), offer = m_offer, moves] {
        manager->OfferPurchased(offer, moves);
    };
    m_shopView->Buy({.product = m_iap,
                     .confirmation = shop::ConfirmShopProduct(m_productId, "offer", TryGetTitleText(), m_timeLeft),
                     .successCallback = onSuccess,
                     .closedCallback = PauseStripAround(*Owner()),
                     .additionalAnalytics = analytics});
}

void OfferPopup::OnPlayerClose() {
    if (m_onPlayerCloseCallback) m_callback = std::exchange(m_onPlayerCloseCallback, {});
    Close();
}

COMPONENT(OfferPopup);

// --- OfferBanner

void OfferExtraMovesSection::Describe(Fields& f) { STORED(m_badgeText); }

void OfferExtraMovesSection::Show(int moves) {
    Owner()->SetActive(moves > 0);
    if (moves > 0) m_badgeText->SetArgument("amount", moves);
}

COMPONENT(OfferExtraMovesSection);

void OfferBanner::Describe(Fields& f) {
    OfferPopup::Describe(f);
    STORED(m_extraMovesSection);
}

void OfferBanner::BackButtonPress() {
    if (PassBackKeyToParent()) OnPlayerClose();
}

bool OfferBanner::SetOfferVisuals(const Offer& offer, double timeLeft, const std::string& price,
                                  const std::string& oldPrice) {
    OfferPopup::SetOfferVisuals(offer, timeLeft, price, oldPrice);
    SetupExtraMoves(offer);
    return true;
}

void OfferBanner::SetupExtraMoves(const Offer& offer) {
    m_extraMoves = 0;
    if (m_extraMovesSection)
        m_extraMovesSection->Show(ResolveExtraMoves(offer, /*grantsMovesByDefault=*/false));
    else if (offer->ExtraMovesAmount > 0)
        LogError("[OfferBanner] Offer " + offer->OfferID + " has ExtraMovesAmount " +
                 std::to_string(offer->ExtraMovesAmount) + " but banner " + Owner()->Name() +
                 " has no OfferExtraMovesSection; no moves will be granted.");
}

int OfferBanner::ResolveExtraMoves(const Offer& offer, bool grantsMovesByDefault) {
    return m_extraMoves = m_offerManager->GetExtraMoves(offer, grantsMovesByDefault);
}

void OfferBanner::SetPlusMovesTexts(const std::vector<Ref<LocalizedRichText>>& texts, int moves) {
    for (auto& text : texts)
        if (text) text->SetArgument("amount", moves);
}

COMPONENT(OfferBanner);

// --- FailShopProductBanner

void FailShopProductBanner::Describe(Fields& f) {
    ProductPopup::Describe(f);
    STORED(m_priceButtonText, m_productName, m_productIcon, m_productIconGlow, m_coinIcons);
}

void FailShopProductBanner::BackButtonPress() {
    if (PassBackKeyToParent()) Close();
}

bool FailShopProductBanner::Setup(const records::ShopProductInFailScreenConfigData& data, Action<> callback) {
    m_data = data;
    m_productId = data.ProductID;
    m_callback = std::move(callback);
    if (!FindProduct()) {
        CloseImmediate();
        return false;
    }
    if (GetLandingScreen().empty()) SetLandingScreen("level_fail_shop_product_banner");
    m_store->SendImpression(m_iap);
    SetOfferVisuals(m_iap->GetPriceString());
    return true;
}

bool FailShopProductBanner::FindProduct() {
    if (!m_osprinServices->IsLoggedIn() || m_osprinServices->InternetReachability() == Reachability::None) return false;
    m_product = m_store->FindShopProduct(m_productId);
    m_iap = m_store->FindStoreProduct(m_productId);
    if (m_product && !m_product->bundleItems.empty()) return static_cast<bool>(m_iap);
    LogError((m_product ? "Product doesn't have any bundled items: " : "Could not find product: ") + m_productId);
    return false;
}

void FailShopProductBanner::SetOfferVisuals(const std::string& price) {
    m_contents.Show(*m_product);
    m_priceButtonText->SetText(price);
    m_productName->SetKey(m_product->name);
    m_productIcon->Owner()->SetActive(m_contents.HasItems());
    m_productIconGlow->SetActive(m_contents.HasItems());
    if (m_contents.HasItems()) {
        if (auto picture = m_spriteMapping->GetIAPProductItemBackground(m_product->itemBackgroundId))
            m_productIcon->SetSprite(picture);
    } else if (m_data.CoinIconIndex >= 0 && m_data.CoinIconIndex < std::ssize(m_coinIcons)) {
        for (int i = 0; auto& icon : m_coinIcons) icon->SetActive(i++ == m_data.CoinIconIndex);
    }
}

void FailShopProductBanner::OnConfirm() {
    if (!CanBuy("FailShopProductBanner")) return;
    m_shopView->Buy({.product = m_iap,
                     .confirmation = shop::ConfirmShopProduct(m_productId, "fail_shop"),
                     .openCallback = [] { audio::Core::PostEvent("ui/ui_buyshop"); },
                     .successCallback = {Ref<OfferManager>(m_offerManager), &OfferManager::FailShopProductPurchased},
                     .closedCallback = PauseStripAround(*Owner())});
}

COMPONENT(FailShopProductBanner);

}  // namespace game::offers
