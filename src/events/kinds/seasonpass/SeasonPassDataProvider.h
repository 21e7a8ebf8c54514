// Answers what the screens ask about the current season pass and its bank, and opens the bank. An ended pass counts as
// the current one until it is concluded.
#pragma once
#include "engine/core/Container.h"
#include "events/kinds/seasonpass/SeasonPassEvent.h"
#include "shared/Forward.h"
#include "shared/contracts/IEventScreens.h"

namespace game::server {
class ClientOperationManager;
}

namespace game::events {

class EventManager;
class MilestoneProgressionBarModel;

namespace seasonpass {

class SeasonPassDataProvider;

// What the screens have shown of the current pass. Most of it is in the event's state, so it ends with the event.
class SeasonPassBankStateDataContainer {
public:
    explicit SeasonPassBankStateDataContainer(SeasonPassDataProvider& provider) : m_provider(provider) {}

    // clang-format off
    int LastShownTier() { return State()->BankLastTierShown; }
    void SetLastShownTier(int value) { Change([=](SeasonPassEventState& state) { state.BankLastTierShown = value; }); }
    int LastShownScore() { return State()->BankLastScoreShown; }
    void SetLastShownScore(int value) { Change([=](SeasonPassEventState& state) { state.BankLastScoreShown = value; }); }
    bool PendingDataReset() { return State()->PendingDataReset; }
    void SetPendingDataReset(bool value) { Change([=](SeasonPassEventState& state) { state.PendingDataReset = value; }); }
    bool PendingBankRewardsClaim() { return State()->PendingBankRewardsClaim; }
    void SetPendingBankRewardsClaim(bool value) { Change([=](SeasonPassEventState& state) { state.PendingBankRewardsClaim = value; }); }
    bool RewardAnimationShown() { return State()->RewardAnimationShown; }
    void SetRewardAnimationShown(bool value) { Change([=](SeasonPassEventState& state) { state.RewardAnimationShown = value; }); }

    // clang-format on

    bool BannerLockedIntroduced();  // This one is the player's.
    void SetBannerLockedIntroduced(bool value);

    void ResetData();

private:
    Ref<SeasonPassEventState> State();  // A copy. Without a pass it is a fresh one.
    void Change(Action<SeasonPassEventState&> edit);

    SeasonPassDataProvider& m_provider;
};

class SeasonPassDataProvider : public Object, public contracts::IEventDataProvider {
public:
    using Items = std::vector<records::InventoryItemStacked>;

    SeasonPassBankStateDataContainer Container{*this};
    bool UnderClosingProcess = false;  // The end of the challenge is being shown, and ends the pass as well.

    Ref<contracts::IEvent> PlimvaleEvent() override { return CurrentEvent(); }

    Ref<SeasonPassEvent> CurrentEvent();
    std::string EventId();  // It is empty without a current pass.
    bool IsPurchased();
    bool IsLockedBannerState();          // The player's level is too low, and the locked banner is shown.
    bool IsMetaBackgroundLockedState();  // The same for the home screen's background.

    // --- the bank. The numbers are -1 without a pass or a bank.
    bool BankEnabled();
    int GetRewardLevel();
    int CurrentTokensPerReward();  // What the step costs that is being filled.
    int GetCurrentBalance();       // The tokens in that step.
    bool HasReachedCap(int step);
    bool NeedToShowAnimation();
    std::vector<float> GetPricesToAnimate();

    Ref<MilestoneProgressionBarModel> GetAnimatedProgressModel() { return MakeProgressModel(/*animated=*/true); }

    Ref<MilestoneProgressionBarModel> GetLastShownProgressModel() { return MakeProgressModel(/*animated=*/false); }

    Items GetBankRewards();
    Items GetLastChanceRewardsAccumulated();  // What buying the pass would still bring when it has ended.
    bool TrySendBankClaimOperation();         // Opens the bank if the pass is owned and the claim is due.

private:
    friend class SeasonPassBankStateDataContainer;

    Ref<MilestoneProgressionBarModel> MakeProgressModel(bool animated);

    Inject<EventManager> m_eventManager;
    Inject<SeasonPassEventManager> m_seasonPassEventManager;
    Inject<bases::UserDataBase> m_userData;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<server::ClientOperationManager> m_clientOperationManager;
};

}  // namespace seasonpass
}  // namespace game::events
