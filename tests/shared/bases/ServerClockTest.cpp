#include "Support.h"
#include "shared/bases/ClientOperationManagerBase.h"

namespace game::bases {
namespace {

struct Server : ClientOperationManagerBase {
    using ClientOperationManagerBase::s_clock;
};

class ServerClockTest : public GameTest {};

TEST_F(ServerClockTest, FollowsTheDeviceUntilAnAnswerSetsIt) {
    Time::UseGivenClock(1'800'000'090);
    Server::s_clock.ServerUtcOffset = 90'000;
    Server::s_clock.UseTimeSinceStartupTracking = true;
    EXPECT_EQ(Server::ServerUtcTime(), 1'800'000'000'000);

    Server::s_clock.LastSyncedServerTime = 1'700'000'000'000;
    Server::s_clock.LastSyncRealtimeStartup = Time::Real();
    Frame::Run(2.5);
    EXPECT_EQ(Server::ServerUtcTime(), 1'700'000'002'500);
    EXPECT_EQ(Server::ServerUtcTimeSeconds(), 1'700'000'002);

    Server::s_clock.UseTimeSinceStartupTracking = false;
    EXPECT_EQ(Server::ServerUtcTime(), 1'800'000'002'500);
}

}  // namespace
}  // namespace game::bases
