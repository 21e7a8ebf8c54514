// What the events with reward tiers share: a countdown with three looks, their avatars, and the arithmetic of tiers.
#pragma once
#include "events/framework/SinglePlayerEvent.h"
#include "foundation/records/Display.h"
#include "shared/Forward.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::events {

class EventTimerAsync : public ui::TimerAsync {
public:
    static constexpr const char *StateActive = "Active", *StateUrgent = "Urgent", *StateFinished = "Finished";
    static constexpr float DefaultUrgentThresholdMinutes = 10;

    void Describe(Fields& f) override;
    void SingleUpdate(double timeLeft, bool showFinished) override;
    Ref<IDisposable> UpdateTimerSubscription(double timeLeft, bool showFinished, Action<> onExpired = {},
                                             double updateTimeStep = 0) override;

    const std::string& CurrentState() const { return m_currentState; }

protected:
    virtual float UrgentThresholdMinutes() const = 0;

private:
    void ChangeState(const std::string& state);

    Ref<ui::CompositeStateSwitcher> m_stateSwitcher;
    std::string m_currentState;
};

struct EventAvatarData {
    std::string ItemId;
    int TierIndex = 0;
    bool IsCollected = false;
    Ref<records::BadgeData> BadgeData;
};

class EventAvatarService : public Object {
public:
    using Tiers = std::vector<SinglePlayerEventReward>;
    using Items = std::vector<records::InventoryItemStacked>;

    // Paid tiers beyond the last free one are left out.
    std::vector<EventAvatarData> ExtractAvatars(const Tiers& freeRewards, const Tiers& paidRewards);
    std::vector<EventAvatarData> ExtractAvatars(const std::vector<Items>& rewardTiers);

private:
    void Append(std::vector<EventAvatarData>& avatars, const Items& items, int tierIndex);

    Inject<records::IBadgeSpriteMapping> m_badgeSpriteMapping;
    Inject<bases::PlayerProfileBase> m_playerProfile;
};

struct TierProgressState {
    int GivenScore = 0;             // The highest price that the shown score has reached.
    int ClaimedScore = 0;           // The highest price of a claimed tier.
    int LastGivenRewardIndex = -1;  // The index before the next reward. It is also -1 if there is no next reward.
    std::optional<SinglePlayerEventReward> NextReward;

    bool IsComplete() const { return !NextReward && GivenScore > 0; }

    int CurrentTier() const { return LastGivenRewardIndex + 1; }
};

class TierProgressCalculator {  // The event may be null. Its tiers must be in the order of their prices.
public:
    using Event = const Ref<SinglePlayerEvent>&;

    static TierProgressState Calculate(Event eventData, int lastShownScore);
    static int GetLastCompletedTierIndex(Event eventData, int lastShownScore, int currentScore);

    static bool HasReachedRewardScore(int currentScore, int rewardThreshold) { return currentScore >= rewardThreshold; }

    static float CalculateProgressFill(int givenScore, int currentScore, int nextRewardThreshold);
    // Returns the last tier that is reached while the score moves from the shown one up to the current one.
    static int CalculateFinalRewardIndex(Event eventData, int currentScore, int lastShownScore);
};

}  // namespace game::events
