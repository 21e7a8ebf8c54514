/*
 * Answers questions about the pass by looking it up anew, and keeps what the screens have shown
 * separately in the event's state. Comparing the two tells whether the bank's bar has anything to
 * animate. MakeProgressModel hands both to a model, which writes the current values back as shown
 * when its bar is reset, finishes or is destroyed. Opening the bank goes through a client
 * operation and a pending flag in the same state.
 */
#include "events/kinds/seasonpass/SeasonPassDataProvider.h"

#include <fmt/format.h>

#include "events/hub/EventManager.h"
#include "events/kinds/seasonpass/SeasonPassOperations.h"
#include "events/kinds/seasonpass/SeasonPassSignals.h"
#include "events/ui/MilestoneProgressionBar.h"
#include "events/ui/RewardLayout.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::events::seasonpass {
namespace {

// This key lies in the player's own data and not in an event's state, so it outlasts a season.
// Changing the text would make the locked banner count as new again for everyone.
constexpr const char* BANNER_LOCKED_INTRODUCED = "SpBannerLockedIntroduced";

// The bar of the bank. It remembers in the event's state what it has shown.
class BonusBankMilestoneProgressionBarModel : public MilestoneProgressionBarModel {
public:
    BonusBankMilestoneProgressionBarModel(events::ProgressionBarAnimatorData data, Reward previousReward, bool animated,
                                          RewardOfTier rewardFactory, Ref<SeasonPassDataProvider> provider)
        : MilestoneProgressionBarModel(std::move(data), std::move(previousReward), animated, std::move(rewardFactory),
                                       /*preAnimationDelaySec=*/0),
          m_provider(std::move(provider)) {}

    int GetFinalTierToShow() override { return m_provider->GetRewardLevel(); }

    int GetInitialTierToShow() override { return m_provider->Container.LastShownTier(); }

    int GetTierMaxProgress() override { return m_provider->CurrentTokensPerReward(); }

    std::string GetText(int current, int total) override {
        return fmt::format("{}/{}", std::min(current, total), total);
    }

    void OnReset() override {
        // The reset comes first here, so the bar ends up with the current values as shown and not
        // with -1.
        if (m_provider->Container.PendingDataReset()) m_provider->Container.ResetData();
        StoreShown();
    }

    void OnAnimationFinished() override { StoreShown(); }

    void OnControlDestroy() override {
        // The order is the reverse of OnReset: a pending reset has the last word and leaves -1
        // behind, so the next bar starts from nothing shown.
        StoreShown();
        if (m_provider->Container.PendingDataReset()) m_provider->Container.ResetData();
    }

private:
    // Score and tier are stored together because NeedToShowAnimation compares both. With only one
    // of them updated, the bar would still count as not shown.
    void StoreShown() {
        m_provider->Container.SetLastShownScore(m_provider->GetCurrentBalance());
        m_provider->Container.SetLastShownTier(m_provider->GetRewardLevel());
    }

    Ref<SeasonPassDataProvider> m_provider;
};

}  // namespace

void StartReveal::Send(Action<> onComplete) {
    StartReveal reveal{.OnComplete = onComplete};
    Signals::Send(reveal);
    // A listener that sets IsTaken takes over the duty to call OnComplete. If none does, it is
    // called here at once, so the sender is not left waiting.
    if (!reveal.IsTaken && onComplete && !onComplete.Dead()) onComplete();
}

// --- what was shown

Ref<SeasonPassEventState> SeasonPassBankStateDataContainer::State() {
    auto pass = m_provider.CurrentEvent();
    // Edits to what this returns are not stored. Writing has to go through Change.
    return pass ? m_provider.m_seasonPassEventManager->GetEventState(*pass) : New<SeasonPassEventState>();
}

void SeasonPassBankStateDataContainer::Change(Action<SeasonPassEventState&> edit) {
    m_provider.m_seasonPassEventManager->ChangeState(m_provider.EventId(), edit).Forget();
}

bool SeasonPassBankStateDataContainer::BannerLockedIntroduced() {
    return m_provider.m_userData->GetInt(BANNER_LOCKED_INTRODUCED) != 0;
}

void SeasonPassBankStateDataContainer::SetBannerLockedIntroduced(bool value) {
    m_provider.m_userData->Set(BANNER_LOCKED_INTRODUCED, int64_t(value));
}

// Here -1 stands for nothing shown yet. The pending flag is cleared along with the values, so a
// requested reset happens once. The flags for the bank claim and the reward animation are left
// alone.
void SeasonPassBankStateDataContainer::ResetData() {
    SetLastShownScore(-1);
    SetLastShownTier(-1);
    SetPendingDataReset(false);
    SetBannerLockedIntroduced(false);
}

// --- the current pass

Ref<SeasonPassEvent> SeasonPassDataProvider::CurrentEvent() {
    return m_eventManager->GetEndedOrCurrentEvent<SeasonPassEvent>().As<SeasonPassEvent>();
}

std::string SeasonPassDataProvider::EventId() {
    auto pass = CurrentEvent();
    return pass ? pass->Id() : "";
}

bool SeasonPassDataProvider::IsPurchased() {
    auto pass = CurrentEvent();
    return pass && pass->seasonPassPurchased;
}

bool SeasonPassDataProvider::IsLockedBannerState() {
    auto pass = m_eventManager->GetFirstEventOfType<SeasonPassEvent>();
    return pass && m_gameParameters->Data()->ShowLevelLockedBadge && !pass->IsPlayerEligible();
}

