#include "events/ui/MultiplierBar.h"

#include "Support.h"
#include "engine/scene/Assets.h"
#include "engine/ui/Image.h"

namespace game::events {
namespace {

class MultiplierBarTest : public GameTest {
protected:
    // Returns the blocks that have been bright for a moment, in order. A dash means that all were dark.
    std::string Watch() {
        std::string seen;
        for (int frame = 0; frame < 240; ++frame) {
            char lit = '-';
            for (std::size_t i = 0; i < bar->Owner()->ChildCount(); ++i)
                if (bar->Owner()->Child(i)->Find<Image>()->Tint().r > 0.99f) lit = static_cast<char>('0' + i);
            if (!seen.ends_with(lit)) seen += lit;
            RunFrames(1);
        }
        return seen;
    }

    Ref<MultiplierBar> bar;
};

TEST_F(MultiplierBarTest, TheLightDrainsFromTheLastBlockAndRisesBlockByBlock) {
    bar = Instantiate(Assets::Get<Entity>("ui/events/MultiplierBar"))->Find<MultiplierBar>();
    const std::vector<int> multipliers{1, 2, 3, 5};
    bar->AnimateLossAversion(/*winStreak=*/7, multipliers);
    EXPECT_EQ(Watch(), "3210-");
    bar->AnimateMultiplierIncrease(/*oldWinStreak=*/1, /*newWinStreak=*/3, multipliers);
    EXPECT_EQ(Watch(), "1-2-3");
    bar->AnimateMultiplierIncrease(/*oldWinStreak=*/4, /*newWinStreak=*/5, multipliers);
    EXPECT_EQ(Watch(), "3");
}

}  // namespace
}  // namespace game::events
