#include "Support.h"
#include "engine/scene/Assets.h"

namespace game::shell {
namespace {

TEST_F(GameTest, ABadgeWithAMarkGrowsToItsFullSizeBeforeItJumps) {
    constexpr int FRAMES_TO_GROW = 20, FRAMES_OF_A_JUMP = 60;
    auto badge = Instantiate(Assets::Get<Entity>("ui/home/SideBadge"));
    auto plate = badge->FindChild("Badge/Plate");
    plate->FindChild("Mark")->SetActive(true);
    RunFrames(FRAMES_TO_GROW);
    float smallest = 1, largest = 1;
    for (int i = 0; i < FRAMES_OF_A_JUMP; ++i) {
        RunFrames(1);
        smallest = std::min(smallest, plate->LocalScale().x);
        largest = std::max(largest, plate->LocalScale().x);
    }
    EXPECT_GT(smallest, 0.8f);
    EXPECT_GT(largest, 1.05f);
}

}  // namespace
}  // namespace game::shell
