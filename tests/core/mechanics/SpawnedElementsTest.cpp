/*
 * Runs the same long scenario for several spawned elements: a tiny board refills itself, its one
 * special piece is blasted again and again until the goal is met, and at the end nothing may still
 * be flying or aiming. The parameter is the template path, used both as the goal and as the thing
 * to spawn.
 */
#include "core/SmallBoard.h"
#include "core/rules/magic/MagicManager.h"
#include "core/rules/spawn/SpawnableSpawner.h"

namespace game::mechanics {
namespace {

using rules::SmallBoard;

struct SpawnedElementsTest : GameTest, testing::WithParamInterface<const char*> {};

// Only one piece is on the board at a time, so the later ones come back from the pool. Magic bubbles fly all the while.
TEST_P(SpawnedElementsTest, BlastsReachItsGoalThroughSeveralLivesAndLeaveNothingRunning) {
    // The pink goal is far out of reach, so the level still has an open goal when the tested one
    // is met. Red bubbles are magic, at one in four by weight.
    auto sections = fmt::format(R"({{
        "levelGoalData": {{ "goals": [
            {{ "goalTarget": "Spawnable", "targetGuid": "{0}", "targetId": -1, "amount": 3 }},
            {{ "targetId": "Pink", "amount": 9999 }} ] }},
        "spawnDefinition": {{
            "matchables": [ {{ "matchIndex": "Pink", "spawnWeight": 3 }},
                            {{ "matchIndex": "Red", "spawnWeight": 1, "magic": true }} ],
            "spawnables": [ {{ "spawnGuid": "{0}", "minTotalCount": 1, "maxTotalCount": 1 }} ] }} }})",
                                GetParam());
    SmallBoard board({"."}, "{}", sections.c_str());
    board.level->SpawnDefinitions()->Data()->TotalAmount = 12;
    board.LetFall();
    // The goal needs 3, but a piece may take several hits or not be there yet, so up to 25 rounds
    // are allowed. A round without a piece just passes.
    for (int blasts = 0; blasts < 25 && board.GoalAmount() > 0; ++blasts) {
        board.Run(2.5);
        auto& pieces = board.level->Spawner()->SpawnedObjects();
        // Entries of the list can be null, so that is tested before the call.
        auto piece = std::ranges::find_if(pieces, [](auto& each) { return each && !each->AsMatchable(); });
        if (piece != pieces.end())
            board.level->Boosters()->ManualExplosion((*piece)->Owner()->Position() + Vec2(0.1f, 0), {0.6f, 0.6f});
    }
    // Boosters and magic that are still under way get time to finish before the checks.
    board.Run(6);
    EXPECT_EQ(board.GoalAmount(), 0);
    EXPECT_FALSE(board.level->Boosters()->HasActiveBoosters());
    EXPECT_FALSE(board.level->MagicManager()->IsMagicRunning());
    for (auto& piece : board.level->Spawner()->SpawnedObjects())
        if (auto target = piece->Find<objects::IBlastTargetable>()) EXPECT_TRUE(target->Targeters().empty());
}

INSTANTIATE_TEST_SUITE_P(Elements, SpawnedElementsTest,
                         testing::Values("core/tnt/Tnt", "core/gems/Gem", "core/spirits/FireSpirit",
                                         "core/spirits/Pulse", "core/candy/RockCandy", "core/birds/BirdInIce",
                                         "core/rewards/Coin"));

}  // namespace
}  // namespace game::mechanics
