#include "core/SmallBoard.h"
#include "core/mechanics/paint/BackgroundSpawner.h"
#include "core/mechanics/paint/Spinners.h"
#include "core/mechanics/paint/SplatterBalls.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::mechanics {
namespace {

// Paint leaves placed bubbles alone, so this board unlocks their colours.
struct PaintBoard : rules::SmallBoard {
    PaintBoard(Rows rows, const char* legend, const char* sections) : SmallBoard(std::move(rows), legend, sections) {
        for (auto& bubble : level->Spawner()->GetMatchables()) bubble->SetColorLocked(false);
    }
};

struct PaintTest : GameTest {
    static void EnableSpinners() {
        auto data = New<parameters::GameParameterData>();
        data->paintSpinnerUpdateEnabled = data->magicSpinnerUpdateEnabled = true;
        auto parameters = New<parameters::GameParametersBase>();
        parameters->SetData(data);
        Scenes::Services()->Instance<parameters::GameParametersBase>(parameters);
    }

    static long Count(const PaintBoard& board, std::function<bool(const objects::Matchable&)> test) {
        return std::ranges::count_if(board.level->Spawner()->GetMatchables(), [&](auto& one) { return test(*one); });
    }

    static long CountColour(const PaintBoard& board, int colour) {
        return Count(board, [colour](auto& bubble) { return bubble.Index() == colour; });
    }
};

// Only colours that the level spawns may be painted over.
constexpr auto GREEN_LEVEL = R"({
    "levelGoalData": { "goals": [ { "targetId": "Green", "amount": 50 },
                                  { "goalTarget": "LevelObject", "targetGuid": "core/paint/PaintBall", "amount": 5 } ] },
    "spawnDefinition": { "matchables": [ { "matchIndex": "Green", "spawnWeight": 1 },
                                         { "matchIndex": "Red", "spawnWeight": 1 } ] } })";
constexpr auto RED_POT =
    R"({ "#": { "template": "core/paint/PlacedPaintBall", "destroyableDatas": { "matchIndex": 0 } } })";
constexpr auto RED_SPINNER = R"({ "#": { "template": "core/paint/PaintSpinner",
    "paintObjectDatas": { "matchIndex": 0, "maxSpawnTimes": 2 } } })";

TEST_F(PaintTest, TwoPotsPaintDifferentBubblesCollectTheOldColourAndQueueWhatIsMissing) {
    PaintBoard board({"#cc#a", ".....", "bbbbb", "bbbbb"}, RED_POT, GREEN_LEVEL);
    board.Tap(1, 0);
    EXPECT_TRUE(PaintSystem::IsActionRunning(board.level));
    board.Run(3);
    EXPECT_EQ(board.Text()[0], "....a");
    EXPECT_EQ(CountColour(board, 0), 11);
    EXPECT_EQ(Count(board, [](auto& bubble) { return bubble.Selected(); }), 0);
    EXPECT_EQ(board.GoalAmount(0), 40);
    EXPECT_EQ(board.GoalAmount(1), 3);
    std::vector<rules::WantedBubbles> twoRedOnes{{.color = 0, .count = 2}};
    EXPECT_EQ(board.level->SpawnDefinitions()->CurrentSessionSpawnData()->MatchableSpawnQueue, twoRedOnes);
}

TEST_F(PaintTest, EachPotionChangesItsNumberOfBubblesAndKeepsTheirColour) {
    struct Case {
        const char* name;
        int magic, large;
    };

    for (auto [name, magic, large] : {Case{"MagicBall", 5, 0}, {"EnlargingBall", 0, 3}, {"JumboMagicBall", 3, 3}}) {
        SCOPED_TRACE(name);
        auto legend = fmt::format(R"({{ "#": {{ "template": "core/paint/Placed{}" }} }})", name);
        PaintBoard board({"#...", "....", "bbbb", "bbbb"}, legend.c_str(), GREEN_LEVEL);
        board.Blast(0, 0);
        board.Run(1);
        EXPECT_EQ(board.Text()[0], "....");
        EXPECT_EQ(Count(board, [](auto& bubble) { return bubble.IsMagic(); }), magic);
        EXPECT_EQ(Count(board, [](auto& bubble) { return bubble.Large(); }), large);
        EXPECT_EQ(CountColour(board, 1), 8);
    }
}

TEST_F(PaintTest, AFailedActionBlocksNeitherTheNextOneNorRefilling) {
    PaintBoard board({"bb"}, "{}", GREEN_LEVEL);
    bool hasRun = false;
    PaintSystem::Splatter(board.level, 0, {}, [] { throw Error("The splat failed."); });
    PaintSystem::MagicSplat(board.level, {}, [&] { hasRun = true; });
    board.level->SpawnDefinitions()->Data()->TotalAmount = 5;
    board.Run(0.5);
    ExpectError("The splat failed.");
    EXPECT_TRUE(hasRun);
    EXPECT_FALSE(PaintSystem::IsActionRunning(board.level));
    EXPECT_EQ(board.level->Spawner()->GetMatchables().size(), 5u);
}

TEST_F(PaintTest, ASpinnerFiresAtEverySecondHitAndLeavesWhenItIsEmpty) {
    EnableSpinners();
    PaintBoard board({"...#...", ".......", "bbbbbbb", "bbbbbbb", "bbbbbbb", "bbbbbbb"}, RED_SPINNER, GREEN_LEVEL);
    auto spinner = board.Get<PaintSpinner>(3, 0);
    for (int painted : {0, 12, 12, 24}) {
        spinner->OnMatchInNeighbor({});
        // A hit is ignored while the splat waits.
        if (spinner->CurrentState() == PaintSpinner::State::Activated) spinner->OnMatchInNeighbor({});
        board.Run(1.2);
        EXPECT_EQ(CountColour(board, 0), painted);
    }
    EXPECT_FALSE(spinner);
}

TEST_F(PaintTest, WithoutItsParameterASpinnerNeedsBlastsAndNeverRunsOut) {
    PaintBoard board({"#...b"}, RED_SPINNER, GREEN_LEVEL);
    auto spinner = board.Get<PaintSpinner>(0, 0);
    spinner->OnMatchInNeighbor({});
    EXPECT_EQ(spinner->CurrentState(), PaintSpinner::State::Undamaged);
    EXPECT_FALSE(spinner->AllowTargeting());
    for (int i = 0; i < 6; ++i) board.Blast(0, 0);
    EXPECT_EQ(CountColour(board, 0), 1);
    EXPECT_EQ(spinner->SpawnsRemaining(), -1);
}

TEST_F(PaintTest, ACloudReleasesItsStarOnceAndTheStarFiresMagic) {
    PaintBoard board({"#...", "....", "%%%%"}, R"({ "#": { "template": "core/paint/MagicCloud" },
        "%": { "template": "core/blocks/Glass" } })",
                     GREEN_LEVEL);
    auto cloud = board.Get<BackgroundSpawner>(0, 0);
    cloud->OnMatchInNeighbor({});
    cloud->Spawn();
    auto stars = board.level->Owner()->FindAllInChildren<BackgroundSpawnable>();
    ASSERT_EQ(stars.size(), 1u);
    EXPECT_EQ(stars[0]->Owner()->Position(), board.At(0, 0));
    stars[0]->OnMatchInNeighbor({});
    board.Run(2);
    EXPECT_FALSE(stars[0]->Owner()->IsActive());
    EXPECT_EQ(std::ranges::count(board.Text()[2], '%'), 1);
}

}  // namespace
}  // namespace game::mechanics
