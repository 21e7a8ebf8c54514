// The flock rush: the player joins, and then competes for a day. Chains of booster birds score, and each bird of a
// chain raises the multiplier. The best places win chests.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/KindAnalytics.h"
#include "events/framework/LeaderboardEvent.h"
#include "events/kinds/flockrush/ChainMultiplier.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "foundation/records/enums/LevelEnums.h"
#include "shared/Forward.h"
#include "shared/contracts/IFlockRush.h"

namespace game::events {

namespace flockrush {
class FlockRushEventManager;
}

class FlockRushEvent : public LevelCollectionEvent {
public:
    using Chain = std::vector<records::BirdType>;

    struct BirdScores {
        int rusk = 0, quillo = 0, gusk = 0;
        int superBomb = 0;  // It replaces that of Gusk while a super bomb is active.

        void Describe(Fields& f) { f("rusk", rusk)("quillo", quillo)("gusk", gusk)("superBomb", superBomb); }
    };

    struct LevelDifficultyMultiplier {
        int normal = 1, hard = 1, extreme = 1;

        void Describe(Fields& f) { f("normal", normal)("hard", hard)("extreme", extreme); }
    };

    BirdScores birdScores;
    flockrush::ChainMultiplier chainMultiplier;
    int unlimitedLivesDurationMinutes = 0, competitionDurationMinutes = 0, groupSize = 0;
    int64_t competitionEndTime = 0;  // In milliseconds. It is 0 until the player has joined.

    FlockRushEvent() { eventType = records::EventType::FlockRush; }

    void Describe(Fields& f) override;
    void Setup(const Ref<IEventManager>& manager) override;

    std::string PlayerPrefsName() const override { return "FlockRush"; }

    // --- scores
    int PointsOf(records::BirdType bird, bool superBombActive) const;
    int DifficultyMultiplier(records::DifficultyLabelType difficulty) const;
    int ScoreOf(const std::vector<Chain>& chains, records::DifficultyLabelType difficulty, bool superBombActive) const;

    // --- status
    double GetTimeLeft(int64_t serverTime) const override;

    bool DontClearOnEnd() const override { return true; }

    NotificationType Notification() const override;
    BadgeCTA CallToAction() const override;
    bool RequiresToShowPopup(bool& handled) const override;
    contracts::Parameters GetProgressAnalyticsParameters(int lastPurchased) const override;

private:
    Ref<flockrush::FlockRushEventManager> RushManager() const;
    bool HasPrize() const;

    LevelDifficultyMultiplier levelDifficultyMultiplier;
    std::string chainMultiplierIncrement;
};

namespace flockrush {

struct FlockRushState : EventStateBase {
    bool IsJoined = false, IsFinalRewardClaimed = false;
    double TimeSinceJoin = -1;  // Despite its name, this is the time of the join in milliseconds, or -1.

    void Describe(Fields& f) override;
};

class FlockRushEventManager : public EventManagerBase<FlockRushEvent, FlockRushState>,
                              public contracts::IFlockRushEventManager,
                              public ILeaderboardAnalytics,
                              public ITokenRewardsAnalytics {
public:
    using Saving = Task<EventRequestResponse>;
    static constexpr const char* JOIN_OPERATION = "FlockJoin";

    FlockRushEventManager() : EventManagerBase("FlockRushEventManager", records::EventType::FlockRush) {}

    Ref<FlockRushEvent> GetEvent();  // An ended event comes before a running one. It is null before the start.
    bool HasJoined(const Ref<contracts::IEvent>& event) override;
    double GetCompetitionTimeLeft(const FlockRushEvent& evt, int64_t now);  // In seconds.
    int GetRewardCount(const std::string& eventId);

    // Asks the server for a group, and waits for the answer. Asking twice changes nothing.
    Saving Join(std::string eventId, CancelToken ct);
    Saving SetEventJoined(const std::string& eventId);
    Saving SetFinalRewardClaimed(const std::string& eventId);

    // --- analytics
    std::string GetOpponentType(const Event&) override { return "player"; }

    int GetOpponentCount(const Event& evt) override;
    int GetLeaderboardPosition(const Event& evt) override;

    int TokenRequiredNextReward(const Event&) override { return -1; }

    int GetTokenBalance(const Event& evt) override { return evt.score; }

    contracts::Parameters GetProgressAnalytics(const FlockRushEvent& evt);

protected:
    bool IsEventJoined(const Event& evt) override { return GetEventState(evt)->IsJoined; }

    bool IsEventEnded(const Event& evt) override;

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }

    int64_t GetEventDurationMinutesAnalytics(const Event& evt) override {
        return Typed(evt).competitionDurationMinutes;
    }

private:
    static int64_t CompetitionEnd(const FlockRushEvent& evt);

    Inject<contracts::IEventInventory> m_inventory;
};

}  // namespace flockrush
}  // namespace game::events
