#include "events/kinds/piggybank/PiggyBankEventPopup.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/hub/EventManager.h"
#include "events/kinds/piggybank/PiggyBankEvent.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/landing/LandingScreenManager.h"
#include "meta/offers/OfferManager.h"
#include "meta/shop/PrePurchasePopup.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/ui/timers/TimerAsync.h"
#include "shared/ui/tooltips/NoticeTooltips.h"

namespace game::events::piggybank {
namespace {

using Animation = ui::SkeletalGraphicAnimator::Animation;

struct PigAnimations {
    Animation appear, idle, jump;
};

// These are for an empty pig, one that can be bought, and a full one.
const PigAnimations& AnimationsFor(int fill) {
    constexpr bool LOOP = true;
    static const PigAnimations ANIMATIONS[] = {
        {{"PopUp_In"}, {"PopUP_Idle_Empty", LOOP}, {"PopUp_Win_Lot_Coins_Empty"}},
        {{"PopUp_In_Half_Full"}, {"PopUp_Idle_Half_Full", LOOP}, {"PopUP_Win_Lot_Coins_Half_Full"}},
        {{"PopUp_IN_FULL"}, {"FILLED_STATE", LOOP}, {"PopUP_Win_Lot_Coins_Full"}}};
    return ANIMATIONS[fill];
}

// A bank that is neither empty nor full must not look so.
float ShownFill(float fill) {
    if (fill <= 0 || fill >= 1) return Clamp01(fill);
    return std::clamp(fill, 0.04f, 0.95f);
}

}  // namespace

// --- The part that sells

void PiggyBankOfferView::Describe(Fields& f) {
    ShopViewBase::Describe(f);
    STORED(m_errorIcon);
}

void PiggyBankOfferView::OnAwake() {
    ShopViewBase::OnAwake();
    SetErrorMessageState(/*visible=*/false);
}

void PiggyBankOfferView::SetErrorMessageState(bool visible) {
    m_errorIcon->SetActive(visible);
    if (auto popup = visible ? Find<PiggyBankEventPopup>() : nullptr) popup->OnStoreClosed();
}

// --- The popup

void PiggyBankEventPopup::Describe(Fields& f) {
    EventPopup::Describe(f);
    STORED(m_offerView, m_infoPopup, m_piggyCoinsCounter, m_minimumClaimableAmount, m_maximumClaimableAmount);
    STORED(m_topDescriptionText, m_descriptionText, m_playButton, m_buyButton, m_notEnoughCoinsButton);
    STORED(m_buttonText, m_notEnoughCoinsButtonText, m_progressBar, m_piggyBackground, m_goldenBGSprite);
    STORED(m_progressContainer, m_eventEndedContainer, m_minimumPurchaseHolder, m_minimumPurchaseIcon);
    STORED(m_tooltipTransform, m_piggyAnimator);
    STORED(m_notFullEnoughTooltipLocalization, m_noNetworkConnectionTooltipLocalization);
    f.Operation("ClickPiggy", this, &PiggyBankEventPopup::ClickPiggy);
    f.Operation("ClickBuy", this, &PiggyBankEventPopup::ClickBuy);
    f.Operation("Play", this, &PiggyBankEventPopup::Play);
    f.Operation("ShowNotEnoughCoinsInfo", this, &PiggyBankEventPopup::ShowNotEnoughCoinsInfo);
}

Ref<PiggyBankEvent> PiggyBankEventPopup::Pig() {
    RefreshEventData();
    return m_eventReference.As<PiggyBankEvent>();
}

void PiggyBankEventPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    EventPopup::Setup(ev, std::move(onCloseCallback));
    auto pig = Pig();
    if (!pig || !pig->IsPlayerEligible()) return CloseImmediate();
    if (pig->IsFull()) m_piggyBackground->SetSprite(m_goldenBGSprite);
    UpdateTimer(/*animateClock=*/true);
    RegisterUpdate();
    RefreshValues();
    m_offerView->SetLandingScreen("EventPiggyBank");
    m_offerView->WaitForInitialization({this, &PiggyBankEventPopup::SetPurchaseButton}, /*showSpinner=*/true);
    StartRoutine(SetInitialAnimation());
}

