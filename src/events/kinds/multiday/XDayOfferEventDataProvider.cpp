#include "events/kinds/multiday/XDayOfferEventDataProvider.h"

#include "engine/core/Game.h"
#include "events/hub/EventManager.h"
#include "framework/ui/localisation/Localizer.h"
#include "shared/analytics/AnalyticsManager.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/inventory/InventoryHelper.h"

namespace game::events::multiday {

using enum XDayEventStates;

constexpr std::pair<const char*, PowerUp> FEATURES[] = {
    {"ShootingStar", PowerUp::CherryBomb}, {"SlingShot", PowerUp::Hammer}, {"Shuffle", PowerUp::Shuffle}};

void XDayOfferEventDataProvider::Tick() {
    if (Time::Real() < m_nextLook || !m_userData->IsInit()) return;
    m_nextLook = Time::Real() + 1;
    UpdateState();
}

void XDayOfferEventDataProvider::UpdateState() {
    auto state = GetCurrentEventState();
    if (std::exchange(m_lastState, state) == state) return;
    if (CurrentEvent()) PrefsStateDataContainer().SetLastShownState(state);
    m_onState.Invoke(state);
}

Ref<signals::IObservableFromEvent<XDayEventStates>> XDayOfferEventDataProvider::CreateStateUpdateObservable() {
    return m_onState.AsObservable();
}

Ref<signals::IObservableFromEvent<bool>> XDayOfferEventDataProvider::OnPowerUpStatusChange() {
    return m_onPowerUpFreeStatusChange.AsObservable();
}

// --- The offer

// The services that it needs may still be under construction when this object is made.
XDayOfferStateDataContainer& XDayOfferEventDataProvider::PrefsStateDataContainer() {
    if (!m_container) m_container.emplace(*this, m_eventManager, m_userData);
    return *m_container;
}

XDayOfferEventDataProvider::Offer XDayOfferEventDataProvider::CurrentEvent() {
    return m_eventManager->GetCurrentEvent<XDayOfferEvent>();
}

std::optional<OptionPurchasedData> XDayOfferEventDataProvider::Purchase() {
    auto offer = CurrentEvent();
    return offer ? m_offers->GetPurchase(offer) : std::nullopt;
}

XDayOfferEventDataProvider::Option XDayOfferEventDataProvider::GetCurrentPurchasedOption() {
    auto offer = CurrentEvent();
    return offer ? m_offers->GetCurrentPurchasedOption(offer) : nullptr;
}

XDayOfferEventDataProvider::Option XDayOfferEventDataProvider::GetShopPurchaseOption() {
    auto offer = CurrentEvent();
    return offer ? m_offers->GetShopPurchaseOption(offer) : nullptr;
}

RewardGroup XDayOfferEventDataProvider::GetDailyRewardItems(const XDayPurchaseOption& option) {
    RewardGroup items;
    for (auto& item : m_rewardManager->GetConvertedItems(option.dailyRewards))
        items.push_back(New<records::RewardItem>(item));
    return items;
}

// --- The state

XDayEventStates XDayOfferEventDataProvider::GetCurrentEventState() {
    auto offer = CurrentEvent();
    if (!offer) return None;
    auto bought = m_offers->GetPurchase(offer);
    if (!bought) return Available;
    if (IsOver(offer)) return StateWhenOver(*offer, *bought);
    bool isReady = !m_offers->HasAlreadyClaimedInCurrentPeriodOfTime(offer) &&
                   bought->claimingPeriodStart < bases::ClientOperationManagerBase::ServerUtcTime();
    if (!isReady) return Claimed;
    return NeedToShowTransition(*bought) ? ReadyToClaimTransition : ReadyToClaim;
}

bool XDayOfferEventDataProvider::IsOver(const Offer& offer) {
    return m_eventManager->HasEventEnded(offer) || m_offers->HasEventClaimed(offer);
}

XDayEventStates XDayOfferEventDataProvider::StateWhenOver(const XDayOfferEvent& offer,
                                                          const OptionPurchasedData& bought) {
    bool isRetained =
        offer.rewardsRetainedTimeMinutes > 0 && PrefsStateDataContainer().TimerStatus() != FlowTimerStatus::Passed;
    if (bought.timesSkippedFromLastClaim > 0) {
        if (isRetained && !offer.perishableCoins) return CompleteReadyToClaim;
    } else if (isRetained && !GetFreePowerUps().empty()) {
        return CompletedRewardsLeft;
    }
    return bought.timesSkipped + bought.timesSkippedFromLastClaim < 1 ? CompletedWithStreak : CompletedNoStreak;
}

bool XDayOfferEventDataProvider::NeedToShowTransition(const OptionPurchasedData& bought) {
    if (PrefsStateDataContainer().TransitionHasBeenShown()) return false;
    auto last = PrefsStateDataContainer().LastShownState();
    if (last == ReadyToClaim) return bought.timesSkippedFromLastClaim > 0;
    return last == ReadyToClaimTransition || last == Available || last == Claimed;
}

PlantStates XDayOfferEventDataProvider::GetPlantState(XDayEventStates state) {
    if (state == ReadyToClaim) return PlantStates::IdleWithRewards;
    if (state == Claimed) return PlantStates::IdleNoRewards;
    if (state != ReadyToClaimTransition) return PlantStates::Complete;
    auto bought = Purchase();
    return bought && bought->timesSkippedFromLastClaim > 0 ? PlantStates::Shriveled : PlantStates::IdleNoRewards;
}

// --- Free power-ups

std::optional<PowerUp> XDayOfferEventDataProvider::GetPowerUpTypeByItemId(std::string_view itemId) {
    for (auto& [id, powerUp] : FEATURES)
        if (itemId == id) return powerUp;
    return {};
}

// Those that the last claim has brought and that are not used yet. An unknown item in the record is skipped.
std::vector<PowerUp> XDayOfferEventDataProvider::GetFreePowerUps() {
    std::vector<PowerUp> free;
    if (auto option = GetCurrentPurchasedOption())
        for (auto& itemId : option->specialDailyFeature)
            if (auto powerUp = GetPowerUpTypeByItemId(itemId);
                powerUp && PrefsStateDataContainer().IsPowerUpAvailable(*powerUp))
                free.push_back(*powerUp);
    return free;
}

std::vector<PowerUp> XDayOfferEventDataProvider::GetAvailableFreePowerUps() {
    auto free = GetFreePowerUps();
    if (free.empty()) return free;
    auto state = GetCurrentEventState();
    bool areOffered = state == CompleteReadyToClaim || state == Claimed || state == CompletedRewardsLeft;
    return areOffered ? free : std::vector<PowerUp>();
}

bool XDayOfferEventDataProvider::IsPowerUpFree(PowerUp powerUp) {
    return std::ranges::count(GetAvailableFreePowerUps(), powerUp) > 0;
}

void XDayOfferEventDataProvider::SetPowerUpFreeStatus(PowerUp powerUp, bool isAvailable) {
    PrefsStateDataContainer().SetPowerUpAvailable(powerUp, isAvailable);
    m_onPowerUpFreeStatusChange.Invoke(isAvailable);
}

void XDayOfferEventDataProvider::SetPowerUpFreeStatus(const std::vector<std::string>& itemIds, bool isAvailable) {
    for (auto& itemId : itemIds)
        if (auto powerUp = GetPowerUpTypeByItemId(itemId)) SetPowerUpFreeStatus(*powerUp, isAvailable);
}

void XDayOfferEventDataProvider::ConsumeAllPowerUps() {
    for (auto powerUp : GetFreePowerUps()) SetPowerUpFreeStatus(powerUp, /*isAvailable=*/false);
}

// --- Times, names and looks

double XDayOfferEventDataProvider::GetOptionTimeLeft() {
    auto offer = CurrentEvent();
    return offer ? m_offers->GetOptionTimeLeft(offer) : 0;
}

int XDayOfferEventDataProvider::GetOptionDaysLeft() {
    auto offer = CurrentEvent();
    return offer ? m_offers->GetOptionDaysLeft(offer) : -1;
}

double XDayOfferEventDataProvider::GetXDayOfferOsprinTimeLeft() {
    auto offer = CurrentEvent();
    return offer ? m_offers->GetEventDurationLeft(offer) : 0;
}

XDayEventOfferId XDayOfferEventDataProvider::GetOfferTier(const std::string& optionId) {
    auto tier = XDayEventOfferId::None;
    return TryParseEnum(ToLower(optionId), tier) ? tier : XDayEventOfferId::None;
}

std::string XDayOfferEventDataProvider::GetOfferNameLocalized(const Option& option) {
    constexpr const char* KEYS[] = {"", "SHOP/X_DAY_OFFER/FirstOffer", "SHOP/X_DAY_OFFER/SecondOffer",
                                    "SHOP/X_DAY_OFFER/ThirdOffer"};
    auto offer = CurrentEvent();
    auto tier = option ? GetOfferTier(option->optionId) : XDayEventOfferId::None;
    if (!offer || tier == XDayEventOfferId::None) return "";
    return ui::Localizer::Localize(KEYS[Bits(tier)], {{"days", offer->payoutDays}});
}

std::string XDayOfferEventDataProvider::GetPlantStyle(const std::string& optionId) {
    auto tier = GetOfferTier(optionId);
    return tier == XDayEventOfferId::noble      ? "NobleOffer"
           : tier == XDayEventOfferId::majestic ? "MajesticOffer"
                                                : "CuteOffer";
}

// --- Analytics

void XDayOfferEventDataProvider::SendPurchaseAnalyticsData(AnalyticsAction action, const std::string& offerPrice) {
    auto offer = CurrentEvent();
    auto option = GetCurrentPurchasedOption();
    if (!offer) return;
    m_analyticsManager->SendOfferPurchasedAnalytics(
        {.OfferPurchased = option ? option->productId : "",
         .OfferPrice = offerPrice,
         .OfferNumber = option ? std::to_string(offer->optionPurchasedData->timesClaimed) : "",
         .OfferLength = std::to_string(offer->payoutDays),
         .CampaignID = offer->Id(),
         .OfferTier = std::to_string(Bits(option ? GetOfferTier(option->optionId) : XDayEventOfferId::None)),
         .EventName = "x_day_offer",
         .AdditionalData = {{"action", ToString(action)}}});
}

void XDayOfferEventDataProvider::SendPowerUpGainAnalytics() {
    using inventory::InventoryHelper;
    auto option = GetCurrentPurchasedOption();
    if (!option) return;
    for (auto& itemId : option->specialDailyFeature) {
        auto powerUp = GetPowerUpTypeByItemId(itemId);
        if (!powerUp) continue;
        auto name = ToString(*powerUp);
        m_analyticsManager->SendAnalyticsEvent(
            "item_gain", {{"item_category", InventoryHelper::GetItemCategoryName(records::ItemType::PowerUp, name)},
                          {"item", InventoryHelper::GetItemAnalyticName(records::ItemType::PowerUp, name)},
                          {"amount_item", "1"},
                          {"action", "Claim"},
                          {"action_sub1", "subscription_offer_claim"}});
    }
}

static void InstallDataProvider(Container& c) {
    c.Single<XDayOfferEventDataProvider, contracts::IXDayOfferDataProvider, contracts::IPowerUpFreeProvider>();
}

INSTALLER("App", InstallDataProvider);

}  // namespace game::events::multiday
