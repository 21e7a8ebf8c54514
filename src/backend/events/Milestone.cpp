// The milestone event. The game counts the score in the event's state, and claims each milestone that it shows.
#include "backend/events/Calendar.h"

namespace game::backend {
namespace {

std::string Suffix(int index) { return "_" + std::to_string(index); }

int TotalScore(const PlayerEvent& event) { return CountIn(event.StateAt("MilestoneState"), "TotalScore"); }

int ReachedCount(const PlayerEvent& event) {
    int reached = 0, left = TotalScore(event);
    for (auto& milestone : event.record["milestones"].Items()) {
        if ((left -= CountIn(milestone, "targetScore")) < 0) break;
        ++reached;
    }
    return reached;
}

// Returns the milestone's items the first time, and nothing after that.
Items TakeReward(PlayerEvent& event, int index) {
    if (event.notes[Suffix(index)]) return {};
    event.notes.Set(Suffix(index), true);
    return ItemsIn(event.record["milestones"][index]["reward"]);
}

class Milestone : public EventKind {
public:
    bool TakesScore(PlayerEvent&) const override { return false; }

    bool WasPlayed(PlayerEvent& event) const override { return TotalScore(event) > 0; }

    void Conclude(PlayerEvent& event) const override {
        Bundle unclaimed;
        for (int index = 0, reached = ReachedCount(event); index < reached; ++index)
            std::ranges::copy(TakeReward(event, index), std::back_inserter(unclaimed.Items));
        event.AddBundle(names.endSuffix, unclaimed);
    }
};

void Claim(Call& call, const Json& operation) {
    WithEventOf(call, "milestone", [&](PlayerEvent& event) {
        int index = CountIn(operation, "milestoneIndex");
        if (event.id != TextIn(operation, "eventId") || index >= ReachedCount(event)) return;
        Bundle bundle{.SourceData = "MilestoneClaim"};
        bundle.Items = TakeReward(event, index);
        if (!bundle.Items.empty()) event.AddBundle(Suffix(index), bundle);
        if (event.notes.Size() == event.record["milestones"].Size()) event.rewardsClaimed = true;
    });
}

}  // namespace

BACKEND_OPERATION("MilestoneClaim", Claim);
BACKEND_EVENT(Milestone, .name = "milestone", .schedule = "events/milestone/Milestone.schedule",
              .list = "milestoneEvents", .source = BundleSource::MilestoneEvent);

}  // namespace game::backend
