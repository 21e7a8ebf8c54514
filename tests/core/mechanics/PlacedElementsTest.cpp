/*
 * Puts elements on small boards, acts on them and checks goals, birds, particles and bodies. A
 * board is drawn as rows of text, a legend says which template a sign stands for, and a third text
 * may add sections such as goals. Positions are given as column and row, counted from 0 at the top
 * left. Tap, Blast and direct calls act on the board, and Run lets time pass before the result is
 * read.
 */
#include "core/SmallBoard.h"
#include "core/boosters/Booster.h"
#include "core/boosters/BoosterManager.h"
#include "core/mechanics/rewards/RewardContainer.h"
#include "core/mechanics/spawners/BoosterSpawner.h"
#include "core/mechanics/spawners/MatchableSpawner.h"
#include "core/objects/LevelObject.h"
#include "core/objects/elements/NimbraPulse.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "engine/render/SpriteRenderer.h"
#include "foundation/records/Presentation.h"
#include "foundation/records/enums/BoosterEnums.h"

namespace game::mechanics {
namespace {

using rules::SmallBoard;

struct PlacedElementsTest : GameTest {};

TEST_F(PlacedElementsTest, AnEggThatFallsIntoTheNestIsRescuedOnceAndBubblesAreIgnored) {
    SmallBoard board({"a0...0", "......", ".+...."}, R"({ "0": { "template": "core/rescue/PlacedEgg" },
        "+": { "template": "core/rescue/RescueArea", "scale": [ 2, 0.5 ] } })",
                     R"({ "levelGoalData": { "goals": [
        { "goalType": "Rescue", "goalTarget": "LevelObject", "targetGuid": "core/rescue/PlacedEgg", "amount": 2 } ] } })");
    // The nest lies below the egg in column 1, while the egg in column 5 falls past it. So the
    // goal drops from 2 to 1, and the bubble is still there.
    board.LetFall();
    board.Run(3);
    EXPECT_EQ(board.Text()[0], "a....0");
    EXPECT_EQ(board.GoalAmount(), 1);
}

TEST_F(PlacedElementsTest, CoinsAndPotsPayTheRewardGoalOnce) {
    SmallBoard board({"$aa&", "....", "bb%."}, R"({ "$": { "template": "core/rewards/PlacedCoin" },
        "&": { "template": "core/rewards/PlacedCoin", "destroyableDatas": { "matchIndex": 2 } },
        "%": { "template": "core/rewards/CoinPot", "destroyableDatas": { "health": 2 } } })",
                     R"({ "levelGoalData": {
        "goals": [ { "goalType": "Reward", "goalTarget": "Spawnable", "targetGuid": "core/rewards/Coin" } ] } })");
    // The first tap pops the pair between the two coins, the second the pair beside the pot.
    board.Tap(1, 0);
    board.Tap(0, 2);
    board.Blast(3, 0);
    board.Run(2);
    // This goal has no amount in its record and counts up, unlike the rescue goal, which counts
    // down.
    EXPECT_EQ(board.GoalAmount(), 1);
    // The pot is fetched before the blasts, because it is still needed afterwards, when the board
    // may no longer hold it.
    auto pot = board.Get<RewardContainer>(2, 2);
    board.Blast(3, 0);
    board.Blast(2, 2);
    pot->DestroySelf();
    board.Run(2);
    EXPECT_EQ(board.GoalAmount(), 7);
}