bool SeasonPassDataProvider::IsMetaBackgroundLockedState() {
    // Both switches are needed: turning off ShowLevelLockedBadge also turns off the locked
    // background.
    return m_gameParameters->Data()->ShowMetaBackgroundLockedState && IsLockedBannerState();
}

// --- the bank

bool SeasonPassDataProvider::BankEnabled() {
    auto pass = CurrentEvent();
    return pass && pass->bank && pass->bank->enabled;
}

int SeasonPassDataProvider::GetRewardLevel() {
    auto pass = CurrentEvent();
    return pass ? pass->GetRewardLevel() : -1;
}

int SeasonPassDataProvider::CurrentTokensPerReward() {
    auto pass = CurrentEvent();
    return pass && pass->bank ? pass->bank->StepPrice(pass->GetRewardLevel()) : -1;
}

int SeasonPassDataProvider::GetCurrentBalance() {
    auto pass = CurrentEvent();
    return pass && pass->bank ? pass->bank->OpenBalance() : -1;
}

bool SeasonPassDataProvider::HasReachedCap(int step) {
    auto pass = CurrentEvent();
    return pass && pass->BankHasReachedCap(step);
}

bool SeasonPassDataProvider::NeedToShowAnimation() {
    int shown = Container.LastShownTier();
    bool isShown = Container.LastShownScore() == GetCurrentBalance() && shown == GetRewardLevel();
    // The cap is asked for the step last shown, not the current one, so the run that reaches the
    // cap is still played. If step 4 was shown and only step 5 is capped, the move to 5 animates,
    // and later changes do not.
    return !isShown && !HasReachedCap(shown);
}

std::vector<float> SeasonPassDataProvider::GetPricesToAnimate() {
    constexpr int MOST = 100;  // The number comes from the server.
    auto pass = CurrentEvent();
    std::vector<float> prices;
    int level = GetRewardLevel();
    // Prices run from the last shown step up to and including the current one, so 2 to 4 gives
    // three. A large gap is cut: from step 3 to 250 the loop starts at 150 and yields 101 prices.
    for (int step = std::max(Container.LastShownTier(), level - MOST); pass && pass->bank && step <= level; ++step)
        prices.push_back(static_cast<float>(pass->bank->StepPrice(step)));
    return prices;
}

Ref<MilestoneProgressionBarModel> SeasonPassDataProvider::MakeProgressModel(bool animated) {
    // This is one more than the largest 32-bit int, so no step number can reach it. It replaces a
    // rewardsCap of -1, which means no cap.
    constexpr float ENDLESS = 2147483648.0f;
    auto pass = CurrentEvent();
    if (!pass || !pass->bank) return nullptr;
    // The shown values are raised to at least 0, so a bank that was never shown starts empty at
    // the first step.
    ProgressionBarAnimatorData data{
        .TierPricesToAnimate = GetPricesToAnimate(),
        .InitialProgress = static_cast<float>(std::max(Container.LastShownScore(), 0)),
        .StartTier = std::max(Container.LastShownTier(), 0),
        .TiersCap = pass->bank->rewardsCap == -1 ? ENDLESS : static_cast<float>(pass->bank->rewardsCap),
        .ProgressTo = static_cast<float>(GetCurrentBalance())};
    records::InventoryItemStacked token("Progress", "SeasonPassToken", 0);
    auto rewardOf = [this](int step) {
        // The pass is looked up at each call, since the model may ask after the pass has gone. It
        // then gets an empty reward.
        auto current = CurrentEvent();
        return current ? current->GetRewardForTheTier(step) : SeasonPassEvent::Reward();
    };
    return New<BonusBankMilestoneProgressionBarModel>(std::move(data), token, animated, rewardOf, Ref(this));
}

// --- what the bank holds

SeasonPassDataProvider::Items SeasonPassDataProvider::GetBankRewards() {
    auto pass = CurrentEvent();
    return pass && pass->bank ? m_rewardManager->GetConvertedItems(pass->bank->contents) : Items();
}

SeasonPassDataProvider::Items SeasonPassDataProvider::GetLastChanceRewardsAccumulated() {
    auto pass = CurrentEvent();
    if (!pass) return {};
    Items items = pass->bank ? pass->bank->contents : Items();
    // Only paid tiers that the score has reached and that are unclaimed are added to the bank's
    // contents. With a score of 300, paid tiers at 100, 200 and 400 and the first one claimed,
    // only the tier at 200 counts.
    for (auto& tier : pass->PaidRewards())
        if (tier.price <= pass->score && !tier.Claimed()) std::ranges::copy(tier.items, std::back_inserter(items));
    // Items are converted before they are combined, so those that end up with the same id are
    // merged as well.
    return SeasonPassRewardLayout::GetRewardsCombinedByItemID(m_rewardManager->GetConvertedItems(items));
}

bool SeasonPassDataProvider::TrySendBankClaimOperation() {
    // The pending flag lets the bank be opened once for each time the claim falls due, so callers
    // may try freely.
    if (!IsPurchased() || !BankEnabled() || !Container.PendingBankRewardsClaim()) return false;
    auto operation = New<SeasonPassBankClaimRewardsOperation>(EventId());
    if (m_clientOperationManager->ApplyOperation(operation) != records::ClientOperationResult::Succeed) {
        LogError("Season pass bank claiming failed!");
        return false;
    }
    // The flag is cleared only after success. A failed operation leaves the claim due, and a later
    // call can try again.
    Container.SetPendingBankRewardsClaim(false);
    return true;
}

}  // namespace game::events::seasonpass
