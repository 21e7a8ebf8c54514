#include "events/kinds/winstreak/WinStreakBoosters.h"

#include <gtest/gtest.h>

namespace game::events::winstreak {
namespace {

std::string Labels(const std::vector<BoosterControlModel>& tokens) {
    std::string labels;
    for (auto& token : tokens) labels += "[" + token.BoosterCountText + "]";
    return labels;
}

TEST(WinStreakBoostersTest, AStreakGetsTheHighestStepThatHasBoosters) {
    auto event = FromJson<WinStreakEventRefreshed>(
        R"({"boosters":[[{"item":"Rusk","amount":1}],[],[{"item":"Quillo","amount":2},{"item":"Gusk","amount":3}]]})");
    for (auto [streak, boosters] : {std::pair(0, 1), {1, 1}, {2, 1}, {3, 5}, {9, 5}})
        EXPECT_EQ(TotalAmount(event.GetHighestWinStreakBoosters(streak)), boosters) << streak;
    EXPECT_TRUE(WinStreakEventRefreshed().GetHighestWinStreakBoosters(2).empty());
}

TEST(WinStreakBoostersTest, OnlyAFewBirdsOfOneKindGetATokenEach) {
    DefaultBoosterSpawnStrategy birds;
    EXPECT_EQ(Labels(birds.CreateBoosters({{"Quillo", 5}}, 0)), "[1][1][1][1][1]");
    EXPECT_EQ(Labels(birds.CreateBoosters({{"Quillo", 6}}, 0)), "[6]");
    EXPECT_EQ(Labels(birds.CreateBoosters({{"Rusk", 2}, {"Gusk", 1}}, 0)), "[2][1]");
}

TEST(WinStreakBoostersTest, AFlockFillsTheRoomThatIsLeftAndCountsTheRest) {
    struct Case {
        int hatchlings, otherTokens;
        const char* labels;
    };

    for (auto c : {Case{12, 2, "[][][][][+7]"}, {3, 8, "[+2]"}, {4, 0, "[][][][]"}, {4, 10, ""}})
        EXPECT_EQ(Labels(HatchlingsSpawnStrategy({}).CreateBoosters({{"Hatchling", c.hatchlings}}, c.otherTokens)),
                  c.labels);
}

}  // namespace
}  // namespace game::events::winstreak
