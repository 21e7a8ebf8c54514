#include "journeys/Processes.h"

namespace game {
namespace {

TEST_F(TwoPlayers, EachCopyIsAPlayerOfItsOwnOnTheServer) {
    Begin({.level = 30, .items = {{"HardCoin", 500}}, .atHome = true});
    other.Do({"begin-at-home 25 HardCoin 40", "wait-scene DezeroRava"});
    server.Stop();
    server.Start();
    Audit();
    other.Do("audit");
    EXPECT_EQ(other.ItemCount("HardCoin"), 40);
    EXPECT_NE(server.Command({"players"}).find(PlayerTag() + "  level 30"), std::string::npos);
    EXPECT_NE(server.Command({"players"}).find(other.Tag() + "  level 25"), std::string::npos);
}

}  // namespace
}  // namespace game
