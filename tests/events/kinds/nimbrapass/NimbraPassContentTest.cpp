// The schedule, the story and the orb of a pass belong together, although they lie in different files.
#include "Support.h"
#include "engine/scene/Content.h"

namespace game {
namespace {

TEST_F(GameTest, EachStoryOfTheNimbraPassesHasAPictureForEachOfItsTiersAndEndsWithTheLastOne) {
    auto schedule = Content::ReadJson("events/nimbrapass/NimbraPass.schedule").value();
    auto tiers = schedule["record"]["backgroundUnlockTiers"].Items();
    ASSERT_GE(tiers.size(), 2);
    // The orb rises when the last picture was seen, and it must not come before the last gift.
    EXPECT_EQ(tiers.back().AsInt() + 1, std::ssize(schedule["record"]["rewards"].Items()));
    for (auto& story : schedule["stories"].Items()) {
        auto bundle = "bundles/" + std::string(story["assetBundle"].AsText()) + "-storybeats/";
        auto pictures = Content::ReadJson(bundle + "StoryBeatsConfiguration").value()["m_storyBeatsUIData"];
        EXPECT_EQ(pictures["StoryBeatImageNames"].Items().size(), tiers.size()) << bundle;
    }
}

}  // namespace
}  // namespace game
