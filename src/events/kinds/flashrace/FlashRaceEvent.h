// The flash race: a few players race to a number of won levels, in rounds that the player starts.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/KindAnalytics.h"
#include "events/framework/LeaderboardEvent.h"
#include "shared/Forward.h"

namespace game::events::flashrace {

class FlashRaceEventManager;

using PlaceRewards = std::vector<std::vector<records::InventoryItemStacked>>;  // The first place comes first.

struct FlashRaceTieredRewards {
    int startingFromRound = 0;
    PlaceRewards contents;

    void Describe(Fields& f) { f("startingFromRound", startingFromRound)("contents", contents); }
};

class FlashRaceEvent : public LevelCollectionEvent {
public:
    int targetScore = 0;
    bool ableToPostpone = false;  // If true, the race has rounds that the player starts.
    int closingTimeMinutes = 0;   // No round starts so shortly before the end.
    int maxRounds = 0, roundsComplete = 0;
    bool adEnabled = false;  // A video before another round brings adReward.
    std::vector<records::InventoryItemStacked> adReward;
    std::vector<FlashRaceTieredRewards> roundRewards;  // Without any, each round pays the same.

    FlashRaceEvent();

    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "FlashRaceEvent"; }

    bool IsRaceWon() const { return targetScore > 0 && score >= targetScore; }

    bool HasPrize() const { return IsRaceWon() && !rewardsClaimed; }

    bool DontClearOnEnd() const override { return true; }

    bool CanAffordAnyReward() const override;
    bool AllEventRewardsClaimed() const override;
    NotificationType Notification() const override;
    BadgeCTA CallToAction() const override;
    bool RequiresToShowPopup(bool& handled) const override;
    contracts::Parameters GetProgressAnalyticsParameters(int lastPurchased) const override;
    contracts::Parameters GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const override;

private:
    Ref<FlashRaceEventManager> RaceManager() const;
};

class FlashRaceEventManager : public EventManagerBase<FlashRaceEvent, NullState>,
                              public ILeaderboardAnalytics,
                              public IRoundEventAnalytics,
                              public ITokenRewardsAnalytics {
public:
    static constexpr const char *CREATE_AD_REWARD_OPERATION = "RaceEventReward", *AD_REWARD_SUFFIX = "_ad_reward";

    FlashRaceEventManager() : EventManagerBase("FlashRaceEventManager", records::EventType::FlashRace) {}

    bool IsCurrentEventStartedByPlayer(const FlashRaceEvent& evt) const;
    bool IsNextRoundEventStartedByPlayer(const FlashRaceEvent& evt) const;
    bool ShouldSkipLevelRewards(const FlashRaceEvent& evt) const;
    bool IsAllowedToStartOrContinue(const FlashRaceEvent& evt) const;
    bool CanEventBeRestarted(const FlashRaceEvent& evt) const;
    bool WaitsForStart(const FlashRaceEvent& evt) const;  // The player could begin a round, and has not.
    void SetEventStartedByPlayer(const FlashRaceEvent& evt);
    int RoundNumber(const FlashRaceEvent& evt) const;                 // Counts from 1.
    int64_t StartTime(const FlashRaceEvent& evt) const;               // When the player first started the race, or -1.
    const PlaceRewards& GetRewards(const FlashRaceEvent& evt) const;  // Those of the present round.
    bool WasOverBeforeThisSession(const FlashRaceEvent& evt) const;

    bool IsVideoAdEnabled(const FlashRaceEvent& evt) const { return evt.ableToPostpone && evt.adEnabled; }

    Task<EventRequestResponse> CreateAdRewardBundle(const std::string& eventId, CancelToken ct = {}) {
        return SendOperation(eventId, CREATE_AD_REWARD_OPERATION, {}, ct);
    }

    bool HasRewardBundle();

    // A new round begins without the score and the place of the last one.
    int BadgeScore(const Event& evt) override { return IsNextRoundEventStartedByPlayer(Typed(evt)) ? 0 : evt.score; }

    // --- analytics
    std::string GetOpponentType(const Event&) override { return "player"; }

    int GetOpponentCount(const Event& evt) override;

    int GetLeaderboardPosition(const Event& evt) override { return GetOpponentCount(evt) < 0 ? -1 : evt.position; }

    int GetRoundsTotal(const Event&) override { return 1; }

    int GetRoundCurrent(const Event& evt) override { return Typed(evt).roundsComplete; }

    int RoundAttemptNumber(const Event&) override { return AnalyticsSkipDefault; }

    int TokenRequiredNextReward(const Event& evt) override;
    int GetTokenBalance(const Event& evt) override;

protected:
    bool ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) override;

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }

    void ApplyScore(Event& evt, int score) override;

private:
    int StartedRound(const FlashRaceEvent& evt) const;
    bool HasTimeForRound(const FlashRaceEvent& evt) const;

    Inject<contracts::IEventInventory> m_inventory;
};

}  // namespace game::events::flashrace
