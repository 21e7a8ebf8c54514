/*
 * Feeds red bubbles to a dispenser and counts the blue ones it gives back, for limited and endless
 * dispensers and for one that is cleaned up early. Legend fixes the exchange rate and lets a test
 * add the limit or other fields. Since items travel and batches take time, the board runs on
 * before the counts are read.
 */
#include "core/mechanics/dispensers/ObjectDispenser.h"

#include "core/SmallBoard.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/scene/Assets.h"

namespace game::mechanics {
namespace {

using rules::SmallBoard;

struct ObjectDispenserTest : GameTest {};

// The dispenser takes two red bubbles for each batch of three blue ones.
std::string Legend(const char* record) {
    return fmt::format(R"({{ "1": {{ "template": "core/dispensers/Dispenser", "objectDispenserDatas": {{
        "collectAmount": 2, "spawnAmount": 3, "spawnIndex": 2, "spawnVector": [ 0, -1, 0 ], {} }} }} }})",
                       record);
}

auto Dispensed(const SmallBoard& board) { return board.level->Spawner()->GetMatchablesByIndex(2); }

TEST_F(ObjectDispenserTest, SurplusItemsCarryOverAndTheLastBatchRemovesTheDispenser) {
    SmallBoard board({"aaa.aaaa", "........", "...1...."}, Legend(R"("maxSpawnTimes": 2)").c_str());
    auto dispenser = board.Get<ObjectDispenser>(3, 2);
    board.Tap(0, 0);
    board.Run(3);
    EXPECT_EQ(Dispensed(board).size(), 3u);
    // Three reds pay for one batch of two and leave one over. One batch of the two allowed
    // remains, so the dispenser still promises 3 blue bubbles.
    EXPECT_EQ(dispenser->CurrentAmount(), 1);
    EXPECT_EQ(dispenser->CountSpawnerMatchables({.TargetMatchIndex = 2}).MatchableFound, 3);
    board.Tap(4, 0);
    board.Run(4);
    // One carried over plus four new reds would pay for two batches, but the limit allows one
    // more, giving 3 + 3 = 6.
    EXPECT_EQ(Dispensed(board).size(), 6u);
    EXPECT_FALSE(dispenser->Owner()->IsActive());
}

TEST_F(ObjectDispenserTest, AnEndlessDispenserGivesBubblesOfItsKindAtFullSize) {
    SmallBoard board({"aaaa", "....", "1..."}, Legend(R"("spawnAdditionalIndex": 5)").c_str());
    board.Tap(0, 0);
    board.Run(4);
    ASSERT_EQ(Dispensed(board).size(), 6u);
    auto bubble = Dispensed(board).back();
    EXPECT_TRUE(bubble->Large() && bubble->Chained() && !bubble->IsMagic());
    EXPECT_EQ(bubble->Owner()->LocalScale(), Assets::Get<Entity>("core/bubbles/LargeBubble")->LocalScale());
    // The record sets no maxSpawnTimes, which makes the supply infinite.
    EXPECT_TRUE(board.Get<ObjectDispenser>(0, 2)->CountSpawnerMatchables({.TargetMatchIndex = 2}).IsInfinite);
}

TEST_F(ObjectDispenserTest, ADispenserThatIsLeftBehindGivesEveryRemainingBatchOnce) {
    SmallBoard board({"1"}, Legend(R"("maxSpawnTimes": 3)").c_str());
    board.Get<ObjectDispenser>(0, 0)->CleanUp();
    // The second call must add nothing: three batches of three make 9 bubbles, not 18.
    board.Get<ObjectDispenser>(0, 0)->CleanUp();
    board.Run(5);
    EXPECT_EQ(Dispensed(board).size(), 9u);
}

}  // namespace
}  // namespace game::mechanics
