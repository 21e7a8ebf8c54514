// The calendar of live events. It does what all kinds share: dates, states, scores, groups, ends and claims.
// A kind is one file that registers itself, and overrides what differs:
//   class Arena : public EventKind { void OnScore(PlayerEvent& event, int points) const override; };
//   BACKEND_EVENT(Arena, .name = "arena", .schedule = "events/arena/Arena.schedule", .list = "arenaEvents",
//                 .source = BundleSource::CollectionEvent);
// Its schedule is content, and repeats for ever. The periods count from Monday, 1 January 2024, 0:00 UTC:
//   { "periodHours": 168, "lengthHours": 96, "offsetHours": 8,
//     "record": { "eventType": "...", "configuration": "...", "requiredSagaLevel": 30, and the kind's own members },
//     "rivals": { "groupSize": 20, "firstScore": 3, "lowestScore": 5, "highestScore": 120 } }
// Only a kind with "rivals" has a leaderboard. Their scores start at up to the first one, and end between the others.
#pragma once
#include "backend/core/Feature.h"

namespace game::backend {

using BundleSource = records::InventoryItemBundleSourceType;
using Items = std::vector<Item>;

constexpr int64_t FIRST_MONDAY = 1'704'067'200'000;  // Milliseconds since 1970. All periods count from here.

class EventKind;

struct EventEntry {  // What is kept of one event for one player.
    std::string id;
    int64_t start = 0, end = 0;
    int score = 0;
    std::string groupId;
    int64_t groupStart = 0;
    Json state;       // The game's own texts, which are returned unchanged.
    Json notes;       // The kind may keep anything here. It is not sent.
    Json finalBoard;  // The rows of the leaderboard, fixed at the end.
    bool concluded = false, rewardsClaimed = false;

    void Describe(Fields& f);
};

// One player's event during one call. Its changes are saved.
class PlayerEvent : public EventEntry {
public:
    PlayerEvent(Call& call, const EventKind& kind, EventEntry entry);

    Call& call;
    const EventKind& kind;
    const Json &schedule, &record;  // The schedule's file and its member "record".

    bool IsRunningAt(int64_t time) const { return !concluded && start <= time && time < end; }

    Json StateAt(const char* key) const;  // Parses one text of the state. A missing or broken one gives null.

    // The bundle's id is the event's id and the suffix, such as "_2". Members that are set in the bundle are kept.
    void AddBundle(const std::string& suffix, Bundle bundle);
    void AddBundle(const std::string& suffix, const Json& items);
    bool HasBundles() const;  // Whether a bundle whose id or source data names this event waits to be claimed.

    void JoinGroup();      // Does nothing if the player has a group, or the kind has no rivals.
    Json Board() const;    // The rows, best first, or null without a group.
    int Position() const;  // Counts from 1. It is 0 without a group.
};

class EventKind {
public:
    struct Names {
        std::string name;      // Ids start with it, so it has no "_" and is no part of another kind's name.
        std::string schedule;  // The content file, without ".json".
        std::string list;      // The list in the player's state.
        BundleSource source = BundleSource::None;
        std::string endSuffix = "_final";  // Claiming the bundle with this suffix ends the event for the player.
    } names;

    virtual ~EventKind() = default;

    // Whether the caller sees the event now, apart from the required levels. The bundles of a hidden event stay.
    virtual bool IsOffered(Call&) const { return true; }

    // Whether a won level's points count. They are added to the event's score before OnScore runs.
    virtual bool TakesScore(PlayerEvent&) const { return true; }

    virtual void OnScore(PlayerEvent&, int /*points*/) const {}

    // Runs when the player has claimed a bundle whose id is the event's id and this suffix.
    virtual void OnClaim(PlayerEvent&, const std::string& /*suffix*/) const {}

    // An event that was never played just goes at its end.
    virtual bool WasPlayed(PlayerEvent& event) const { return event.score > 0; }

    // Runs once, at the first request after the end. It adds the end bundle, which may be empty, and by default fills
    // it from the record's "rewards", which has one list for each place.
    virtual void Conclude(PlayerEvent& event) const;

    // Changes the record just before it is sent.
    virtual void Decorate(PlayerEvent&, Json& /*record*/) const {}
};

// For a kind's own operations. Runs the work if the caller has an event of this id, and saves the changes.
void WithEvent(Call& call, const std::string& id, const std::function<void(PlayerEvent&)>& work);
// The same, also for the last event of each kind that has ended and left the caller's state.
void WithEventOrPast(Call& call, const std::string& id, const std::function<void(PlayerEvent&)>& work);

Items ItemsIn(const Json& list);

struct RegisteredKind {
    std::string order;
    std::shared_ptr<const EventKind> kind;

    template <class Kind> static RegisteredKind Of(EventKind::Names names) {
        auto kind = std::make_shared<Kind>();
        kind->names = std::move(names);
        return {kind->names.name, kind};
    }
};

#define BACKEND_EVENT(Kind, ...) \
    static const Registered<RegisteredKind> BACKEND_NAME(__LINE__)(RegisteredKind::Of<Kind>({__VA_ARGS__}))

}  // namespace game::backend
