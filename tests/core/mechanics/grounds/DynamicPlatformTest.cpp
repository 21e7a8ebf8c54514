/*
 * Moves a platform along its waypoints and checks its height and angle after the board has run for
 * a while. The advance is started by matches, by a switch or, when the record names no trigger,
 * without any input. Physics is switched on before each run.
 */
#include "core/mechanics/grounds/DynamicPlatform.h"

#include "core/SmallBoard.h"

namespace game::mechanics {
namespace {

using rules::SmallBoard;

struct DynamicPlatformTest : GameTest {};

std::string Legend(const char* record) {
    return fmt::format(
        R"({{ "1": {{ "template": "core/platforms/Plank", "scale": [ 0.3, 0.2 ], "dynamicPlatformDatas": {{ {},
        "waypoints": [ {{ "position": [ 0, 1, 0 ], "rotation": 350 }}, {{ "position": [ 0, 2, 0 ], "rotation": 10 }} ] }} }} }})",
        record);
}

TEST_F(DynamicPlatformTest, MatchesDuringASegmentAreCarriedOutAfterItAndALoopReturnsToTheStart) {
    SmallBoard board({"aa.bb.1", ".......", "cc....."},
                     Legend(R"("advanceTrigger": 1, "advanceDuration": 1, "loop": true)").c_str());
    auto platform = board.Get<DynamicPlatform>(6, 0)->Owner();
    Physics::SetRunning(true);
    board.Tap(0, 0);
    // This match comes while the first segment is under way, so its advance waits for that segment
    // to end.
    board.Tap(3, 0);
    board.Run(1.5);
    // At 1.5 the platform is halfway through the second segment, from 350 to 10 degrees. The short
    // way passes 360, which remainder turns into 0; the long way would pass 180.
    EXPECT_NEAR(std::remainder(platform->Angle(), 360), 0, 2) << "It turns the shorter way.";
    board.Run(2);
    EXPECT_NEAR(platform->Position().y, 2, 0.01);
    board.Tap(0, 2);
    board.Run(2);
    EXPECT_NEAR(platform->Position().y, 0, 0.01);
}

TEST_F(DynamicPlatformTest, ASwitchedPlatformIgnoresMatchesAndMovesOnceForEachFlip) {
    SmallBoard board({"1.2.aa"}, R"({
        "1": { "template": "core/platforms/Plank", "scale": [ 0.3, 0.2 ], "dynamicPlatformDatas": {
            "advanceTrigger": 2, "advanceDuration": 0.2, "loop": true, "waypoints": [ { "position": [ 0, 1, 0 ] } ] } },
        "2": { "template": "core/switches/BlastSwitch", "blastSwitchDatas": { "connectedActivableId": 100 } } })");
    auto platform = board.Get<DynamicPlatform>(0, 0)->Owner();
    Physics::SetRunning(true);
    board.Tap(4, 0);
    board.Run(1);
    EXPECT_NEAR(platform->Position().y, 0, 0.01);
    // The single waypoint and the loop make two stops, so the first flip goes up to 1 and the
    // second returns to 0.
    for (float height : {1.0f, 0.0f}) {
        board.Blast(2, 0);
        board.Run(1);
        EXPECT_NEAR(platform->Position().y, height, 0.01);
    }
}

TEST_F(DynamicPlatformTest, WithoutADurationOrALoopItGoesStraightToTheLastWaypointAndStays) {
    SmallBoard board({"1"}, Legend(R"("advanceDuration": 0)").c_str());
    Physics::SetRunning(true);
    board.Run(1);
    // Both waypoints are passed without a match, and with no loop the platform rests at the height
    // of the last one.
    EXPECT_NEAR(board.Get<DynamicPlatform>(0, 0)->Owner()->Position().y, 2, 0.01);
}

}  // namespace
}  // namespace game::mechanics