void PiggyBankEventPopup::RefreshValues() {
    auto pig = Pig();
    if (!pig) return Close();
    ShowFill(*pig);
    m_isLastChance = m_eventManager->HasEventEnded(pig);
    if (m_isLastChance && !pig->HasLastChance()) return Close();
    ShowView(*pig);
    if (pig->completionTimeMinutes > 0 && pig->GetCoinsInBank() < 1) m_timerAsync->Owner()->SetActive(false);
}

void PiggyBankEventPopup::ShowFill(const PiggyBankEvent& pig) {
    m_fill = pig.IsFull() ? Fill::Full : pig.CanBeBought() ? Fill::Half : Fill::Empty;
    m_piggyCoinsCounter->SetText(std::to_string(pig.GetCoinsInBank()));
    m_minimumClaimableAmount->SetText(std::to_string(pig.allowPurchaseThreshold));
    m_maximumClaimableAmount->SetText(std::to_string(pig.piggyCapacity));
    m_progressBar->SetFillAmount(ShownFill(pig.GetProgressToNextReward(pig.GetCoinsInBank())));
    auto& marker = m_minimumPurchaseIcon->Rect();
    float width = m_minimumPurchaseHolder->Rect().Size().x;
    marker.SetAnchoredPosition(
        {width * pig.GetProgressToNextReward(pig.allowPurchaseThreshold), marker.AnchoredPosition().y});
}

void PiggyBankEventPopup::ShowView(const PiggyBankEvent& pig) {
    bool isNew = pig.GetCoinsInBank() == 0 || !m_eventManager->HasEventInfoBeenShown(m_eventReference);
    m_eventEndedContainer->SetActive(m_isLastChance);
    m_progressContainer->SetActive(!m_isLastChance && m_fill != Fill::Full);
    m_descriptionText->Owner()->SetActive(!m_isLastChance);
    if (m_isLastChance) {
        m_timerAsync->Owner()->SetActive(false);
        m_topDescriptionText->SetKey("EVENTS/PIGGY_BANK/LastChanceTitle");
        return ShowButton(m_buyButton);
    }
    if (isNew) {
        ShowTexts("FirstEntry");
        return ShowButton(m_playButton);
    }
    if (m_fill == Fill::Empty) {
        m_descriptionText->SetArgument("amount", pig.allowPurchaseThreshold - pig.GetCoinsInBank());
        ShowTexts("NotEnoughToPurchase");
        return ShowButton(m_notEnoughCoinsButton);
    }
    ShowButton(m_buyButton);
    if (m_fill == Fill::Half) {
        ShowTexts("EnoughToPurchase");
        m_manager->SaveThresholdShown(pig);
    } else {
        ShowTexts("BankFull");
        m_manager->SaveFullPopupShown(pig);
    }
}

void PiggyBankEventPopup::ShowTexts(const std::string& key) {
    m_topDescriptionText->SetKey("EVENTS/PIGGY_BANK/" + key + "Title");
    m_descriptionText->SetKey("EVENTS/PIGGY_BANK/" + key);
}

void PiggyBankEventPopup::ShowButton(const Ref<Button>& shown) {
    for (auto& button : {m_playButton, m_buyButton, m_notEnoughCoinsButton})
        button->Owner()->SetActive(button == shown);
    m_buyButton->SetInteractable(CanSell());
}

// The button then explains why there is no price.
void PiggyBankEventPopup::OnStoreClosed() { m_buyButton->SetInteractable(true); }

// --- The pig

Routine PiggyBankEventPopup::SetInitialAnimation() {
    co_await Frames(1);
    auto& animations = AnimationsFor(static_cast<int>(m_fill));
    m_piggyAnimator->PushAnimation(animations.idle);
    m_piggyAnimator->SetAnimation(animations.appear);
}

