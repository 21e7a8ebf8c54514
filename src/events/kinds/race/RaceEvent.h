// The race event: the player races in attempts of some minutes against made-up opponents, who live in the event's
// state. No screen shows it and no server offers it yet, so only its rules are here.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventRandom.h"
#include "events/framework/EventStates.h"
#include "foundation/records/Items.h"
#include "shared/Forward.h"

namespace game::events::race {

struct RaceEventBotConfig {
    std::string name;
    FloatRange endScore;       // Its score at the end of an attempt is drawn from this range.
    float increaseChance = 0;  // The chance of an extra point after each level of the player.
    int maxDeltaToPlayer = 0;  // It gets none if it would be so many points ahead.
    int skillLevel = 0;

    void Describe(Fields& f);
};

class RaceEvent : public Event {
public:
    std::vector<std::vector<records::InventoryItemStacked>> rewards;  // The first place comes first.
    std::vector<RaceEventBotConfig> bots;
    int winsRequired = 0, opponentCount = 0, botUpdateIntervalMin = 0;
    std::vector<records::InventoryItemStacked> joinRewards;  // For each attempt.
    int64_t attemptDurationMins = 0;
    std::vector<int> raceDifficulty;  // The attempts take one after the other, and begin again after the last.

    RaceEvent() { eventType = records::EventType::RaceEvent; }

    void Describe(Fields& f) override;

    int64_t AttemptLength() const { return attemptDurationMins * MINUTE; }
};

// The lists hold one entry for each opponent. Positions count from 1, and are -1 for those who still race.
struct RaceEventState : EventStateBase {
    int raceDifficultyIndex = 0;  // That of the next attempt.
    bool joinShowed = false, attemptRunning = false;
    int64_t attemptStarted = 0;  // Milliseconds since 1970, as all times here.
    int playerEndResult = 0;
    bool isClaimed = false;
    int attemptCount = 0, playerScore = 0, lastShowedPlayerScore = 0;
    std::vector<RaceEventBotConfig> bots;
    std::vector<float> fixedEndScores;
    std::vector<std::string> names;
    std::vector<int> avatars, lastShowedScores, endResults;
    std::vector<int> botScores;  // Extra points, which an opponent keeps in later attempts.
    bool joined = false;
    int64_t joinTime = 0;

    void Describe(Fields& f) override;
    void Resize(int opponents);

    int64_t TimeLeft(const RaceEvent& evt, int64_t now) const;  // Of the attempt, or else of the event.
    bool CanClaim(const RaceEvent& evt, int64_t now) const;
    int GetBotScore(const RaceEvent& evt, int botIndex, int64_t time) const;  // It is -1 without an attempt.
    int GetPlayerPosition(const RaceEvent& evt, int64_t time) const;

    // Changes nothing and returns false if the event has no difficulties, or too few opponents.
    bool StartAttempt(const RaceEvent& evt, int64_t now, EventRandom& random, NameGenerator& nameGenerator);
    void CountLevel(const RaceEvent& evt, bool isWon, int64_t now, EventRandom& random);
    void RefreshEndResults(const RaceEvent& evt, int64_t now);  // Places those who have finished.
    void EndAttempt();

private:
    int NextPlace() const;
};

class RaceEventManager : public EventManagerBase<RaceEvent, RaceEventState>, public IJoinableEvent {
public:
    using Saving = Task<EventRequestResponse>;

    RaceEventManager() : EventManagerBase("RaceEventManager", records::EventType::RaceEvent) {}

    int GetCurrentDifficulty(const RaceEvent& evt);  // That of the latest attempt.
    Saving JoinEvent(Ref<Event> evt, CancelToken ct = {}) override;
    Saving SetJoinShowed(const RaceEvent& evt, CancelToken ct = {});
    Saving StartAttempt(const RaceEvent& evt, CancelToken ct = {});
    Saving Claim(const RaceEvent& evt, CancelToken ct = {});
    Saving UpdateAfterLevelAttempt(const RaceEvent& evt, bool levelWin, CancelToken ct = {});
    Saving RefreshEndResults(const RaceEvent& evt, CancelToken ct = {});
    Saving UpdateLastShowedPlayerScore(const RaceEvent& evt, int score, CancelToken ct = {});
    Saving UpdateLastShowedScore(const RaceEvent& evt, int index, int score, CancelToken ct = {});

protected:
    Ref<EventStateBase> GetDefaultState(const Event& evt) override;

    bool IsEventJoined(const Event& evt) override { return GetEventState(evt)->joined; }

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }

    void ApplyScore(Event&, int) override {}  // The state holds the score.

private:
    void AddBundle(const std::string& id, const std::string& sourceData,
                   const std::vector<records::InventoryItemStacked>& items);

    EventRandom m_random;
    NameGenerator m_nameGenerator;
    Inject<contracts::IEventInventory> m_inventory;
};

}  // namespace game::events::race
