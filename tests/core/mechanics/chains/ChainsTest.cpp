/*
 * Strings a chain, steel chain, rope or cable between two anchor blocks on a small board, then
 * damages an anchor or the barrier itself. The board text, link positions, hit points and goal
 * count show the outcome. Legend builds the record that joins the barrier to its anchors by id, so
 * the tests need the anchors in the corner cells of a five-cell first row.
 */
#include "core/SmallBoard.h"
#include "core/boosters/powerups/PowerUp.h"
#include "core/mechanics/chains/Rope.h"
#include "engine/physics/Collider.h"

namespace game::mechanics {
namespace {

using objects::LevelObject;
using rules::SmallBoard;

struct ChainsTest : GameTest {};

// The anchors are the two ends of the first row, which has five cells.
std::string Legend(const char* chain, const char* record) {
    // Cell ids count up from 100, so 104 is the fifth cell. The record is spliced in as the last
    // part of chainDatas and must be complete JSON members without a trailing comma.
    return fmt::format(R"({{ "#": {{ "template": "core/blocks/RockStatic", "destroyableDatas": {{}} }},
        "-": {{ "template": "core/chains/{}", "chainDatas": {{ "anchorOne": 100, "anchorTwo": 104, {} }} }} }})",
                       chain, record);
}

TEST_F(ChainsTest, AChainHangsFromTheAnchorThatIsLeftAndGoesWithTheSecond) {
    SmallBoard board({"#.-.#"}, Legend("Chain", R"("slack": 0.2)").c_str());
    auto chain = board.Get<Chain>(2, 0);
    ASSERT_EQ(chain->Links().size(), 10u);
    EXPECT_EQ(chain->Links().back()->Name(), "Link10");
    board.LetFall();
    board.Run(2);
    EXPECT_NEAR(chain->Links().front()->Position().y, 0, 0.1);
    // Losing the first anchor drops the front link while the back link stays up at the second
    // anchor; losing that one too destroys the chain, and the reference then tests false.
    board.Blast(0, 0);
    board.Run(3);
    EXPECT_LT(chain->Links().front()->Position().y, -1.2);
    EXPECT_NEAR(chain->Links().back()->Position().y, 0, 0.2);
    board.Blast(4, 0);
    EXPECT_FALSE(chain);
}

TEST_F(ChainsTest, AnAnchorIsNoLongerChainedOnceItsChainIsGone) {
    SmallBoard board({"#.-.#"}, Legend("Chain", R"("unlinkBoth": true)").c_str());
    EXPECT_TRUE(board.Get<LevelObject>(4, 0)->IsChained());
    board.Blast(0, 0);
    // With unlinkBoth the loss of one anchor takes the chain away, so the surviving anchor must be
    // released as well.
    EXPECT_EQ(board.Text()[0], "....#");
    EXPECT_FALSE(board.Get<LevelObject>(4, 0)->IsChained());
}

TEST_F(ChainsTest, OnlyASteelChainStopsABlast) {
    for (auto [chain, reached] : {std::pair{"Chain", 1u}, std::pair{"SteelChain", 0u}}) {
        SmallBoard board({"#.-.#", "..a.."}, Legend(chain, R"("hp": 1)").c_str());
        auto source = Entity::Make("Blast");
        // The source sits above the first row and the bubble in the row below it, so the chain
        // lies between them.
        source->SetPosition({0, 0.5f});
        boosters::BoosterExplosion::Colliders hit{board.Get<objects::Matchable>(2, 1)->Collider()};
        boosters::BoosterExplosion::CleanColliderResultsBehindBirdProofBarriers(source, /*noBirdProofEffect=*/false,
                                                                                hit);
        EXPECT_EQ(hit.size(), reached) << chain;
    }
}

TEST_F(ChainsTest, ARopeLosesOneHitPointForEachHitAndCountsOnceWhenItIsCut) {
    SmallBoard board({"#.-.#"}, Legend("Rope", R"("hp": 7)").c_str(), R"({ "levelGoalData": { "goals": [
        { "goalTarget": "LevelObject", "targetGuid": "core/chains/Rope", "amount": 3 } ] } })");
    auto rope = board.Get<Rope>(2, 0);
    // Six blasts take the rope from 7 to 1 and the seventh, after the loop, cuts it. The goal
    // falls once, from 3 to 2, not once for each hit.
    for (int left = 6; left > 0; --left) {
        board.Blast(2, 0, /*radius=*/0.4f);
        ASSERT_EQ(rope->CurrentHP(), left);
    }
    board.Blast(2, 0, /*radius=*/0.4f);
    board.Run(2);
    EXPECT_EQ(board.Text()[0], "#...#");
    EXPECT_EQ(board.GoalAmount(), 2);
}

TEST_F(ChainsTest, ARopeIsWorkThatRemainsAndATargetForPowerUps) {
    SmallBoard board({"#.-.#"}, Legend("Rope", R"("hp": 3)").c_str());
    auto work = level::RemainingWork::Of(*board.level);
    EXPECT_EQ(work.progress, work.goals + 1);
    // The rope is one piece of progress, and its 3 hit points add two beyond that one.
    EXPECT_EQ(work.hp, work.progress + 2);
    Ref<Entity> target;
    ASSERT_TRUE(boosters::PowerUp::FindClosestRemovablePosition({0, 0.1f}, target));
    EXPECT_TRUE(target->Find<RopePiece>());
}

TEST_F(ChainsTest, AMatchDamagesARopeButNoCable) {
    for (auto [kind, left] : {std::pair{"Rope", 1}, std::pair{"Cable", 2}}) {
        SmallBoard board({"#.-.#", ".aa.."}, Legend(kind, R"("hp": 2)").c_str());
        // Lifts both bubbles to just under the barrier so that their match reaches it.
        for (std::size_t x : {1u, 2u}) board.Get<LevelObject>(x, 1)->Owner()->SetPosition({board.At(x, 1).x, -0.26f});
        board.Tap(1, 1);
        EXPECT_EQ(board.Get<Rope>(2, 0)->CurrentHP(), left) << kind;
    }
}

}  // namespace
}  // namespace game::mechanics
