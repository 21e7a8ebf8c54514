// The team chest gives everyone who has helped the rewards of all goals that the team has reached.
#include "backend/events/TeamScores.h"

namespace game::backend {
namespace {

class TeamChest : public TeamEventKind {
    void GrantRewards(PlayerEvent& event, const Json& standings) const override {
        event.AddBundle(names.endSuffix, LateRewards(event, -1, CountIn(standings, "totalScore")));
    }

    // Those of the goals above the first total, up to the second one.
    Bundle LateRewards(PlayerEvent& event, int paid, int total) const override {
        Stock won;
        for (auto& goal : event.record["rewards"].Items()) {
            if (CountIn(goal, "score") <= paid || CountIn(goal, "score") > total) continue;
            for (auto& item : ItemsIn(goal["rewards"]))
                won.Set(item.ItemType(), item.itemID, won.Count(item.ItemType(), item.itemID) + item.count);
        }
        return {.Items = won.items};
    }
};

}  // namespace

BACKEND_EVENT(TeamChest, .name = "teamchest", .schedule = "events/teamchest/TeamChest.schedule",
              .list = "teamLevelEvents", .source = BundleSource::TeamLevelEvent, .isShared = true);

}  // namespace game::backend