void PiggyBankEventPopup::ClickPiggy() {
    audio::Core::PostEvent(m_fill == Fill::Empty ? "event/piggybank/piggy_appear_tap_empty"
                                                 : "event/piggybank/piggy_appear_tap_full");
    auto& animations = AnimationsFor(static_cast<int>(m_fill));
    m_piggyAnimator->ClearStack();
    m_piggyAnimator->PushAnimation(animations.idle);
    m_piggyAnimator->SetAnimation(animations.jump);
    Signals::Send(contracts::HapticsSignals::HapticEffect{records::HapticEffect::Selection});
}

// --- The purchase

bool PiggyBankEventPopup::CanSell() const { return m_product && !m_payments->IsOnItsWay(m_product->GetName()); }

void PiggyBankEventPopup::SetPurchaseButton() {
    m_isStoreOpen = true;
    auto pig = Pig();
    if (!pig) return;
    m_product = m_payments->GetProduct(pig->shopConfigProduct);
    if (!m_product) return LogError("No product in osprin " + pig->shopConfigProduct);
    for (auto& price : {m_buttonText, m_notEnoughCoinsButtonText}) price->SetText(m_product->GetPriceString());
    m_buyButton->SetInteractable(CanSell());
    if (pig->CanBeBought())
        Signals::Send(offers::OfferOpenedEvent{.ProductId = pig->shopConfigProduct,
                                               .LandingScreen = "main_screen",
                                               .OfferType = "piggy_bank",
                                               .TriggerType = "event"});
}

void PiggyBankEventPopup::ClickBuy() {
    if (!m_product) return ShowTooltip(m_noNetworkConnectionTooltipLocalization);
    auto pig = Pig();
    if (!pig || !pig->CanBeBought() || !CanSell()) return RefreshValues();
    int coins = pig->GetCoinsInBank();
    m_userData->Set(PiggyBankEvent::PURCHASED_COINS_KEY, coins);
    m_offerView->TryPurchase(
        {.product = m_product,
         .confirmation = shop::ConfirmShopProduct(pig->shopConfigProduct, "piggybank", "EVENTS/PIGGY_BANK/Title",
                                                  /*timeLeft=*/0, coins),
         .successCallback =
             [self = Ref(this), coins] {
                 if (self) self->OnPurchased(coins);
             },
         .closedCallback =
             [self = Ref(this)](bool) {
                 if (self && !self->IsDissappearing()) self->RefreshValues();
             },
         .purchaseMetaData = {{"event_id", pig->Id()},
                              {"data_type", "piggybank"},
                              {"fallback_coin_count", std::to_string(coins)}}});
}

void PiggyBankEventPopup::OnPurchased(int coins) {
    if (auto pig = Pig())
        m_eventManager->SendEventProgressAnalytics(
            pig, {.scoreOverride = coins, .additional = {{"event_purchase", "piggy_bank"}}});
    Close();  // The bought pig comes by itself, to be broken.
}

// After its end, a pig is offered for a last time. If it is not bought then, the event is over. While the store
// cannot be reached, as without a network, there was no chance, so the offer comes again.
void PiggyBankEventPopup::OnDisappearing() {
    EventPopup::OnDisappearing();
    if (!std::exchange(m_isLastChance, false) || !m_isStoreOpen) return;
    if (auto pig = Pig()) m_eventManager->ClaimAndEndEvent(pig, {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
}

// --- The other buttons

void PiggyBankEventPopup::Play() {
    Close();
    m_landingScreenManager->AutoOpenPlayPopup(/*fromLandingScreen=*/false, "PiggyBank");
}

void PiggyBankEventPopup::OnInfoButtonClicked() {
    m_popupService->ShowFromBundle<ui::Popup>(m_infoPopup);
    if (m_eventReference) m_eventManager->SetInfoSeen(*m_eventReference);
}

void PiggyBankEventPopup::ShowTooltip(const ui::LocalizationKey& text) {
    auto tooltip = ui::PopupHost::ShowToolTip<ui::NotificationsTooltip>("piggybank");
    if (!tooltip) return;
    tooltip->Owner()->SetPosition(m_tooltipTransform->Position());
    tooltip->SetLocalizationKey(text.Value);
}

COMPONENT(PiggyBankOfferView);
COMPONENT(PiggyBankEventPopup);

}  // namespace game::events::piggybank
