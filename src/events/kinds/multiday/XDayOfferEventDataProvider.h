// Answers what the shop, the levels and the reminders ask about the plant: its state, its rewards and what is free.
#pragma once
#include "events/kinds/multiday/XDayOfferEvent.h"
#include "events/kinds/multiday/XDayOfferStateDataContainer.h"
#include "foundation/records/RewardItem.h"
#include "framework/signals/Reactive.h"
#include "shared/Forward.h"

namespace game::events::multiday {

ENUM(PlantStates, IdleWithRewards, Shriveled, IdleNoRewards, Complete)

using RewardGroup = std::vector<Ref<records::IRewardItem>>;

class XDayOfferEventDataProvider : public Object, public contracts::IXDayOfferDataProvider, public ITickable {
public:
    ENUM_MEMBER(AnalyticsAction, Activate, Claim)
    using Offer = Ref<XDayOfferEvent>;
    using Option = Ref<XDayPurchaseOption>;

    void Tick() override;  // It looks for a change of the state once a second, for all who follow it.

    // --- the offer. Each answer of the server replaces it, so it is looked up each time.
    Offer CurrentEvent();

    Ref<contracts::IEvent> PlimvaleEvent() override { return CurrentEvent(); }

    std::optional<OptionPurchasedData> Purchase();
    Option GetCurrentPurchasedOption();
    Option GetShopPurchaseOption();
    RewardGroup GetDailyRewardItems(const XDayPurchaseOption& option);

    XDayOfferStateDataContainer& PrefsStateDataContainer();

    // --- the state
    XDayEventStates GetCurrentEventState() override;
    // It reports only changes, so ask for the present state first.
    Ref<signals::IObservableFromEvent<XDayEventStates>> CreateStateUpdateObservable() override;

    void UpdateState();  // Tells a change at once.

    PlantStates GetCurrentPlantState() { return GetPlantState(GetCurrentEventState()); }

    PlantStates GetPlantState(XDayEventStates state);

    // --- free power-ups
    static std::optional<PowerUp> GetPowerUpTypeByItemId(std::string_view itemId);  // Of a daily feature.
    std::vector<PowerUp> GetAvailableFreePowerUps() override;
    bool IsPowerUpFree(PowerUp powerUp) override;
    void SetPowerUpFreeStatus(PowerUp powerUp, bool isAvailable) override;
    void SetPowerUpFreeStatus(const std::vector<std::string>& itemIds, bool isAvailable);
    void ConsumeAllPowerUps();
    Ref<signals::IObservableFromEvent<bool>> OnPowerUpStatusChange() override;

    // --- times in seconds, names and looks
    double GetOptionTimeLeft();
    int GetOptionDaysLeft();
    double GetXDayOfferOsprinTimeLeft();
    static XDayEventOfferId GetOfferTier(const std::string& optionId);
    std::string GetOfferNameLocalized(const Option& option);
    static std::string GetPlantStyle(const std::string& optionId);

    // --- analytics
    void SendPurchaseAnalyticsData(AnalyticsAction action, const std::string& offerPrice);
    void SendPowerUpGainAnalytics();

    bool TutorialIsShowing = false;

private:
    bool IsOver(const Offer& offer);
    XDayEventStates StateWhenOver(const XDayOfferEvent& offer, const OptionPurchasedData& bought);
    bool NeedToShowTransition(const OptionPurchasedData& bought);
    std::vector<PowerUp> GetFreePowerUps();

    Inject<EventManager> m_eventManager;
    Inject<contracts::IUserPrefs> m_userData;
    Inject<XDayOfferEventManager> m_offers;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<analytics::AnalyticsManager> m_analyticsManager;
    std::optional<XDayOfferStateDataContainer> m_container;

    XDayEventStates m_lastState = XDayEventStates::None;
    double m_nextLook = 0;  // In seconds since the start.
    signals::ReactiveActionEvent<XDayEventStates> m_onState;
    signals::ReactiveActionEvent<bool> m_onPowerUpFreeStatusChange;
};

}  // namespace game::events::multiday
