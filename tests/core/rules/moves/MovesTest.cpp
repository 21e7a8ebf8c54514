#include "core/SmallBoard.h"
#include "core/rules/moves/MoveCountAssistants.h"
#include "core/rules/moves/MoveQualityTracker.h"
#include "engine/scene/Scene.h"
#include "foundation/records/enums/MoveEnums.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::rules {
namespace {

using records::MoveQualityEvent;

struct MovesTest : GameTest {};

TEST_F(MovesTest, ExpertMovesAreTruncatedInDecimal) {
    const std::tuple<int, float, int> CASES[] = {{30, -0.15f, 26}, {10, 0.7f, 17}, {20, 0, 20},
                                                 {1, -0.99f, 1},   {10, -2.0f, 1}, {100, 0.07f, 107}};
    for (auto [moves, modification, expected] : CASES)
        EXPECT_EQ(LevelGoalsExpertModeMoveCountAssistant::CalculateMoves(moves, modification), expected)
            << modification;
}

TEST_F(MovesTest, AMoveIsBadWhenNothingUsefulHappensBeforeItEnds) {
    SmallBoard board({"aa.bb#", "......", "cc...."}, R"({ "#": { "template": "core/blocks/Glass" } })");
    auto tracker = board.level->Owner()->Add<MoveQualityTracker>();
    board.Tap(0, 0);
    board.Tap(3, 0);
    board.Tap(0, 2);
    Signals::Send(contracts::PowerUpUsedEvent{});
    Signals::Send<contracts::DestroyableDamagedEvent>();
    EXPECT_EQ(tracker->GetLevelEndBadMoveCount(), 2);
    EXPECT_FALSE(tracker->DoLastMovesContainQualityEvents(1, {MoveQualityEvent::DestroyableDamaged}));
    EXPECT_TRUE(tracker->DoLastMovesContainQualityEvents(9, {MoveQualityEvent::DestroyableDamaged}));
    Signals::Send(contracts::BoosterActivatedEvent{});
    EXPECT_TRUE(tracker->DoLastMovesContainQualityEvents(1, {MoveQualityEvent::BoosterActivated}));
    EXPECT_EQ(tracker->GetLevelEndBadMoveCount(), 2);
}

}  // namespace
}  // namespace game::rules
