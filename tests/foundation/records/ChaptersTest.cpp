#include "foundation/records/Chapters.h"

#include "Support.h"

namespace game::records {
namespace {

ChapterRewardConfigData Config(const std::string& changes = "{}") {
    auto config = FromJson<ChapterRewardConfigData>(R"({
        "RewardLoops": [{"StartChapter": 0, "EndChapter": 9}, {"StartChapter": 10, "EndChapter": 10, "RewardsIndex": 1}],
        "Rewards": [{"Rewards": [{"RewardChestId": 1}, {"RewardChestId": 2}, {"RewardChestId": 3}]},
                    {"Rewards": [{"RewardChestId": 4, "Rewards": [{"type": "Currency"}, {"type": "Avatar", "id": "9"}]}]}]})");
    ReadJson(Json::Parse(changes), config);
    return config;
}

TEST(ChaptersTest, LevelsFallIntoChaptersAndWorldsWithoutEnd) {
    const struct {
        int level, chapter, chest;
        const char* world;
    } cases[] = {{0, 1, 1, "Intro"},     {10, 1, 1, "Intro"},    {11, 2, 2, "Intro"},   {100, 10, 1, "Intro"},
                 {101, 11, 4, "Pillow"}, {700, 70, 4, "Canyon"}, {701, 71, 4, "Pillow"}};

    auto config = Config();
    for (auto& c : cases) {
        EXPECT_EQ(config.GetChapter(c.level).Number, c.chapter) << c.level;
        EXPECT_EQ(config.GetChapter(c.level).RewardId, c.chest) << c.level;
        EXPECT_EQ(config.GetWorld(c.level).Id, c.world) << c.level;
    }
    auto chapters = config.GetChapters(config.GetWorldForNumber(2));
    EXPECT_EQ(chapters.front().StartLevel, 101);
    EXPECT_EQ(chapters.back().EndLevel, 200);
    EXPECT_EQ(chapters.front().GetAvatarId(), "9");
    EXPECT_EQ(chapters.front().CompletionBundle()->SourceData, R"({"chapterId":"Chapter11"})");
    EXPECT_FALSE(config.GetChapter(1).CompletionBundle());
}

TEST(ChaptersTest, BrokenDataTurnsTheFeatureOffAndPaysNothing) {
    EXPECT_TRUE(Config().IsEnabled());
    for (auto change :
         {R"({"ChapterSize": 0})", R"({"ChapterSize": 2000000000})", R"({"RewardLoops": null})",
          R"({"RewardLoops": [{"RewardsIndex": -1}]})", R"({"Rewards": [{}, {}]})", R"({"Rewards": []})"}) {
        auto config = Config(change);
        EXPECT_FALSE(config.IsEnabled()) << change;
        EXPECT_FALSE(config.GetChapter(105).CompletionBundle()) << change;
        EXPECT_FALSE(config.GetWorld(105).Id.empty()) << change;
    }
}

}  // namespace
}  // namespace game::records
