// Merges the states that the game keeps with an event. While two devices play without having seen each other's
// progress, the server keeps the last state of each, until a device that has received them all sends a new one.
#include <ranges>
#include <unordered_set>

#include "backend/events/Calendar.h"

namespace game::backend {
namespace {

constexpr std::size_t MOST_STATE_BYTES = 64'000;  // For one event.
// Each new state is merged with all versions while other players wait. Nobody plays on more devices at once.
constexpr std::size_t MOST_VERSIONS = 6;
constexpr std::size_t MOST_MERGED_BYTES = 4'000'000;  // In one request. Then only the newest state stays.
constexpr int LATE = -1;

struct Version {
    int device = 0;        // Its number. Games that send none have 0, or LATE for a state that came too late.
    int64_t made = 0;      // By the device's clock.
    int64_t received = 0;  // Whoever has a later answer of the server knows this version.
    Json state;            // It is not stored if it is the only version.

    void Describe(Fields& f) { f("device", device)("made", made)("received", received)("state", state); }
};

struct Total {  // The score that every answer has told from this time on.
    int64_t time = 0, score = 0;

    void Describe(Fields& f) { f("time", time)("score", score); }
};

std::vector<Version> VersionsOf(const PlayerEvent& event) {
    std::vector<Version> versions;
    if (event.versions) ReadJson(event.versions, versions);
    if (versions.empty() && event.state) versions.emplace_back();
    if (versions.size() == 1) versions[0].state = event.state;
    return versions;
}

Json Parsed(const Json& text) {
    try {
        return text ? Json::Parse(text.AsText()) : Json();
    } catch (const JsonError&) { return {}; }
}

int64_t Measure(const Json& value) {
    return value.GetKind() == Json::Array ? static_cast<int64_t>(value.Size()) : value.AsInt();
}

bool IsFurther(const EventKind& kind, const Json& state, const Json& other) {
    if (state.GetKind() != Json::Object || other.GetKind() != Json::Object) return state.AsInt() > other.AsInt();
    for (auto* member : kind.ProgressMembers())
        if (int64_t lead = Measure(state[member]) - Measure(other[member]); lead != 0) return lead > 0;
    return false;
}

Json Merged(const EventKind& kind, const Json& older, const Json& newer) {
    Json merged = newer;
    for (auto& [key, text] : older.Members()) {
        if (newer[key] == text) continue;
        Json reached = Parsed(newer[key]), other = Parsed(text);
        if (!reached || IsFurther(kind, other, reached)) std::swap(reached, other);
        if (!reached) continue;
        if (reached.GetKind() == Json::Object && other.GetKind() == Json::Object) kind.AddReached(reached, other);
        merged.Set(key, reached.Write());
    }
    return merged;
}

// Adds up what devices win without knowing of each other. Their own scores all begin at what they last heard.
class Sum {
public:
    Sum(const PlayerEvent& event, const std::vector<Version>& versions, int device, int64_t known, const Json& state)
        : m_key(event.kind.SummedState()) {
        if (!m_key) return;
        m_score = ScoreIn(event.state);
        if (event.totals) ReadJson(event.totals, m_totals);
        if (m_totals.empty()) m_totals.push_back({.score = m_score});
        auto told = std::ranges::find_if(m_totals.rbegin(), m_totals.rend(), [&](auto& t) { return t.time <= known; });
        if (told == m_totals.rend()) return;
        auto own = std::ranges::find(versions, device, &Version::device);
        bool isUnanswered = own != versions.end() && own->received > known;
        m_score += std::max<int64_t>(ScoreIn(state) - (isUnanswered ? ScoreIn(own->state) : told->score), 0);
    }

    void Complete(PlayerEvent& event, bool isMerged) {
        constexpr std::size_t MOST_TOTALS = 50;  // Who has heard of none of them adds nothing.
        if (!m_key) return;
        if (int64_t missing = m_score - ScoreIn(event.state); isMerged && missing > 0) {
            Json state = event.StateAt(m_key);
            event.kind.AddWon(state, missing);
            event.state.Set(m_key, state.Write());
        }
        int64_t score = ScoreIn(event.state);
        if (m_totals.back().score != score) m_totals.push_back({.time = event.call.now, .score = score});
        if (m_totals.size() > MOST_TOTALS) m_totals.erase(m_totals.begin());
        event.totals = WriteJson(m_totals);
    }

private:
    int64_t ScoreIn(const Json& state) const { return CountIn(Parsed(state[m_key]), "TotalScore"); }

    const char* m_key;
    int64_t m_score = 0;
    std::vector<Total> m_totals;
};

void StoreState(Call& call, const Json& operation) {
    auto& state = operation["state"];
    if (state.GetKind() != Json::Object || state.Write().size() > MOST_STATE_BYTES) return;
    int device = CountIn(operation, "device");
    if (device == 0 && operation["isLate"].AsBool()) device = LATE;
    int64_t made = operation["timestamp"].AsInt(), known = std::min(call.Body()["stateTime"].AsInt(), made);
    WithEventOrPast(call, TextIn(operation, "eventId"), [&](PlayerEvent& event) {
        auto versions = VersionsOf(event);
        Sum sum(event, versions, device, known, state);
        std::erase_if(versions, [&](auto& version) {
            return version.device == device || device == 0 || (device > 0 && version.received < known);
        });
        versions.push_back({.device = device, .made = made, .received = call.now, .state = state});
        std::ranges::stable_sort(versions, {}, &Version::made);
        std::size_t bytes = 0;
        for (auto& version : versions) bytes += version.state.Write().size();
        if (versions.size() > 1) call.mergedBytes += bytes;
        auto areTooLarge = [&] { return bytes > MOST_STATE_BYTES || call.mergedBytes > MOST_MERGED_BYTES; };
        for (; versions.size() > MOST_VERSIONS || (versions.size() > 1 && areTooLarge());
             versions.erase(versions.begin()))
            bytes -= versions[0].state.Write().size();
        event.state = versions[0].state;
        for (auto& version : versions | std::views::drop(1))
            event.state = Merged(event.kind, event.state, version.state);
        sum.Complete(event, /*isMerged=*/versions.size() > 1);
        if (versions.size() == 1) versions[0].state = {};
        event.versions = WriteJson(versions);
        event.PayLateProgress();
    });
}

}  // namespace

Json PlayerEvent::StateAt(const char* key) const { return Parsed(state[key]); }

std::vector<Json> PlayerEvent::StatesAt(const char* key) const {
    std::vector<Json> states;
    for (auto& version : VersionsOf(*this)) states.push_back(Parsed(version.state[key]));
    return states.empty() ? std::vector<Json>(1) : states;
}

void EventKind::AddWon(Json& state, int64_t points) const {
    for (auto* score : {"TotalScore", "CurrentScore"})
        state.Set(score, std::min<int64_t>(CountIn(state, score) + points, INT32_MAX));
}

void KeepHigher(Json& state, const Json& other, std::initializer_list<const char*> counts) {
    for (auto* count : counts) state.Set(count, std::max(CountIn(state, count), CountIn(other, count)));
}

void AddMissing(Json& state, const Json& other, const char* list) {
    Json all = state[list];
    std::unordered_set<std::string> known;  // A made-up list may be long, and others wait meanwhile.
    for (auto& item : all.Items()) known.insert(item.Write());
    for (auto& item : other[list].Items())
        if (known.insert(item.Write()).second) all.Add(item);
    state.Set(list, std::move(all));
}

BACKEND_OPERATION("EventState", StoreState);

}  // namespace game::backend
