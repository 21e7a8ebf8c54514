// The schedule, the story and the orb of a pass belong together, although they lie in different files.
#include "Support.h"
#include "engine/scene/Content.h"

namespace game {
namespace {

TEST_F(GameTest, TheStoryOfANimbraPassHasAPictureForEachOfItsTiersAndEndsWithTheLastOne) {
    auto pass = Content::ReadJson("events/nimbrapass/NimbraPass.schedule").value()["record"];
    auto story = "bundles/" + std::string(pass["assetBundle"].AsText()) + "-storybeats/StoryBeatsConfiguration";
    auto pictures = Content::ReadJson(story).value()["m_storyBeatsUIData"]["StoryBeatImageNames"].Items();
    auto tiers = pass["backgroundUnlockTiers"].Items();
    ASSERT_GE(tiers.size(), 2);
    EXPECT_EQ(tiers.size(), pictures.size());
    // The orb rises when the last picture was seen, and it must not come before the last gift.
    EXPECT_EQ(tiers.back().AsInt() + 1, std::ssize(pass["rewards"].Items()));
}

}  // namespace
}  // namespace game
