#include "core/SmallBoard.h"
#include "core/level/root/TemplateManager.h"
#include "core/mechanics/fields/ForceField.h"
#include "core/mechanics/fields/WindParticlePath.h"
#include "core/mechanics/water/Pufferfish.h"
#include "core/mechanics/water/PufferfishDispenser.h"
#include "core/mechanics/water/Sponge.h"
#include "core/mechanics/water/WaterController.h"
#include "core/mechanics/water/WaterLocks.h"
#include "core/rules/safeguard/LevelSafeguardMissingCounter.h"
#include "engine/physics/Body.h"

namespace game::mechanics {
namespace {

using rules::SmallBoard;

struct WaterTest : GameTest {
    static void ChangeWater(float change) { Signals::Send(WaterController::WaterLevelSignal{change}); }
};

constexpr auto LEGEND = R"({
    "~": { "template": "core/water/Water", "waterControllerDatas": {
        "surfaceOffset": 0.5, "maxWaterLevel": 1, "useMinWaterLevel": true, "minWaterLevel": -4 } },
    "0": { "template": "core/water/PlacedWaterBalloon", "destroyableDatas": { "matchIndex": 1 } },
    "1": { "template": "core/water/WaterLock", "lockDatas": { "matchIndex": 1, "requiredAmount": 2 },
           "waterContainerDatas": { "waterLevelChange": 0.5 } },
    "2": { "template": "core/water/ObjectWaterLock", "waterContainerDatas": { "waterLevelChange": 0.25 },
           "objectLockDatas": { "targetGuid": "core/blocks/Rock", "requiredAmount": 9 } },
    "3": { "template": "core/water/PufferBowl",
           "pufferfishDispenserDatas": { "collectIndex": 1, "collectAmount": 2, "waterChange": -2 } },
    "#": { "template": "core/water/PlacedPlainSponge" } })";

TEST_F(WaterTest, ChangesAddUpWithinTheLimitsAndTakeASecond) {
    SmallBoard board({"~"}, LEGEND);
    auto water = board.Get<WaterController>(0, 0);
    float surface = water->SurfacePosition();
    for (auto [change, expected] : {std::pair{0.25f, 0.5f}, {3.0f, 1.0f}, {-9.0f, -4.0f}}) {
        ChangeWater(change);
        board.Run(0.2);
        ChangeWater(change);
        EXPECT_NE(water->CurrentWaterLevel(), expected);
        board.Run(1.1);
        EXPECT_NEAR(water->SurfacePosition(), surface + expected, 1e-4);
    }
}

TEST_F(WaterTest, ABubbleFloatsUpAndGetsItsGravityBackEvenIfItsMassChanged) {
    SmallBoard board({"~", ".", ".", ".", "a"}, LEGEND);
    auto body = board.Get<Body>(0, 4);
    SmallBoard::LetFall();
    board.Run(0.1);
    EXPECT_FLOAT_EQ(body->GravityScale(), -0.65f);
    board.Run(6);
    EXPECT_NEAR(body->Owner()->Position().y, 0, 0.2);
    body->SetMass(4);
    ChangeWater(-4);
    board.Run(4);
    EXPECT_FLOAT_EQ(body->GravityScale(), 1);
    EXPECT_LT(body->Owner()->Position().y, -2);
}

TEST_F(WaterTest, ABalloonNeedsItsColourAndASpongeSoaksOnlyOnce) {
    SmallBoard board({"0.~.#"}, LEGEND);
    auto water = board.Get<WaterController>(2, 0);
    board.Get<WaterBalloon>(0, 0)->OnMatchInNeighbor({.MatchIndex = 2});
    EXPECT_EQ(water->TargetWaterLevel(), 0);
    board.Get<WaterBalloon>(0, 0)->OnMatchInNeighbor({.MatchIndex = 1});
    EXPECT_EQ(water->TargetWaterLevel(), 0.25f);

    auto sponge = board.Get<SpongeColorless>(4, 0);
    sponge->OnMatchInNeighbor({});
    EXPECT_EQ(water->TargetWaterLevel(), 0);
    board.Run(0.5);
    sponge->OnBlast({});
    EXPECT_EQ(board.Text()[0], "..~.#");
    board.Run(1);
    EXPECT_EQ(board.Text()[0], "..~..");
    EXPECT_EQ(water->TargetWaterLevel(), 0);
}

