#include "backend/BackendTest.h"

namespace game::backend {
namespace {

using BackendTopLists = BackendTest;

TEST_F(BackendTopLists, ARealPlayerIsRankedAmongAHundredRivalsAndKeepsLastSeasonsPlace) {
    auto me = Register();
    auto top = Get(me, "players/top?global=true");
    ASSERT_EQ(top["players"].Size(), 100u);
    int64_t firstPosition = top["playerPosition"].AsInt();
    EXPECT_GT(firstPosition, 500) << "All members of the made-up teams are ahead.";
    EXPECT_EQ(top["playerScore"]["lastPosition"].AsInt(), 0);
    int64_t seasonEnd = top["seasonEnd"].AsInt();
    EXPECT_TRUE(seasonEnd > m_now && seasonEnd <= m_now + 7 * DAY);

    m_now = seasonEnd;
    Renew(me);
    Win(me, 100);
    Get(me, "players/top?global=true");
    top = Get(me, "players/top?global=true");
    EXPECT_EQ(top["seasonEnd"].AsInt(), seasonEnd + 7 * DAY);
    auto& own = top["players"][static_cast<std::size_t>(top["playerPosition"].AsInt() - 1)];
    EXPECT_EQ(own["tag"].AsText(), me.tag);
    EXPECT_EQ(own["sagaScore"].AsInt(), 101);
    EXPECT_EQ(own["lastPosition"].AsInt(), firstPosition);
    EXPECT_TRUE(std::ranges::is_sorted(top["players"].Items(), std::greater(),
                                       [](auto& player) { return player["sagaScore"].AsInt(); }));
}

TEST_F(BackendTopLists, AFalseLevelMakesNobodyTheBest) {
    auto cheater = Register(), honest = Register();
    Command({"configure", "GameParameters", R"({"TeamCreateCost":0})"});
    Post(cheater, "teams", R"({"name":"Rockets"})");
    Win(cheater, 2'000'000'000);
    auto top = Get(honest, "players/top?global=true");
    for (auto& player : top["players"].Items()) EXPECT_NE(player["tag"].AsText(), cheater.tag);
    EXPECT_NE(Get(honest, "teams/top?global=true")["teams"][0]["name"].AsText(), "Rockets");
}

TEST_F(BackendTopLists, NoMemberOfATeamIsBetterThanThePlayersWhoAreListed) {
    auto me = Register();
    auto top = Get(me, "players/top?global=true")["players"], teams = Get(me, "teams/top?global=true")["teams"];
    int better = 0, listed = 0;
    int64_t lowest = top[99]["sagaScore"].AsInt();
    for (auto& player : top.Items()) listed += player["sagaScore"].AsInt() > lowest;
    for (auto& row : teams.Items()) {
        auto team = Get(me, "teams/" + std::string(row["teamId"].AsText()));
        for (auto& member : team["members"].Items()) better += member["sagaLevel"].AsInt() > lowest;
    }
    EXPECT_EQ(better, listed);
}

TEST_F(BackendTopLists, EveryListedTeamCanBeOpenedAndTheOwnOneIsNamed) {
    auto me = Register();
    auto top = Get(me, "teams/top?global=true");
    ASSERT_GT(top["teams"].Size(), 5u);
    EXPECT_FALSE(top["teamScore"]);
    for (auto& team : top["teams"].Items())
        EXPECT_EQ(Get(me, "teams/" + std::string(team["teamId"].AsText()))["name"].AsText(), team["name"].AsText());

    Post(me, "teams", R"({"name":"Newcomers"})");
    top = Get(me, "teams/top?global=true");
    EXPECT_EQ(top["teamScore"]["name"].AsText(), "Newcomers");
    EXPECT_EQ(top["teamPosition"].AsInt(), static_cast<int64_t>(top["teams"].Size()));
}

}  // namespace
}  // namespace game::backend
