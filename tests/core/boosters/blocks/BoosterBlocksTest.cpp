#include "core/SmallBoard.h"
#include "core/boosters/BoosterManager.h"
#include "core/boosters/blocks/BoosterGem.h"
#include "core/boosters/blocks/BoosterTNT.h"
#include "core/boosters/explosion/BoosterExplosion.h"
#include "core/objects/elements/FireSpirit.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/physics/Body.h"

namespace game::boosters {
namespace {

using rules::SmallBoard;
using State = BoosterTNT::State;

struct BoosterBlocksTest : GameTest {};

constexpr auto LEGEND = R"({
    "*": { "template": "core/tnt/PlacedTnt" },
    "1": { "template": "core/tnt/PlacedTnt", "boosterTNTDatas": { "state": 1 } },
    "2": { "template": "core/tnt/PlacedTnt", "boosterTNTDatas": { "state": 2 } },
    "@": { "template": "core/gems/PlacedGem", "boosterGemDatas": { "index": "Red" } },
    "&": { "template": "core/gems/PlacedGem", "boosterGemDatas": { "index": "Red", "chained": true } },
    "^": { "template": "core/spirits/PlacedFireSpirit" } })";

TEST_F(BoosterBlocksTest, TntSetsOffPlainTntAndOnlyFreesTrappedTnt) {
    SmallBoard board({"aa*.*.1", "b.....2"}, LEGEND);
    board.Tap(0, 0);
    board.Run(4);
    EXPECT_EQ(board.Text(), (SmallBoard::Rows{"......1", "b.....2"}));
    EXPECT_EQ(board.Get<BoosterTNT>(6, 0)->CurrentState(), State::plain);
    EXPECT_EQ(board.Get<BoosterTNT>(6, 1)->CurrentState(), State::plain);
    EXPECT_TRUE(board.level->CanMakeMove());
}

TEST_F(BoosterBlocksTest, AMatchThawsTntButLeavesChainsAndTrappedTntDeclinesItsTurn) {
    SmallBoard board({"1aa2&", "....."}, LEGEND);
    board.Tap(1, 0);
    EXPECT_FALSE(board.level->Boosters()->ActivateBooster(board.Get<BoosterTNT>(3, 0), /*discount=*/false));
    EXPECT_FALSE(board.level->Boosters()->ActivateBooster(board.Get<BoosterGem>(4, 0), /*discount=*/false));
    board.Run(2);
    EXPECT_EQ(board.Text()[0], "1..2&");
    EXPECT_EQ(board.Get<BoosterTNT>(0, 0)->CurrentState(), State::plain);
    EXPECT_EQ(board.Get<BoosterTNT>(3, 0)->CurrentState(), State::chained);
    EXPECT_TRUE(board.level->CanMakeMove());
}

TEST_F(BoosterBlocksTest, AGemNeedsThreeMatchesOrOneOfItsColourAndCountsByColour) {
    SmallBoard board({"..b....", "..b....", "cc@dd..", ".......", "....aa@"}, LEGEND, R"({ "levelGoalData": { "goals": [
        { "goalTarget": "Spawnable", "targetGuid": "core/gems/Gem", "targetId": "Red", "amount": 3 },
        { "goalTarget": "Spawnable", "targetGuid": "core/gems/Gem", "targetId": "Blue", "amount": 3 } ] } })");
    board.Tap(2, 0);
    board.Tap(0, 2);
    board.Run(2);
    EXPECT_EQ(board.Get<BoosterGem>(2, 2)->Health(), 1);
    board.Tap(3, 2);
    board.Tap(4, 4);
    board.Run(5);
    EXPECT_EQ(board.GoalAmount(0), 1);
    EXPECT_EQ(board.GoalAmount(1), 3);
}

TEST_F(BoosterBlocksTest, BlastsUnchainAGemAndThenWearItDown) {
    SmallBoard board({"&aa"}, LEGEND);
    auto gem = board.Get<BoosterGem>(0, 0);
    board.Tap(1, 0);
    board.Blast(0, 0);
    EXPECT_FALSE(gem->Chained());
    EXPECT_EQ(gem->Health(), 3);
    board.Blast(0, 0);
    EXPECT_EQ(gem->Health(), 2);
}

TEST_F(BoosterBlocksTest, AFireSpiritFliesOnAfterTwoExplosionsAndEndsWithTheThird) {
    SmallBoard board({"^....aa", ".......", ".......", ".......", ".....bb"}, LEGEND, R"({ "levelGoalData": { "goals": [
        { "goalTarget": "Spawnable", "targetGuid": "core/spirits/FireSpirit", "amount": 2 } ] } })");
    for (int lives = 3; lives > 0; --lives) {
        auto spirit = board.Get<objects::FireSpirit>(0, 0);
        ASSERT_TRUE(spirit) << lives;
        EXPECT_EQ(spirit->CurrentHealth(), lives);
        EXPECT_EQ(spirit->RigidBody2D()->Type(), BodyType::Dynamic);
        EXPECT_EQ(Distance(spirit->Owner()->Position(), board.At(0, 0)) > 1, lives < 3);
        spirit->OnMatchInNeighbor({});
        board.Run(4);
    }
    EXPECT_FALSE(board.Get<objects::FireSpirit>(0, 0));
    EXPECT_EQ(board.GoalAmount(), 1);
}

TEST_F(BoosterBlocksTest, AFireSpiritCountsWhenItIsReusedWhileItsLastBlastSpreads) {
    SmallBoard board({".abcdef"}, LEGEND, R"({ "levelGoalData": { "goals": [
        { "goalTarget": "Spawnable", "targetGuid": "core/spirits/FireSpirit", "amount": 2 } ] } })");
    rules::SpawnUnit unit{.Guid = board.level->LevelGoals()->Progress()->Goals()[0]->TargetGuid};
    auto spirit = board.level->Spawner()->SpawnObjectManually(unit, board.At(0, 0));
    for (int hit = 0; hit < 3; ++hit) spirit->Find<objects::FireSpirit>()->OnMatchInNeighbor({});
    for (int frame = 0; frame < 200 && spirit->IsActive(); ++frame) RunFrames(1);
    ASSERT_GT(board.level->BoosterExplosion()->BlastingObjectsCount(), 0);
    ASSERT_EQ(board.level->Spawner()->SpawnObjectManually(unit, board.At(0, 3)), spirit);
    board.Run(3);
    EXPECT_EQ(board.GoalAmount(), 1);
    EXPECT_EQ(spirit->Position(), board.At(0, 3));
}

}  // namespace
}  // namespace game::boosters
