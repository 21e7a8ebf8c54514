// Grants one reward for each day, in UTC, on which the player comes back. A player who comes on each day of another
// time zone can miss one of those days, but is never away for 48 hours. Play without a network counts as a visit, too,
// and so does play after a local midnight that UTC has not reached yet.
#include "backend/core/Feature.h"
#include "foundation/records/Rewards.h"
#include "shared/parameters/ParameterRecords.h"

namespace game::backend {
namespace {

using Weeks = std::vector<records::DailyRewardWeek>;

constexpr int LONGEST_WEEK = 7;
constexpr const char* CREDITED = "dailyCredited";  // The sum of all that was credited without a claim, for audits.

struct LastGrant {
    int64_t time = 0;
    int day = -1, week = -1;  // Days count from 1 and weeks from 0. Both are -1 before the first grant.
    int64_t lastVisit = 0;    // Since then.

    void Describe(Fields& f) { f("time", time)("day", day)("week", week)("lastVisit", lastVisit); }

    static LastGrant Of(const Player& player) { return player.Read<LastGrant>("daily"); }

    void Store(Player& player) const { player.Write("daily", *this); }
};

bool IsEligible(Call& call) {
    std::optional<parameters::DailyRewardSettings> settings;
    ReadJson(call.Config("GameParameters")["dailyRewardsSettings"], settings);
    return settings && settings->dailyRewardSwitch && call.Me().SagaLevel() >= settings->dailyRewardsSagaLevel;
}

// The index wraps around, because a new configuration may have fewer weeks.
const std::vector<records::RewardBucket>& DaysOf(const Weeks& weeks, int week) {
    return weeks[static_cast<std::size_t>(std::max(week, 0)) % weeks.size()].days;
}

bool HasMissedADay(const LastGrant& last, int64_t now) { return now - std::max(last.time, last.lastVisit) >= 2 * DAY; }

// The game also brings along what was done on days without a network.
void NoteVisits(Call& call, LastGrant& last) {
    for (auto& operation : call.Body()["operations"].Items()) {
        int64_t time = operation["timestamp"].AsInt();
        if (time <= call.now && !HasMissedADay(last, time)) last.lastVisit = std::max(last.lastVisit, time);
    }
    if (call.now / DAY == last.time / DAY) last.lastVisit = call.now;  // Some only look in.
}

LastGrant NextGrant(const LastGrant& last, const Weeks& weeks, int64_t now) {
    bool hasEndedTheWeek = last.day >= std::min<int64_t>(LONGEST_WEEK, std::ssize(DaysOf(weeks, last.week)));
    int week = (std::max(last.week, 0) + (hasEndedTheWeek ? 1 : 0)) % static_cast<int>(weeks.size());
    return {.time = now,
            .day = last.day < 1 || HasMissedADay(last, now) || hasEndedTheWeek ? 1 : last.day + 1,
            .week = week};
}

// An older reward that was never collected would keep a new one of the same id out.
void CreditUncollected(Player& player, const std::string& id, int64_t now) {
    auto bundle = player.Claim(id, now);
    if (!bundle) return;
    auto credited = player.Read<Stock>(CREDITED);
    for (auto& item : bundle->Items)
        credited.Set(item.ItemType(), item.itemID, credited.Count(item.ItemType(), item.itemID) + item.count);
    player.Write(CREDITED, credited);
}

void SetTimeOfLastGrant(Player& player, int64_t time) {
    auto last = LastGrant::Of(player);
    last.time = time;
    last.lastVisit = 0;
    last.Store(player);
}

void GrantIfDue(Call& call, const Weeks& weeks) {
    auto& me = call.Me();
    auto last = LastGrant::Of(me);
    // The clock was far ahead then. The next reward comes tomorrow, and not only after that day.
    if (last.time / DAY > call.now / DAY + 1) return SetTimeOfLastGrant(me, call.now);
    if (last.day > 0) {
        NoteVisits(call, last);
        last.Store(me);
    }
    if (call.now / DAY <= last.time / DAY || !IsEligible(call) || call.MoreFollows()) return;
    auto grant = NextGrant(last, weeks, call.now);
    grant.Store(me);
    auto& days = DaysOf(weeks, grant.week);
    if (days.empty() || days[static_cast<std::size_t>(grant.day - 1)].items.empty()) return;

    std::string id = "dailyreward-" + std::to_string(grant.day);
    CreditUncollected(me, id, call.now);
    me.stock.AddBundle({.Id = id,
                        .Source = records::InventoryItemBundleSourceType::DailyReward,
                        .SourceData = ToJson(records::DailyRewardsSourceData{grant.day, grant.week}),
                        .Items = days[static_cast<std::size_t>(grant.day - 1)].items});
}

void WriteDailyRewards(Call& call, Json& state) {
    auto& weeks = call.Config<records::RewardConfigData>("RewardConfig").DailyRewardConfig;
    if (!weeks.empty()) GrantIfDue(call, weeks);
    auto last = LastGrant::Of(call.Me());
    auto& record = state.Set("dailyRewards", {});
    record.Set("previousRewardNumber", last.day);
    record.Set("previousRewardsIndex", last.week);
    record.Set("creditedUnclaimed", WriteJson(call.Me().Read<Stock>(CREDITED).items));
    auto& days = record.Set("weeklyRewards", {}).MakeArray();
    if (weeks.empty()) return;
    for (auto& day : DaysOf(weeks, last.week)) days.Add(WriteJson(day.items));
}

// The operation itself may be some milliseconds older than the time in it.
void Cheat(Call& call, const Json& operation) {
    if (int64_t time = operation["dailyRewardClaimTime"].AsInt(); time > 0)
        SetTimeOfLastGrant(call.Me(), time - SECOND);
}

std::string SkipToday(Call& call, const Words& arguments) {
    SetTimeOfLastGrant(PlayerWithTag(call, arguments[0]), call.now);
    return "The next daily reward comes tomorrow.";
}

// The server may have given a later one since. If the copy replaces the player's stock, that reward is gone and comes
// again.
void Restore(Call& call, const std::string&, const Json& copy) {
    LastGrant last;
    ReadJson(copy, last);
    if (call.replacesRecord || last.time > LastGrant::Of(call.Me()).time) last.Store(call.Me());
}

BACKEND_REGISTER(Kept, "daily", &CopyFeature, &Restore);
BACKEND_KEPT("dailyCredited", Stock);
BACKEND_STATE(INVENTORY_ORDER - 100, WriteDailyRewards);
BACKEND_AFTER_OPERATION(100, "Cheat", Cheat);
BACKEND_COMMAND("skip-daily", "TAG", "Counts today's daily reward as given.", SkipToday);

}  // namespace
}  // namespace game::backend
