// Holds the heist's rules: won levels lead on, lost ones cost lives, checkpoints secure the way, and rounds end.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/KindAnalytics.h"
#include "events/kinds/heist/NimbraHeistEvent.h"
#include "shared/Forward.h"

namespace game::events::heist {

class NimbraHeistEventManager : public EventManagerBase<NimbraHeistEvent, NimbraHeistEventState>,
                                public IRoundEventAnalytics,
                                public IMilestoneAnalytics,
                                public IWinstreakAnalytics,
                                public ITokenRewardsAnalytics,
                                public ICrossroadsAnalytics {
public:
    using Saving = Task<EventRequestResponse>;
    using State = NimbraHeistEventState;

    static constexpr const char *CLAIM_OPERATION = "HeistClaim", *CONCLUDE_EVENT_OPERATION = "HeistConclude";

    NimbraHeistEventManager() : EventManagerBase("NimbraHeistEventManager", records::EventType::NimbraHeist) {}

    void OnEventsReceived(const EventList& events) override;

    Ref<State> GetEventState(const Event& evt);  // Its round always exists.
    Ref<EventStateBase> TryGetEventState(const std::string& eventId) override;

    NimbraHeistMap MapOf(const NimbraHeistEvent& evt) { return {evt, *GetEventState(evt)}; }

    // --- levels
    void BeginLevel(const std::string& eventId);  // An attempt costs one life, whether it ends in the level or outside.
    Saving SetLevelCompleted(const std::string& eventId);
    // With the last life, the player falls back to the checkpoint, unless a losing screen is still to come. That one
    // calls SetRoundFailed.
    Saving SetLevelFailed(const std::string& eventId, bool showLosingAfterLossAversion);
    Saving SetRoundFailed(const std::string& eventId);
    Saving LoseLifeOutsideLevel(const std::string& eventId);
    bool HasNothingToLose(const NimbraHeistEvent& evt);  // At the start and at checkpoints, a lost level costs nothing.
    bool LosesOnlyLife(const NimbraHeistEvent& evt);     // Otherwise a lost level costs the steps since the checkpoint.

    // --- crossroads
    Saving SaveCrossroadChoice(const std::string& eventId, int choice);  // 1 or 2. The first choice stays.
    // At a crossroads that was passed without a choice, the second way is taken. A player who is shown the win of the
    // last level can still choose at the present crossroads.
    Saving FailSafeCrossroads(const std::string& eventId, bool isActiveFromEndScreen);

    // --- rewards
    Saving MarkClaimed(const std::string& eventId, std::vector<HeistClaimedNode> nodes);

    // --- the end
    bool ShouldEndEvent(const NimbraHeistEvent& evt);  // Whether the end of this round is that of the event.
    Saving EndRound(const std::string& eventId);
    Saving ConcludeEvent(const std::string& eventId);

    // --- the popup
    bool ShouldShowEventPopup(const NimbraHeistEvent& evt);
    Saving SetLastShownDetails(const std::string& eventId);

    // --- win streaks
    bool WinStreakResetConditionsAreMet(const std::string& eventId) override;
    void ResetWinStreak(const std::string& eventId) override;

    int BadgeScore(const Event& evt) override { return evt.Score(); }

    // --- analytics
    int GetRoundsTotal(const Event& evt) override { return static_cast<int>(Typed(evt).rounds.size()); }

    int GetRoundCurrent(const Event& evt) override { return GetEventState(evt)->CurrentRound; }

    int RoundAttemptNumber(const Event& evt) override { return GetEventState(evt)->CurrentRoundResetCount; }

    int MilestoneRewardsTotal(const Event& evt) override;
    int MilestoneRewardUnlock(const Event& evt) override;

    std::string GetLoseStreakEffect(const Event&) override { return "lose_score"; }

    int GetTokenBalance(const Event& evt) override { return evt.Score(); }

    int TokenRequiredNextReward(const Event& evt) override;
    std::string GetMilestoneRewardTrack(const Event& evt) override;

protected:
    bool Accepts(const Event& evt) const override;

    Ref<EventStateBase> GetDefaultState(const Event& evt) override;
    bool ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) override;
    void OnSetEventState(Event& evt, const Json& payload) override;

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "active"; }

private:
    static void FallBack(const NimbraHeistEvent& evt, State& state);
    static void ResetRound(State& state);
    static void EndRound(const NimbraHeistEvent& evt, State& state);

    Inject<contracts::IEventInventory> m_inventory;
};

}  // namespace game::events::heist