TEST_F(PlacedElementsTest, BirdsAppearAtTheStartUnlessTheyWaitForATutorial) {
    SmallBoard board({"1.2.3"}, R"({ "3": { "template": "core/birds/PlacedBird" },
        "1": { "template": "core/spawners/BoosterSpawner", "boosterSpawnerDatas": { "m_type": "Gusk", "m_size": "Large" } },
        "2": { "template": "core/spawners/BoosterSpawner", "boosterSpawnerDatas": { "m_onlySpawnWhenTriggered": true } } })");
    // This is a reference to the list of the manager, so the check at the end sees the bird that
    // was added.
    auto& birds = board.level->Boosters()->Boosters();
    // The placed bird and the spawner in column 0 account for these two. The one in column 2 waits
    // for its trigger.
    ASSERT_EQ(birds.size(), 2u);
    EXPECT_EQ(birds[1]->BlastFlags(), records::BlastFlag::Circle);
    EXPECT_EQ(birds[1]->BoosterLevel(), 2);
    board.Get<BoosterSpawner>(2, 0)->SpawnForTutorial();
    EXPECT_EQ(birds.size(), 3u);
}

TEST_F(PlacedElementsTest, ASpawnerThatWaitsForTheCameraMakesOneBirdOnceItIsInView) {
    SmallBoard board({"1"}, R"({ "1": { "template": "core/spawners/BoosterSpawner",
        "boosterSpawnerDatas": { "m_spawnWithCamera": true } } })");
    // At -9 the spawner is out of view and makes nothing. At 0 it makes its bird, and the repeated
    // step shows that another signal does not give a second one.
    for (auto [height, birds] : {std::pair(-9.0f, 0u), {0.0f, 1u}, {0.0f, 1u}}) {
        board.Get<BoosterSpawner>(0, 0)->Owner()->SetPosition({0, height});
        Signals::Send<objects::LevelCamera::WaypointReached>();
        EXPECT_EQ(board.level->Boosters()->Boosters().size(), birds) << height;
    }
}

TEST_F(PlacedElementsTest, MudBubblesUntilItIsCleared) {
    SmallBoard board({"#"}, R"({ "#": { "template": "core/mud/Mud" } })");
    auto bubbling = board.level->Owner()->FindDeep("Bubbling")->Find<ParticleSystem>();
    board.Run(1);
    EXPECT_GT(bubbling->Count(), 0);
    board.Blast(0, 0);
    // The particles already in the air need this time to fade, so the count can reach 0.
    board.Run(2);
    EXPECT_EQ(bubbling->Count(), 0);
}

TEST_F(PlacedElementsTest, AStaticBubbleOfASpawnerFallsAgainInItsNextLife) {
    SmallBoard board({"1"}, R"({ "1": { "template": "core/spawners/MatchableSpawner",
        "matchableSpawnerDatas": { "m_color": "Pink", "m_isStatic": true } } })");
    board.Get<MatchableSpawner>(0, 0)->SpawnMatchable();
    auto bubble = board.level->Spawner()->GetMatchables().at(0);
    // The number at the end is the colour index, here 5 for pink.
    EXPECT_EQ(bubble->Find<objects::LevelObject>()->Data().TemplateGuid, "spawned_matchable_5");
    EXPECT_EQ(bubble->RigidBody2D()->Type(), BodyType::Static);
    board.Blast(0, 0);
    // The reference outlives the pop, so this reads the body of the same bubble. If it stayed
    // static, a later use of the object would hang in the air.
    EXPECT_EQ(bubble->RigidBody2D()->Type(), BodyType::Dynamic);
}

TEST_F(PlacedElementsTest, APulseTakesTheColourThatArmsItAndShowsThatItIsArmed) {
    SmallBoard board({"aa*bb", ".....", "a.b.a"}, R"({ "*": { "template": "core/spirits/PlacedMimicPulse" } })");
    board.Tap(0, 0);
    EXPECT_TRUE(
        board.Get<objects::NimbraPulse>(2, 0)->Owner()->FindChild("Armed")->Find<SpriteRenderer>()->IsEnabled());
    // Popping the first pair armed the pulse with the colour "a". This second pop beside it sets
    // it off, and it removes both "a" in the bottom row but leaves the "b".
    board.Tap(3, 0);
    board.Run(0.2);
    EXPECT_EQ(board.Text(), (SmallBoard::Rows{".....", ".....", "..b.."}));
}

}  // namespace
}  // namespace game::mechanics
