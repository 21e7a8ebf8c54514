#include "events/kinds/multiday/XDayOfferStates.h"

#include "events/kinds/multiday/XDayFlowTimers.h"
#include "events/kinds/multiday/XDayOffersPurchasePopup.h"
#include "framework/ui/localisation/Localizer.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/assets/IndexedFactory.h"
#include "shared/bases/OsprinBilling.h"
#include "shared/contracts/IPopupService.h"

namespace game::events::multiday {

using records::ItemType;
using ui::Localizer;

// --- What all states share

double XDayPurchaseControlStateBase::GetTimer() {
    constexpr double LEAST_SECONDS = 5;
    double left = m_dataProvider->GetOptionTimeLeft();
    return left > 0 ? left : LEAST_SECONDS;
}

std::string XDayPurchaseControlStateBase::GetDaysLeftText() {
    return Localizer::Localize("SHOP/X_DAY_OFFER/DaysLeft",
                               {{"days", std::max(m_dataProvider->GetOptionDaysLeft(), 0)}});
}

// The record calls the power-ups by other names than the inventory does.
RewardGroup XDayPurchaseControlStateBase::PowerUpsOf(const XDayPurchaseOption& option) {
    RewardGroup group;
    for (auto& itemId : option.specialDailyFeature)
        if (auto powerUp = XDayOfferEventDataProvider::GetPowerUpTypeByItemId(itemId))
            group.push_back(New<records::RewardItem>(ItemType::PowerUp, 1, ToString(*powerUp)));
    return group;
}

// --- Before the purchase

void AvailableState::OnButtonClick() {
    auto offer = m_dataProvider->CurrentEvent();
    if (!offer) return;
    auto popup = m_popupService->ShowFromFactory<XDayOffersPurchasePopup>(
        [factory = Ref(m_offerPurchaseFactory)] { return factory->Create(); });
    if (popup) popup->SetModel(New<XDayOffersPurchasePopupModel>(offer));
}

std::string AvailableState::GetText(const XDayPurchaseOption&) {
    return Localizer::Localize("SHOP/X_DAY_OFFER/Activate");
}

double AvailableState::GetTimer() { return m_dataProvider->GetXDayOfferOsprinTimeLeft(); }

std::vector<RewardGroup> AvailableState::GetRewardsToShow(const XDayPurchaseOption& option) {
    return {PowerUpsOf(option), m_dataProvider->GetDailyRewardItems(option)};
}

void PurchaseState::OnButtonClick() {
    if (OnButtonClickOverride) OnButtonClickOverride();
}

std::string PurchaseState::GetText(const XDayPurchaseOption& option) {
    auto product = m_payments->GetProduct(option.productId);
    return product ? product->GetPriceString() : "";
}

// --- While the days pass

double ClaimedState::GetTimer() {
    auto bought = m_dataProvider->Purchase();
    int64_t now = bases::ClientOperationManagerBase::ServerUtcTime();
    return bought ? static_cast<double>(bought->claimingPeriodStart - now) / 1000 : 0;
}

std::vector<RewardGroup> ClaimedState::GetRewardsToShow(const XDayPurchaseOption& option) {
    return {PowerUpsOf(option), m_dataProvider->GetDailyRewardItems(option)};
}

void ReadyForClaimState::OnButtonClick() {
    auto offer = m_dataProvider->CurrentEvent();
    auto option = m_dataProvider->GetCurrentPurchasedOption();
    if (!offer || !option) return;
    auto claim = New<XDayOfferClaimDailyRewardOperation>(offer->Id(), option->productId);
    if (m_operationManager->ApplyOperation(claim) != records::ClientOperationResult::Succeed) return;
    m_dataProvider->SetPowerUpFreeStatus(option->specialDailyFeature, /*isAvailable=*/true);
    m_dataProvider->UpdateState();
    m_operationManager->Flush([provider = Ref<XDayOfferEventDataProvider>(m_dataProvider)](bool) {
        provider->SendPurchaseAnalyticsData(XDayOfferEventDataProvider::AnalyticsAction::Claim, "");
        provider->SendPowerUpGainAnalytics();
    });
}

// The coins of missed days have waited.
std::vector<RewardGroup> ReadyForClaimState::GetRewardsToShow(const XDayPurchaseOption& option) {
    auto daily = m_dataProvider->GetDailyRewardItems(option);
    auto offer = m_dataProvider->CurrentEvent();
    auto bought = m_dataProvider->Purchase();
    auto coins = std::ranges::find(daily, ItemType::Currency, [](auto& item) { return item->ItemType(); });
    if (offer && bought && !offer->perishableCoins && coins != daily.end())
        (*coins)->SetAmount((*coins)->Amount() * (1 + bought->timesSkippedFromLastClaim));
    return {PowerUpsOf(option), daily};
}

// --- When all days are over

static double RetainedTime(XDayRewardsRetainedTimer& timer, XDayOfferEventDataProvider& provider) {
    if (timer.TotalTime() > 0) return timer.TotalTime();
    auto offer = provider.CurrentEvent();
    return offer ? offer->rewardsRetainedTimeMinutes * 60.0 : 0;
}

double CompleteReadyToClaimState::GetTimer() { return RetainedTime(*m_rewardsRetainedTimer, *m_dataProvider); }

double CompleteStateRewardsLeftState::GetTimer() { return RetainedTime(*m_rewardsRetainedTimer, *m_dataProvider); }

std::string CompleteStateNoStreakState::GetText(const XDayPurchaseOption&) {
    return Localizer::Localize("SHOP/X_DAY_OFFER/CompleteNoStreak");
}

std::string CompleteStateWithStreakState::GetText(const XDayPurchaseOption&) {
    auto offer = m_dataProvider->CurrentEvent();
    auto days = std::to_string(offer ? offer->payoutDays : 0);
    return Localizer::Localize("SHOP/X_DAY_OFFER/PerfectStreak", {{"streak", days + "/" + days}});
}

static void InstallStates(Container& c) {
    using enum XDayEventStates;
    assets::InjectionIndexedFactory<XDayEventStates, XDayPurchaseControlStateBase> states(c);
    states.BindFor<AvailableState>(Available).FromNew();
    states.BindFor<ReadyToClaimTransitionState>(ReadyToClaimTransition).FromNew();
    states.BindFor<ReadyForClaimState>(ReadyToClaim).FromNew();
    states.BindFor<CompleteReadyToClaimState>(CompleteReadyToClaim).FromNew();
    states.BindFor<ClaimedState>(Claimed).FromNew();
    states.BindFor<CompleteStateRewardsLeftState>(CompletedRewardsLeft).FromNew();
    states.BindFor<CompleteStateNoStreakState>(CompletedNoStreak).FromNew();
    states.BindFor<CompleteStateWithStreakState>(CompletedWithStreak).FromNew();
    states.BindFor<PurchaseState>(Purchase).FromNew();
    states.BindIndexedDictionary();
    states.BindFinalFactory();
}

INSTALLER("App", InstallStates);

}  // namespace game::events::multiday
