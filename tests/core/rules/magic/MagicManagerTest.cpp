#include "core/FakeCollector.h"
#include "core/SmallBoard.h"
#include "core/objects/Destroyable.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/objects/Spawnable.h"
#include "core/rules/magic/MagicManager.h"
#include "core/rules/spawn/SpawnBatch.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "foundation/records/Presentation.h"

namespace game::rules {
namespace {

struct MagicManagerTest : GameTest {};

constexpr auto LEGEND = R"({
    "*": { "template": "core/bubbles/PlacedBubble", "matchableDatas": { "isChained": false, "isMagic": true } },
    "#": { "template": "core/blocks/Rock", "destroyableDatas": { "health": 2 } },
    "%": { "template": "core/mud/Mud" }, "!": { "template": "core/tnt/PlacedTnt" } })";
constexpr auto ROCK_GOAL = R"({ "levelGoalData": { "goals": [ { "targetId": "Pink", "amount": 99 },
    { "goalTarget": "LevelObject", "targetGuid": "core/blocks/Rock", "amount": 1 } ] } })";

TEST_F(MagicManagerTest, MagicHitsGoalsAsOftenAsTheyNeedAndThenTheNextBest) {
    SmallBoard board({"***..bc", ".......", "#..%..d"}, LEGEND, ROCK_GOAL);
    board.Tap(0, 0);
    EXPECT_TRUE(board.level->MagicManager()->IsMagicRunning());
    board.Run(3);
    EXPECT_EQ(board.Text(), (SmallBoard::Rows{".....bc", ".......", "......d"}));
    EXPECT_FALSE(board.level->MagicManager()->IsMagicRunning());
}

TEST_F(MagicManagerTest, WhatACollectorWantsComesBeforeTheGoals) {
    SmallBoard board({"*a..b.c", ".......", "#.....%"}, LEGEND, ROCK_GOAL);
    board.Get<objects::LevelObject>(6, 2)->Owner()->Add<objects::FakeCollector>()->color = 2;
    board.level->MagicManager()->OnLevelLoaded();
    board.Tap(0, 0);
    board.Run(2);
    EXPECT_EQ(board.Text()[0], "....b..");
}

TEST_F(MagicManagerTest, AnAttackThatIsDroppedReleasesItsClaimAndEndsTheMagic) {
    SmallBoard board({"*a..%"}, LEGEND);
    auto mud = board.Get<objects::Destroyable>(4, 0);
    board.Tap(0, 0);
    EXPECT_FALSE(mud->AllowTargeting());
    mud->Owner()->SetActive(false);
    board.Run(0.2);
    EXPECT_TRUE(mud->AllowTargeting());
    EXPECT_FALSE(board.level->MagicManager()->IsMagicRunning());
}

TEST_F(MagicManagerTest, AChainOfMagicBubblesEndsAfterFiveMore) {
    SmallBoard board({"*a.*.*.", ".......", "*.*.*.*", ".......", "*.*...."}, LEGEND);
    board.Tap(0, 0);
    board.Run(4);
    EXPECT_EQ(board.level->Spawner()->GetMatchables().size(), 3u);
}

TEST_F(MagicManagerTest, LargeMagicBlastsWhereMostObstaclesAre) {
    SmallBoard board({"a....%.", ".......", ".......", "%%...bb", "%....bb"}, LEGEND);
    auto unit = SpawnUnit::Bubble({.isMagic = true, .isLarge = true});
    auto large = board.level->Spawner()->SpawnObjectManually(unit, {0, 2})->Find<objects::Matchable>();
    board.level->MagicManager()->MagicAttackFromMatchableLists({large}, {});
    board.Run(3);
    EXPECT_EQ(board.Text(), (SmallBoard::Rows{"a....%.", ".......", ".......", ".....bb", ".....bb"}));
}

TEST_F(MagicManagerTest, AutomaticAttacksTakeObstaclesBeforeBubblesAndCallBack) {
    SmallBoard board({"a.%.%"}, LEGEND);
    board.level->Spawner()->SpawnObjectManually({.Matchable = true}, {0, 2});
    int calls = 0;
    board.level->MagicManager()->QueueAutomaticMagicAttacks(board.Get<objects::Matchable>(0, 0)->Owner(), 2,
                                                            [&] { ++calls; });
    board.Run(2);
    EXPECT_EQ(board.Text()[0], "a....");
    EXPECT_EQ(board.level->Spawner()->SpawnedObjects().size(), 1u);
    EXPECT_EQ(calls, 1);
}

}  // namespace
}  // namespace game::rules
