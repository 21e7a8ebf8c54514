#include "backend/BackendTest.h"

namespace game::backend {
namespace {

using BackendProfile = BackendTest;

TEST_F(BackendProfile, ARefusedNameChangesNothingAndOthersSeeAnAcceptedOne) {
    auto player = Register(), other = Register();
    auto rename = [&](const std::string& name, int avatar) {
        return Post(player, "player/profile",
                    R"({"nickname":")" + name + R"(","avatar":)" + std::to_string(avatar) + "}");
    };
    EXPECT_FALSE(rename("개발자 ❤️", 3)["error"]);
    EXPECT_FALSE(rename("葛\\udb40\\udd00城", 3)["error"]) << "This form of the letter was chosen.";
    EXPECT_FALSE(rename("Zoë Badminton", 3)["error"]);
    for (std::string name : {"", "é", " Zoe", "a\\nb", "<b>Zoe", "{name}", "The Admin", "Ad\\u200bmin",
                             "Ad\\u200dm\\u0301in", "\\u0301\\u0301", "a\\u202eb", "\\u3164\\u3164", "\\u2800\\u2800",
                             "\\u115f\\u115f", "Z\\u200f\\u3000", "\\u2003\\u200d\\ufe0f", "WWWWWWWWWWWWWWWWWWWWWWWWW"})
        EXPECT_EQ(rename(name, 4)["error"]["code"].AsInt(), 500) << name;
    Command({"ban", player.tag, "Go away."});
    EXPECT_EQ(rename("Banned", 4)["error"]["code"].AsInt(), 600);

    Json seen = Get(other, "player/profile/public?idType=GS_PLAYER_TAG&id=" + player.tag);
    EXPECT_EQ(seen["name"].AsText(), "Zoë Badminton");
    EXPECT_EQ(seen["avatar"].AsInt(), 3);
    EXPECT_EQ(Get(other, "player/profile/public?idType=GS_PLAYER_TAG&id=nobody")["playerTag"], Json(""));
}

TEST_F(BackendProfile, OnlyTheLastLevelOfAChapterPaysItsChestAndOnlyOnce) {
    auto player = Register();
    EXPECT_FALSE(BundleIn(Win(player, 9), "ChapterCompletionReward_1"));
    EXPECT_TRUE(BundleIn(Win(player, 10), "ChapterCompletionReward_1"));
    ClaimBundle(player, "ChapterCompletionReward_1");
    EXPECT_FALSE(BundleIn(Win(player, 10), "ChapterCompletionReward_1"));
}

}  // namespace
}  // namespace game::backend
