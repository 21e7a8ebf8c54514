/*
 * Hits elements that hold something or wear down in steps, and checks when they open and what
 * comes out. The tests call the hit methods directly, often several times without a frame between,
 * and then run the board so that delayed effects and clips can play.
 */
#include "core/SmallBoard.h"
#include "core/mechanics/bags/DestroyablePopcorn.h"
#include "core/mechanics/bags/PopcornBag.h"
#include "core/mechanics/obstacles/GenericGlassTrappedBlock.h"
#include "core/mechanics/obstacles/PlanterBox.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/puppet/Puppet.h"

namespace game::mechanics {
namespace {

using rules::SmallBoard;

struct ContainersTest : GameTest {};

TEST_F(ContainersTest, ABagSpillsItsPopcornAtTheThirdHitEvenWithoutItsArt) {
    for (bool hasArt : {true, false}) {
        SmallBoard board({"#"}, R"({ "#": { "template": "core/bags/PlacedPopcornBag" } })");
        auto bag = board.Get<PopcornBag>(0, 0);
        // Without its data the puppet has no clips, so the spill must not depend on one finishing.
        if (!hasArt) bag->Owner()->FindInChildren<Puppet>()->SetData(nullptr);
        for (int hit = 0; hit < 2; ++hit) bag->OnMatchInNeighbor({});
        board.Run(1);
        EXPECT_FALSE(bag->Spawned());
        // The third hit opens the bag and the fourth is one too many. It must not spill a second
        // load, so the count stays at 5.
        for (int hit = 0; hit < 2; ++hit) bag->OnMatchInNeighbor({});
        board.Run(1);
        EXPECT_EQ(board.Text()[0], ".");
        EXPECT_EQ(board.level->Owner()->FindAllInChildren<DestroyablePopcorn>().size(), 5u);
    }
}

TEST_F(ContainersTest, PopcornTakesOneHitForEachPulseAndHeatsItsNeighbours) {
    SmallBoard board({"123.3"}, R"({
        "1": { "template": "core/bags/PlacedPopcorn", "destroyableDatas": { "health": 1 } },
        "2": { "template": "core/bags/PlacedPopcorn", "destroyableDatas": { "health": 2 } },
        "3": { "template": "core/bags/PlacedPopcorn", "destroyableDatas": { "health": 3 } } })");
    auto health = [&](std::size_t x) { return board.Get<DestroyablePopcorn>(x, 0)->GetHealth(); };
    for (std::size_t x : {0, 4, 4}) board.Get<DestroyablePopcorn>(x, 0)->OnMatchInNeighbor({});
    board.Run(0.4);
    // Hits are not taken at once but wait for the next pulse, so nothing has changed after 0.4
    // seconds.
    EXPECT_EQ(health(4), 3);
    board.Run(1);
    EXPECT_EQ(board.Text()[0], ".23.3");
    // The popcorn in column 0 popped and heated its neighbour from 2 to 1. Column 2 was out of
    // reach and keeps 3. Column 4 was hit twice before the pulse but lost only one, from 3 to 2.
    EXPECT_EQ((std::vector{health(1), health(2), health(4)}), (std::vector{1, 3, 2}));
}

TEST_F(ContainersTest, AGlassCaseReleasesBubblesInTheStateOfItsRecord) {
    // The bits of a state are 1 for chained, 2 for magic and 4 for large.
    for (int state : {0, 3, 5, 6}) {
        SCOPED_TRACE(state);
        auto legend = fmt::format(R"({{ "#": {{ "template": "core/cases/PlacedGlassCase",
            "spawnInfoDatas": {{ "spawnIndex": 2, "spawnHealthOrState": {}, "spawnAmount": 3 }} }} }})",
                                  state);
        SmallBoard board({"#"}, legend.c_str());
        auto block = board.Get<GenericGlassTrappedBlock>(0, 0);
        block->OnMatchInNeighbor({});
        // The case has already been hit, so this shows that opening and destroying it together
        // still give three bubbles, not six.
        block->DestroySelf();
        auto bubbles = board.level->Spawner()->GetMatchablesByIndex(2);
        ASSERT_EQ(bubbles.size(), 3u);
        EXPECT_EQ(bubbles[0]->Chained() + 2 * bubbles[0]->IsMagic() + 4 * bubbles[0]->Large(), state);
    }
}

TEST_F(ContainersTest, APlanterStartsWithThreeLivesAndShowsWhatABlastLeaves) {
    SmallBoard board({"#"}, R"({ "#": { "template": "core/planters/PlacedPlanter" } })");
    auto planter = board.Get<PlanterBox>(0, 0);
    auto puppet = planter->Owner()->FindInChildren<Puppet>();
    planter->OnBlast({});
    // No health is recorded, so the planter starts with three. The blast leaves one, which is why
    // the clip ends at 1hp and a single match beside it is then enough.
    EXPECT_EQ(puppet->Current()->Name(), "2hpTo1hp");
    board.Run(1);
    EXPECT_EQ(puppet->Current()->Name(), "1hpIdle1");
    planter->OnMatchInNeighbor({});
    EXPECT_EQ(board.Text()[0], ".");
}

}  // namespace
}  // namespace game::mechanics
