#include "events/kinds/hideaway/HiddenObjectsGrid.h"

#include "Support.h"

namespace game::events::hideaway {
namespace {

using State = HiddenObjectsEventState;

class HiddenGems : public GameTest {};

TEST_F(HiddenGems, LieWhereTheyLayForRunningEvents) {
    HiddenObjectsGrid wall("event1user", 1, {5, 5}, /*isTutorial=*/false);

    struct Expected {
        GemShape shape;
        Tile corner;
    } const gems[] = {{{2, 3}, {1, 2}}, {{1, 3}, {3, 0}}, {{1, 3}, {0, 2}}, {{2, 1}, {0, 1}}, {{2, 1}, {1, 0}}};

    ASSERT_EQ(wall.Gems().size(), std::size(gems));
    for (std::size_t i = 0; i < std::size(gems); ++i) {
        EXPECT_EQ(wall.Gems()[i].shape, gems[i].shape);
        EXPECT_EQ(wall.Gems()[i].corner, gems[i].corner);
    }
}

// Nothing may overlap or leave the wall, in the tutorial's layout too.
TEST_F(HiddenGems, FitEveryWall) {
    for (int gate = 0; gate < GATES; ++gate)
        for (auto size : {WallSize{gate + 4, gate + 4}, {8, 8}, {8, 10}})
            for (int seed = 0; seed < 20; ++seed) {
                bool isTutorial = seed == 0 && size.rows == gate + 4;
                HiddenObjectsGrid wall("seed" + std::to_string(seed), gate, size, isTutorial);
                std::vector<Tile> covered;
                for (auto& gem : wall.Gems())
                    for (auto tile : gem.Tiles()) {
                        EXPECT_TRUE(size.Contains(tile));
                        EXPECT_EQ(std::ranges::count(covered, tile), 0);
                        covered.push_back(tile);
                    }
                EXPECT_EQ(wall.Gems().size(), gate + 4u);
            }
}

TEST_F(HiddenGems, AreLeftOutIfTheWallIsTooSmall) {
    EXPECT_EQ(HiddenObjectsGrid::GetFittingShapes(0, {3, 3}), (std::vector<GemShape>{{3, 1}, {1, 2}, {1, 2}}));
    ExpectError("The gem 2x2 of gate 0 finds no room");
    EXPECT_EQ(HiddenObjectsGrid::GetFittingShapes(4, {4, 8}).size(), 7u);
    ExpectError("The gem 4x4 of gate 4 finds no room");
}

TEST_F(HiddenGems, AreFoundWhenAllTheirStonesAreBroken) {
    HiddenObjectsGrid wall("event", 0, {4, 4}, /*isTutorial=*/true);
    State state;
    wall.ChooseTwoHpPieces(1, state);
    EXPECT_EQ(wall.CountHitsToFindAll(state), 12);  // One of the eleven stones needs two hits.
    state.DamagedPieces = {{1, 1}};
    EXPECT_EQ(wall.CountHitsToFindAll(state), 11);
    auto gem = wall.FindGemAt({0, 2});
    ASSERT_NE(gem, nullptr);
    state.RevealedPieces = {{0, 1}};
    EXPECT_FALSE(HiddenObjectsGrid::IsFound(*gem, state));
    state.RevealedPieces.push_back({0, 2});
    EXPECT_TRUE(HiddenObjectsGrid::IsFound(*gem, state));
    EXPECT_FALSE(wall.AreAllFound(state));
}

TEST_F(HiddenGems, KeepTheHardStonesThatWereChosenBefore) {
    State state;
    state.RevealedPieces = {{0, 0}};
    HiddenObjectsGrid("event", 1, {5, 5}, false).ChooseTwoHpPieces(99, state);
    EXPECT_EQ(state.TwoHpPieces->size(), 24u);
    auto chosen = state.TwoHpPieces;
    HiddenObjectsGrid("another", 1, {5, 5}, false).ChooseTwoHpPieces(3, state);
    EXPECT_EQ(state.TwoHpPieces, chosen);
}

}  // namespace
}  // namespace game::events::hideaway
