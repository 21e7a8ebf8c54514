// The hidden treasure: five gates, each behind a wall of stones that hides gems. Won levels earn hammers, and a hammer
// breaks one stone. The last gem of a wall opens its gate, which pays a chest.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/KindAnalytics.h"
#include "server/queue/OperationBase.h"
#include "shared/Forward.h"

namespace game::events::hideaway {

constexpr int GATES = 5;

struct Tile {  // Counts from the upper left corner.
    int x = 0, y = 0;

    void Describe(Fields& f) { f("Item1", x)("Item2", y); }

    friend bool operator==(Tile, Tile) = default;
};

struct WallSize {
    int columns = 0, rows = 0;

    int Tiles() const { return columns * rows; }

    bool Contains(Tile tile) const { return tile.x >= 0 && tile.y >= 0 && tile.x < columns && tile.y < rows; }
};

struct HiddenObjectsEventState : CoreEventState {  // The scores count hammers: all that were won, and those left.
    bool TriggerActivated = false;                 // The last level brought the hammers to exactly fullEventScore.
    int CurrentRound = 0;                          // The gate that is played, or GATES after the last one.
    std::vector<Tile> RevealedPieces, DamagedPieces;
    std::vector<int> ClaimedChests;
    int64_t PlayerStartedTime = 0;  // In milliseconds.
    int CurrentGems = 0;
    bool TutorialStarted = false, TutorialFinished = false;
    int RoundStartTrackedRound = -1;  // The last gate whose start was reported.
    std::optional<std::vector<Tile>> TwoHpPieces;

    void Describe(Fields& f) override;

    bool IsRevealed(Tile tile) const { return std::ranges::count(RevealedPieces, tile) > 0; }

    bool IsIntactTwoHpPiece(Tile tile) const;
    int CountHitsDealt() const;

    bool IsChestClaimed(int gate) const { return std::ranges::count(ClaimedChests, gate) > 0; }

    bool IsChestWaiting(int gate) const { return gate < CurrentRound && !IsChestClaimed(gate); }

    int CountWaitingChests() const;

    bool HasPassedAllGates() const { return CurrentRound >= GATES; }
};

class HiddenObjectsEventManager;

class HiddenObjectsEvent : public Event {
public:
    struct Round {
        int rows = 0, columns = 0;  // Without columns the wall is a square.
        int twoHpBlocksPercentage = 0;

        void Describe(Fields& f) {
            f("rows", rows)("columns", columns)("twoHpBlocksPercentage", twoHpBlocksPercentage);
        }
    };

    int fullEventScore = 0;
    std::vector<Round> rounds;                                        // The last one serves every later gate.
    std::vector<std::vector<records::InventoryItemStacked>> rewards;  // The chest of each gate.
    int tutorialTokenCount = 0;
    std::map<std::string, int> levelDifficultyTokens;

    HiddenObjectsEvent() { eventType = records::EventType::HatchlingHideaway; }

    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "HatchlingHideaway"; }

    int Score() const override;

    bool HasEventEnded(int64_t currentTime) const override;

    bool DontClearOnEnd() const override { return true; }

    bool HasLastChance() const override;
    bool AllEventRewardsClaimed() const override;
    int NotificationCount() const override;
    NotificationType Notification() const override;
    BadgeCTA CallToAction() const override;
    bool RequiresToShowPopup(bool& handled) const override;
    contracts::Parameters GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const override;

private:
    Ref<HiddenObjectsEventManager> OwnManager() const { return Manager().As<HiddenObjectsEventManager>(); }

    Ref<HiddenObjectsEventState> NewestState() const;  // Without a manager, it is that of a new player.
};

class HiddenObjectsEventManager : public EventManagerBase<HiddenObjectsEvent, HiddenObjectsEventState>,
                                  public IRoundEventAnalytics,
                                  public ITokenRewardsAnalytics {
public:
    using State = HiddenObjectsEventState;

    static constexpr const char* TutorialStartedPrefsKey = "Tutorial_interactive_event_started";
    static constexpr const char* TutorialFinishedPrefsKey = "Tutorial_interactive_event_finished";

    struct HitsLeft {
        int gate = 0, event = 0;  // The second one includes the first.
    };

    HiddenObjectsEventManager()
        : EventManagerBase("HiddenObjectsEventManager", records::EventType::HatchlingHideaway) {}

    // Returns the given record if the event has left the list.
    const HiddenObjectsEvent& Newest(const HiddenObjectsEvent& evt);

    Ref<State> StateOf(const HiddenObjectsEvent& evt) { return GetEventState(Newest(evt)); }

    void Store(const std::string& eventId, const State& state);  // Does nothing if the event has gone.
    void AddScore(const std::string& eventId, int hammers);
    int GetPointsForDifficulty(const HiddenObjectsEvent& evt, int difficulty);

    // --- the walls. A screen passes the state that it works on.
    bool IsTutorialRound(const State& state, int gate);
    WallSize GetGridDimensions(const HiddenObjectsEvent& evt, const State& state, int gate);
    int GetTwoHpTileCount(const HiddenObjectsEvent& evt, const State& state, int gate);
    HitsLeft GetHitsLeft(const HiddenObjectsEvent& evt, const State& state);
    bool CanClearAll(const HiddenObjectsEvent& evt, const State& state);
    void PassGate(const HiddenObjectsEvent& evt, State& state);  // Also saves the state.

    // --- reports. The gate is that before the change, and so are the hammers.
    void ReportProgress(const HiddenObjectsEvent& evt, const char* action, int gate, const State& state);
    void ReportAction(const HiddenObjectsEvent& evt, const char* action, int round, int formerHammers, int used,
                      const State& state);

    int GetRoundsTotal(const Event&) override { return GATES; }

    int GetRoundCurrent(const Event& evt) override { return GetEventState(evt)->CurrentRound; }

    int RoundAttemptNumber(const Event& evt) override {
        return static_cast<int>(GetEventState(evt)->RevealedPieces.size());
    }

    int TokenRequiredNextReward(const Event& evt) override;

    int GetTokenBalance(const Event& evt) override { return GetEventState(evt)->TotalScore; }

protected:
    bool Accepts(const Event& evt) const override;

    bool IsEventEnded(const Event& evt) override;

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "active"; }

private:
    int GetHitsOfGate(const HiddenObjectsEvent& evt, const State& state, int gate);

    Inject<contracts::IUserPrefs> m_prefs;
    Inject<IEventFrameworkAnalytics> m_analytics;
};

// Makes the bundle of one chest.
class HatchlingHideawayClaimOperation : public server::OperationBase {
public:
    std::string eventId;
    bool claim = true;
    int rewardIndex;

    explicit HatchlingHideawayClaimOperation(std::string eventId = "", int rewardIndex = 0);
    void Describe(Fields& f) override;

    std::string EventId() const override { return eventId; }

    Result Apply(server::IPlayerDataProvider& data) override;

    static std::string BundleId(const std::string& eventId, int gate);
};

}  // namespace game::events::hideaway
