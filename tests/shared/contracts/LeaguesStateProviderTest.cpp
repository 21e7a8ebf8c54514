#include "shared/contracts/LeaguesStateProvider.h"

#include "Support.h"
#include "shared/FakeEvents.h"

namespace game::contracts {
namespace {

TEST(LeaguesStateProviderTest, ASnapshotDecidesWhatIsShown) {
    // d: forced off, c: connected, e: event, g: eligible, t: tutorial shown, u: unlock flow shown, s: started,
    // f: finished, n: new player, p: promotion shown, l: level completed, b: leaderboard, j: forced join
    struct Case {
        std::string flags, state;
    } cases[] = {
        {"dcegtusfnplbj", "OldLeaderboardState"},
        {"gt", "MaintenanceWithoutTimer"},
        {"t", "OldLeaderboardState"},
        {"n", "MaintenanceWithoutTimer"},
        {"cu", "MaintenanceWithoutTimer"},
        {"c", "OldLeaderboardState"},
        {"ces", "LockedState"},
        {"ce", "OldLeaderboardState"},
        {"cegsfp", "OldLeaderboardState"},
        {"cegsfpt", "MaintenanceWithoutTimer"},
        {"cegsft", "Ended"},
        {"cegsflb", "TutorialState"},
        {"cegsfl", "OldLeaderboardState"},
        {"cegsbt", "Active"},
        {"cegsb", "TutorialState"},
        {"cegs", "EventForceJoinState"},
        {"cegst", "EventJoinFlowState"},
        {"cegstu", "EventWaitForJoinState"},
        {"cegsj", "MaintenanceWithoutTimer"},
        {"cegt", "MaintenanceWithTimer"},
        {"ceg", "OldLeaderboardState"},
    };

    for (auto& [flags, state] : cases) {
        auto has = [&f = flags](char c) { return f.find(c) != f.npos; };
        LeaguesStateData data;
        data.LeaguesForceDisable = has('d');
        data.HasInternetConnection = has('c');
        if (has('e')) data.LeaguesEvent = New<FakeEvent>("leagues");
        data.IsEligible = has('g');
        data.TutorialShown = has('t');
        data.EventUnlockFlowShown = has('u');
        data.EventHasStarted = has('s');
        data.EventHasFinished = has('f');
        data.IsNewPlayer = has('n');
        data.PromotionDemotionShown = has('p');
        data.LevelCompleted = has('l');
        data.HasLeaderboard = has('b');
        data.EventForceJoined = has('j');
        EXPECT_EQ(ToString(LeaguesStateProvider::GetLeaguesEventState(data)), state) << flags;
    }
    EXPECT_THROW(LeaguesStateProvider::HandleStartedState({}), ArgumentError);
}

}  // namespace
}  // namespace game::contracts
