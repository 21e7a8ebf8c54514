// The milestone event: the bubbles of won levels fill a chain of milestones, each of which pays a reward.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/KindAnalytics.h"
#include "events/framework/SinglePlayerEvent.h"
#include "foundation/records/RewardItem.h"
#include "server/queue/OperationBase.h"

namespace game::events::milestone {

class MilestoneEventManager;

struct Milestone {
    int targetScore = 0;  // It counts from the start of this milestone.
    std::string type;
    std::vector<records::InventoryItemStacked> reward;

    void Describe(Fields& f) { f("targetScore", targetScore)("type", type)("reward", reward); }

    bool IsChest() const { return reward.size() > 1; }
};

struct MilestoneEventState : CoreEventState {  // Its CurrentScore counts inside the current milestone.
    int CurrentMilestone = 0, LastShownScore = 0, LastShownMilestone = 0, ChestsOpened = 0;
    int64_t PlayerStartedTime = 0;
    bool finalMilestoneCompleted = false, finalRewardGranted = false, EventCompleteAnalyticsSent = false;
    std::vector<int64_t> MilestonesTimes;  // The time of each advance, in milliseconds.

    void Describe(Fields& f) override;

    records::ChestType NextChest() const;  // The chests grow with each one that was opened.
};

// Its members that change the state store it at once.
class MilestoneEvent : public SinglePlayerEvent {
public:
    struct CumulativePosition {
        int milestoneIndex = 0, missingScore = 0;
    };

    std::vector<Milestone> milestones;  // The manager refuses an event without any.

    MilestoneEvent() { eventType = records::EventType::Milestone; }

    void Describe(Fields& f) override;
    void Setup(const Ref<IEventManager>& manager) override;

    std::string PlayerPrefsName() const override { return "MilestoneEvent"; }

    bool ShowMetaFlyers() const override { return false; }

    NotificationType Notification() const override;

    BadgeCTA CallToAction() const override { return BadgeCTA::Timer; }

    bool HasReachedNewTier() const override { return false; }

    bool AllEventRewardsClaimed() const override;
    float GetProgressToNextReward(int currentScore) const override;
    contracts::Parameters GetProgressAnalyticsParameters(int lastPurchased) const override;
    contracts::Parameters GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const override;

    int Count() const { return static_cast<int>(milestones.size()); }

    const Milestone& At(int index) const;  // An index outside the chain gives the nearest milestone.

    // --- The progress
    Ref<MilestoneEventState> GetMilestoneEventState() const;
    void AddScore(int deltaScore);
    bool CheckForMilestonesCompleted();  // Returns true if this completes the last milestone.
    void EnsureFinalMilestoneConsistency();
    bool FinalMilestoneReached() const;
    int GetScoreForNextMilestone() const;
    CumulativePosition GetScoreToNextMilestoneCumulative() const;

    // --- What the player has seen
    int GetLastSeenMilestone() const { return GetMilestoneEventState()->LastShownMilestone; }

    std::vector<float> GetTiersToAnimate() const;
    void SetPlayerStartedTime();
    void SaveDataShown();
    void UpdateLastSeenScore();
    void UpdateLastShownMilestone(int tier);
    void AugmentChestsOpened();
    void MarkFinalRewardGranted();
    bool MarkEndReported();  // Returns false if it was reported before.

private:
    Ref<MilestoneEventManager> OwnManager() const;
    void Store(const Ref<MilestoneEventState>& changed);
    contracts::Parameters CommonAnalyticsParameters() const;
};

class MilestoneEventManager : public EventManagerBase<MilestoneEvent, MilestoneEventState>,
                              public IMilestoneAnalytics,
                              public ITokenRewardsAnalytics {
public:
    MilestoneEventManager() : EventManagerBase("MilestoneEventManager", records::EventType::Milestone) {}

    int64_t Now();

    // A reset changes nothing, because a lost level keeps the progress.
    bool WinStreakResetConditionsAreMet(const std::string& eventId) override;

    int MilestoneRewardUnlock(const Event& evt) override { return GetEventState(evt)->CurrentMilestone; }

    int MilestoneRewardsTotal(const Event& evt) override { return Typed(evt).Count(); }

    int GetTokenBalance(const Event& evt) override { return GetEventState(evt)->CurrentScore; }

    int TokenRequiredNextReward(const Event& evt) override;

protected:
    bool Accepts(const Event& evt) const override;

    std::string EventStateKey() const override { return "MilestoneState"; }

    bool IsEventJoined(const Event& evt) override { return evt.start < Now() && Now() < evt.end; }

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }
};

class MilestoneClaimOperation : public server::OperationBase {  // Makes the bundle of one milestone.
public:
    std::string eventId;
    int milestoneIndex;

    explicit MilestoneClaimOperation(std::string eventId = "", int milestoneIndex = 0);
    void Describe(Fields& f) override;

    std::string EventId() const override { return eventId; }

    Result Apply(server::IPlayerDataProvider& data) override;
};

}  // namespace game::events::milestone
