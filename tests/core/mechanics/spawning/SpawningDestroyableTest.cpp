#include "core/mechanics/spawning/SpawningDestroyable.h"

#include "core/mechanics/ElementBoard.h"

namespace game::mechanics {

struct SpawningDestroyableTest : GameTest {};

static constexpr auto SOURCES = R"({
    "#": { "template": "core/honey/Beehive", "m_beehiveDatas": { "m_spawnCount": 3, "m_SpawnAmount": 2 } },
    "*": { "template": "core/dandelions/Dandelion", "m_DandelionDatas": { "m_spawnCount": 2, "m_SpawnAmount": 3 } },
    "8": { "template": "core/dandelions/Dandelion", "m_DandelionDatas": { "m_spawnCount": 0, "m_SpawnAmount": 1 } } })";

TEST_F(SpawningDestroyableTest, EachStepReleasesItsAmountEvenWhenTooFewBubblesAreLeft) {
    struct Case {
        std::string sign;
        std::vector<std::size_t> releasedAfterEachHit;
        bool goes;
    };

    const Case CASES[] = {{"#", {0, 2, 2, 4, 4, 6}, true}, {"*", {3, 6}, true}, {"8", {1, 2, 3, 4}, false}};
    for (auto& [sign, released, goes] : CASES) {
        SCOPED_TRACE(sign);
        SmallBoard board({sign}, SOURCES);
        SpawnReplaceableBubbles(board, 6);
        auto& spawner = *board.level->Spawner();
        auto source = board.Get<SpawningDestroyable>(0, 0);
        for (auto expected : released) {
            source->OnBlast({});
            board.Run(1.5);
            EXPECT_EQ(spawner.SpawnedObjects().size() - spawner.GetMatchables().size(), expected);
        }
        EXPECT_EQ(board.Text()[0], goes ? "." : sign);
        EXPECT_LE(spawner.GetMatchables().size(), 4u);
    }
}

TEST_F(SpawningDestroyableTest, AHiveThatIsCleanedUpSpillsTheStepsThatAreLeftOnce) {
    SmallBoard board({"#"}, SOURCES);
    auto hive = board.Get<SpawningDestroyable>(0, 0);
    hive->OnBlast({});
    EXPECT_EQ(hive->RemainingSpawnCount(), 6);
    hive->CleanUp();
    hive->CleanUp();
    board.Run(3);
    EXPECT_EQ(board.level->Spawner()->SpawnedObjects().size(), 4u);
    EXPECT_EQ(board.Text()[0], ".");
}

}  // namespace game::mechanics
