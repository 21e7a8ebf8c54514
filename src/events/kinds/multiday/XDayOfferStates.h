// What the plant's tile shows in each state of the offer, and what its button does.
#pragma once
#include "events/kinds/multiday/XDayOfferEventDataProvider.h"
#include "shared/Forward.h"

namespace game::server {
class ClientOperationManager;
}

namespace game::events::multiday {

class XDayOffersPurchasePopup;
class XDayRewardsRetainedTimer;

class XDayPurchaseControlStateBase : public Object {
public:
    virtual void OnButtonClick() {}

    virtual std::string GetText(const XDayPurchaseOption&) { return ""; }

    virtual double GetTimer();  // In seconds.

    // Each group has a holder of its own.
    virtual std::vector<RewardGroup> GetRewardsToShow(const XDayPurchaseOption&) { return {}; }

    std::string GetDaysLeftText();

protected:
    static RewardGroup PowerUpsOf(const XDayPurchaseOption& option);

    Inject<XDayOfferEventDataProvider> m_dataProvider;
};

class AvailableState : public XDayPurchaseControlStateBase {
public:
    void OnButtonClick() override;
    std::string GetText(const XDayPurchaseOption& option) override;
    double GetTimer() override;
    std::vector<RewardGroup> GetRewardsToShow(const XDayPurchaseOption& option) override;

private:
    Inject<Factory<XDayOffersPurchasePopup>> m_offerPurchaseFactory;
    Inject<contracts::IPopupService> m_popupService;
};

class PurchaseState : public AvailableState {  // One of the options in the popup that sells them.
public:
    void OnButtonClick() override;
    std::string GetText(const XDayPurchaseOption& option) override;

    Action<> OnButtonClickOverride;

private:
    Inject<bases::OsprinBilling> m_payments;
};

class ClaimedState : public XDayPurchaseControlStateBase {
public:
    std::string GetText(const XDayPurchaseOption&) override { return GetDaysLeftText(); }

    double GetTimer() override;
    std::vector<RewardGroup> GetRewardsToShow(const XDayPurchaseOption& option) override;
};

class ReadyToClaimTransitionState : public XDayPurchaseControlStateBase {};

class ReadyForClaimState : public XDayPurchaseControlStateBase {
public:
    void OnButtonClick() override;  // Claims what is due.
    std::vector<RewardGroup> GetRewardsToShow(const XDayPurchaseOption& option) override;

private:
    Inject<server::ClientOperationManager> m_operationManager;
};

class CompleteReadyToClaimState : public ReadyForClaimState {
public:
    double GetTimer() override;

private:
    Inject<XDayRewardsRetainedTimer> m_rewardsRetainedTimer;
};

class CompleteStateRewardsLeftState : public XDayPurchaseControlStateBase {
public:
    double GetTimer() override;

    std::vector<RewardGroup> GetRewardsToShow(const XDayPurchaseOption& option) override {
        return {PowerUpsOf(option)};
    }

private:
    Inject<XDayRewardsRetainedTimer> m_rewardsRetainedTimer;
};

class CompleteStateNoStreakState : public XDayPurchaseControlStateBase {
public:
    std::string GetText(const XDayPurchaseOption&) override;
};

class CompleteStateWithStreakState : public XDayPurchaseControlStateBase {
public:
    std::string GetText(const XDayPurchaseOption&) override;
};

}  // namespace game::events::multiday
