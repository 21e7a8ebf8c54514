#include "meta/shell/bars/ProfileBar.h"

#include "Support.h"

namespace game::shell {

TEST(ProfileBarTest, FliersCarryMoreXpUntilTheyAreFewerThanTheLimit) {
    struct Case {
        int xp, xpPerFlier, limit, count, carried;
    };

    for (auto& c : {Case{120, 10, 10, 6, 20},
                    {90, 10, 10, 9, 10},
                    {95, 10, 10, 5, 20},
                    {0, 10, 10, 0, 0},
                    {100, 10, 1, 1, 160},
                    {3, 0, 10, 3, 1}}) {
        auto plan = ProfileBar::PlanFliers(c.xp, c.xpPerFlier, c.limit);
        EXPECT_EQ(std::pair(plan.count, plan.xpPerFlier), std::pair(c.count, c.carried))
            << c.xp << " XP, limit " << c.limit;
    }
}

}  // namespace game::shell