TEST_F(WaterTest, AWaterLockReleasesItsWaterASecondAfterItOpensAndLeavesFiveSecondsLater) {
    SmallBoard board({"1.~.2", ".....", ".bb.."}, LEGEND);
    auto water = board.Get<WaterController>(2, 0);
    board.Tap(1, 2);
    board.Run(0.5);
    board.Get<ObjectLockWater>(4, 0)->CleanUp();
    for (float expected : {0.0f, 0.5f, 0.75f}) {
        board.Run(0.4);
        EXPECT_EQ(water->TargetWaterLevel(), expected);
    }
    board.Run(4);
    EXPECT_EQ(board.Text()[0], "1.~.2");
    board.Run(1.3);
    EXPECT_EQ(board.Text()[0], "..~..");
}

TEST_F(WaterTest, TheSafeguardCountsThePufferfishInItsDispenserAndAfterItsRelease) {
    SmallBoard board({"3.~"}, LEGEND);
    records::LevelGoalsData::SingleGoal goal{.Target = level::GoalTarget::Spawnable, .TargetId = -1};
    goal.TargetGuid =
        board.level->TemplateManagerRef()->GetSpawnableTemplateGuid(Assets::Get<Entity>("core/water/Pufferfish"));
    auto missingOfThree = [&] {
        return rules::LevelSafeguardMissingCounter(board.level)
            .CheckForMissingMechanics(goal, 3, rules::NO_COLLECTOR)
            .Missing;
    };
    EXPECT_EQ(missingOfThree(), 2);
    board.Get<PufferfishDispenser>(0, 0)->CleanUp();
    EXPECT_EQ(missingOfThree(), 2);
}

TEST_F(WaterTest, APufferfishReplacesABubbleIsSafeInFlightAndGulpsTheDispensersAmountOnce) {
    SmallBoard board({"3.~..", ".....", "bb..a"}, LEGEND);
    auto water = board.Get<WaterController>(2, 0);
    auto findFish = [&] { return board.level->Owner()->FindInChildren<Pufferfish>(); };
    board.Tap(0, 2);
    for (int i = 0; i < 100 && !findFish(); ++i) board.Run(0.02);
    auto fish = findFish();
    ASSERT_TRUE(fish);
    EXPECT_EQ(fish->Owner()->Position(), board.At(4, 2));
    board.Get<PufferfishDispenser>(0, 0)->CleanUp();
    fish->OnBlast({});
    board.Run(2);
    EXPECT_EQ(board.Text(), (SmallBoard::Rows{"..~..", ".....", "....."}));
    EXPECT_EQ(water->TargetWaterLevel(), 0);

    fish->OnMatchInNeighbor({.MatchIndex = 4});
    board.Run(2);
    EXPECT_EQ(water->TargetWaterLevel(), -2);
    EXPECT_FALSE(findFish());
}

TEST_F(WaterTest, ARadialFieldPushesLessTowardsItsEdge) {
    SmallBoard board({"a...*a.a."}, R"({ "*": { "template": "core/wind/ForceField", "forceFieldDatas": {
        "useCircleCollider": true, "useRadialForce": true, "radialForce": 0.1, "sizeX": 0.9, "sizeY": 1.2 } } })");
    Physics::SetRunning(true);
    board.Run(0.2);
    auto speed = [&](std::size_t x) { return board.Get<Body>(x, 0)->Velocity().x; };
    EXPECT_EQ(speed(0), 0);
    ASSERT_GT(speed(7), 0);
    EXPECT_NEAR(speed(5) / speed(7), 7, 0.3);
    auto field = board.Get<ForceField>(4, 0);
    EXPECT_EQ(field->GetForceDirectionAtPoint({0, 1}), Vec2(0, 1));
    EXPECT_EQ(field->GetForceDirectionAtPoint({0, 2}), Vec2());
}

TEST_F(WaterTest, AWindPathCopiesItselfOnceAndReusesItsParticles) {
    SmallBoard board({"*"}, R"({ "*": { "template": "core/wind/WindPath", "windParticlePathDatas": { "pathBezier": {
        "nodes": [ { "position": [ -1, 0 ] }, { "position": [ 1, 0 ] } ] } } } })");
    board.Run(12);
    EXPECT_EQ(board.level->Owner()->FindAllInChildren<WindParticlePath>().size(), 2u);
    EXPECT_EQ(board.Get<WindParticlePath>(0, 0)->Owner()->ChildCount(), 2u);
}

}  // namespace
}  // namespace game::mechanics
