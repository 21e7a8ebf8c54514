#include "events/kinds/teamchest/TeamLevelCollectionEvent.h"

#include <gtest/gtest.h>

#include "foundation/records/RewardItem.h"

namespace game::events::teamchest {
namespace {

TEST(TeamLevelCollectionEventTest, TheChestGrowsWithTheGoalsThatTheTeamHasReached) {
    using enum records::ChestType;

    struct Case {
        std::vector<int> goals;
        int total, reached;
        records::ChestType chest;
    };

    const Case CASES[] = {{{100, 300, 600}, 250, 1, SmallChest},
                          {{100, 300, 600}, 350, 2, MediumChest},
                          {{100, 300, 600}, 600, 3, BigChest},
                          {{600, 100, 300}, 350, 3, MediumChest},
                          {{100}, 50, 0, SmallChest},
                          {{100}, 100, 1, BigChest},
                          {{}, 100, 0, SmallChest}};
    for (auto& each : CASES) {
        SCOPED_TRACE(testing::PrintToString(each.goals) + " with " + std::to_string(each.total));
        auto ev = New<TeamLevelCollectionEvent>();
        ev->totalScore = each.total;
        for (int goal : each.goals) ev->rewards.emplace_back().score = goal;
        EXPECT_EQ(ev->GetRewardReached(), each.reached);
        EXPECT_EQ(ev->GetChestType(), static_cast<int>(each.chest));
    }
}

}  // namespace
}  // namespace game::events::teamchest
