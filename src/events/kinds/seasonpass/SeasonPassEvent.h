// The season pass: a month of tiers, each with a free gift and a golden one for those who buy the pass. After the last
// tier the tokens count in a challenge, and fill a bank that only the owners of the pass can open.
#pragma once
#include "events/framework/EventStates.h"
#include "events/framework/TierEventManager.h"
#include "shared/Forward.h"
#include "shared/contracts/IProfileSources.h"

namespace game::server {
class ClientOperationManager;
}

namespace game::events {

struct PricedRewards {  // One step of the bank.
    int price = 0;      // It counts from the beginning of the list.
    std::vector<records::InventoryItemStacked> items;

    void Describe(Fields& f) { f("price", price)("items", items); }
};

struct SeasonPassBonusBank {
    bool enabled = false;
    int balance = 0;  // The tokens in the bank.
    int rewardLevel = 0;
    bool cycleThroughReward = false;
    std::vector<records::InventoryItemStacked> contents;  // What the steps so far have brought.
    int rewardsCap = -1;                                  // The number of steps, or -1 for no end.
    std::vector<PricedRewards> rewards;                   // After its last step the list begins again.

    void Describe(Fields& f);

    int StepPrice(int step) const;  // It is 0 for a negative step.
    int PaidSteps() const;
    int OpenBalance() const;  // The tokens that no step has used yet.
};

struct SeasonPassDiscount {
    bool discountEnabled = false;
    std::string seasonPassDiscountProduct;

    void Describe(Fields& f) {
        f("discountEnabled", discountEnabled)("seasonPassDiscountProduct", seasonPassDiscountProduct);
    }

    bool IsEnabled() const { return discountEnabled && !seasonPassDiscountProduct.empty(); }
};

class SeasonPassEvent : public SinglePlayerTierEvent, public contracts::ISeasonPassPurchase {
public:
    using Reward = std::optional<Item>;

    std::string challengeEventId;
    std::vector<int> promoteSeasonPassOnTiers;  // These count from 1.
    std::optional<SeasonPassBonusBank> bank;
    std::vector<int> promoteSeasonPassCurrentContentOnTiers;
    std::vector<int> backgroundUnlockTiers;  // These count from 0. Each wakes up a piece of the home screen.
    bool valueBasedInfo = false;             // A pass that makes names golden, and that may have a discount.
    std::optional<SeasonPassDiscount> seasonPassDiscount;

    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "SeasonPassEvent"; }

    std::string ChallengeModeId() const override { return challengeEventId; }

    void SetChallengeModeId(const std::string& value) override { challengeEventId = value; }

    bool SeasonPassPurchased() const override { return seasonPassPurchased; }

    bool ValueBasedInfo() const override { return valueBasedInfo; }

    bool PassDiscounted() const override {
        return valueBasedInfo && seasonPassDiscount && seasonPassDiscount->IsEnabled();
    }

    std::string DiscountProduct(int minutesAfterStart) const override;  // It never begins with -1.
    void CountDiscountPurchase() override;

    bool CanBeFree() const override { return true; }

    bool UnlockPassForFree() override;

    // --- tiers
    int GetLastCompletedTier(int eventScore) const { return GetTierForScore(eventScore) - 1; }  // -1 if there is none.

    int GetMaxScore() const override;

    bool CanAffordAnyReward() const override { return UnclaimedTiersCount() > 0; }

    bool DontClearOnEnd() const override { return true; }

    bool HasReachedNewTier() const override { return false; }

    // Free gifts alone do not end the pass, because the golden ones can still be bought.
    bool AllEventRewardsClaimed() const override { return false; }

    void RecalculateScore() override { score = std::min(score, GetMaxScore()); }

    // --- the bank
    int GetRewardLevel() const { return bank ? bank->PaidSteps() : -1; }

    bool BankHasReachedCap(int step) const { return bank && bank->rewardsCap != -1 && step >= bank->rewardsCap; }

    Reward GetRewardForTheTier(int step) const;  // Nothing without a bank, and from its cap on.

    // --- looks and reports
    int NotificationCount() const override;
    NotificationType Notification() const override;
    // Whether tiers were reached since then that ask for the popup.
    bool RequiresToShowPopupForLastSeenScore(int lastSeenScore) const override;
    contracts::Parameters GetProgressAnalyticsParameters(int lastPurchased) const override;
};

namespace seasonpass {

struct SeasonPassEventState : EventStateBase {
    int BankLastTierShown = 0, BankLastScoreShown = 0;
    IntBoolean PendingDataReset, PendingBankRewardsClaim, RewardAnimationShown;

    void Describe(Fields& f) override;
};

class SeasonPassEventManager : public PassEventManager<SeasonPassEvent, SeasonPassEventState> {
public:
    static constexpr const char* CONFIGURATION_ID = "SeasonPass";

    SeasonPassEventManager() : PassEventManager("SeasonPassEventManager", records::EventType::SeasonPass) {}

    void UpdateDiscountPurchaseAmount();  // Counts the discounted purchases.
    bool UnlockForFree(const SeasonPassEvent& evt);

    std::optional<int> BundleCount(const Event& evt) override;

protected:
    bool Accepts(const Event& evt) const override;
    void ApplyScore(Event& evt, int score) override;

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "active"; }

    std::string GetEventAnalyticsName(const Event&) override { return CONFIGURATION_ID; }

private:
    Inject<contracts::IEventInventory> m_inventory;
    Inject<server::ClientOperationManager> m_clientOperationManager;
};

}  // namespace seasonpass
}  // namespace game::events
