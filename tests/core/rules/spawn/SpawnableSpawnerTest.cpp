/*
 * Runs the spawner in a small walled level to check how pieces are made, replaced, reused and
 * picked. Start sets the amount, sends the start event and turns automatic spawning on; pieces
 * then appear as frames run. Other tests place pieces by hand, so that their positions and
 * settings are known. The fixture shares its definition data with the level, so a test that needs
 * other data changes it before calling Start.
 */
#include "core/rules/spawn/SpawnableSpawner.h"

#include "Support.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Destroyable.h"
#include "core/objects/Matchable.h"
#include "core/objects/SpawnInfo.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Assets.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::rules {
namespace {

class SpawnableSpawnerTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        Scenes::Services()->Single<parameters::GameParametersBase>();
        // The edge collider is a box 3.2 wide, open at the top, with its floor at -2.5. Pieces
        // that start at a height of 3 therefore fall in and pile up.
        root = Instantiate(Assets::Template("Level", Json::Parse(R"({
            "TevikLevel": {"spawnDefinitions": "#Level", "spawner": "#Level",
                           "m_maxRigidbodyVelocity": {"constantValue": 8}},
            "SpawnDefinitions": {"templateManager": "core/Templates"},
            "SpawnableSpawner": {"m_templateManager": "core/Templates"},
            "EdgeCollider": {"points": [[-1.6, 6], [-1.6, -2.5], [1.6, -2.5], [1.6, 6]]}})")));
        level = root->Find<level::TevikLevel>();
        spawner = root->Find<SpawnableSpawner>();
        data = New<level::SpawnDefinitionData>();
        root->Find<SpawnDefinitions>()->SetData(data);
        for (int color = 0; color < 4; ++color) data->Matchables.push_back({.MatchIndex = color, .SpawnWeight = 1});
        // The three nodes share point id 1, so an id alone does not tell which node a piece came
        // from.
        data->SpawnPointSets.push_back({.ScreenId = 1});
        for (float x : {-1, 0, 1})
            data->SpawnPointSets[0].Nodes.push_back({.PointId = 1, .Node = {.Position = {x, 3}}});
    }

    void Start(int amount) {
        data->TotalAmount = amount;
        Signals::Send<contracts::BeforeStartLevelEvent>();
        spawner->SetAutoSpawning(true);
    }

    static void Register(const std::string& guid, const char* json) {
        Assets::Get<level::TemplateManager>("core/Templates")
            ->AddDynamicSpawnableTemplate(Assets::Template(guid, Json::Parse(json)), guid, "");
    }

    Ref<Entity> root;
    Ref<level::TevikLevel> level;
    Ref<SpawnableSpawner> spawner;
    Ref<level::SpawnDefinitionData> data;
};

TEST_F(SpawnableSpawnerTest, TheBoardFillsUpAndStaysFull) {
    Start(40);
    RunFrames(20);
    EXPECT_GT(spawner->SpawnedObjects().size(), 10u);
    EXPECT_LT(spawner->SpawnedObjects().size(), 40u);  // They come one after the other.
    RunFrames(100);
    EXPECT_EQ(spawner->GetMatchables().size(), 40u);
    // The front is read again in each round, because a destroyed piece leaves the list.
    for (int i = 0; i < 15; ++i) spawner->DestroySpawnable(spawner->SpawnedObjects().front(), false);
    RunFrames(60);
    EXPECT_EQ(spawner->GetMatchables().size(), 40u);
    // With spawning off the gap has to stay, so 40 less one remains 39 however many frames run.
    spawner->SetAutoSpawning(false);
    spawner->DestroySpawnable(spawner->SpawnedObjects().front(), false);
    RunFrames(60);
    EXPECT_EQ(spawner->GetMatchables().size(), 39u);
}

TEST_F(SpawnableSpawnerTest, ATemplateThatCannotBeCountedIsRefusedOnce) {
    data->Matchables.clear();
    // No template is registered under this guid. Sixty frames leave time for many attempts, yet
    // nothing may be spawned or left behind under the play area.
    data->Spawnables = {{.SpawnGuid = "gone", .SpawnWeight = 1}};
    Start(5);
    RunFrames(60);
    ExpectError("gone ID is not found");
    EXPECT_TRUE(spawner->SpawnedObjects().empty());
    EXPECT_EQ(level->PlayAreaRoot()->ChildCount(), 0u);
}

TEST_F(SpawnableSpawnerTest, ThingsAreSetUpFromTheirUnits) {
    // The template's guid and health differ from those in the unit below, which shows whose values
    // were used.
    Register("box", R"({"Body": {}, "Spawnable": {"type": "Destroyable"}, "SpawnInfo": {"m_spawnGuid": "own"},
        "Destroyable": {"health": {"health": 1, "damageStates": ["#One", "#Two", "#Three"]}},
        "children": [{"name": "One"}, {"name": "Two"}, {"name": "Three"}]})");
    level::SpawnInfoData held{.SpawnGuid = "egg", .SpawnAmount = 1};
    // The unit wins over the template: health 2 replaces 1, and the held egg replaces the guid the
    // box had.
    auto box = spawner->SpawnObjectManually(
        SpawnUnit::Thing("box", {.variant = 4, .health = 2, .held = held, .extraData = 7}), {0, 1});
    EXPECT_EQ(box->Find<objects::Destroyable>()->MatchIndex(), 4);
    EXPECT_EQ(box->Find<objects::Destroyable>()->CurrentHealth(), 2);
    EXPECT_EQ(box->Find<objects::Destroyable>()->Data().ExtraData, 7u);
    EXPECT_EQ(box->Find<objects::SpawnInfo>()->SpawnGuid(), "egg");
    EXPECT_EQ(box->Parent(), level->PlayAreaRoot());

    // The second unit names neither health nor a held thing, so the reused box has to go back to
    // the template's values. If reuse did not reset it, it would still show egg and 2.
    spawner->DestroySpawnable(box->Find<objects::Spawnable>(), false);
    auto next = spawner->SpawnObjectManually(SpawnUnit::Thing("box"), {0, 1});
    EXPECT_EQ(next, box);  // It is used again, without what it held.
    EXPECT_EQ(next->Find<objects::SpawnInfo>()->SpawnGuid(), "own");
    EXPECT_EQ(next->Find<objects::Destroyable>()->CurrentHealth(), 1);
}

TEST_F(SpawnableSpawnerTest, ALeastCountIsNotFilledAgainAndAgain) {
    Register("box", R"({"Body": {}, "CircleCollider": {"radius": 0.2}, "Spawnable": {"type": "Destroyable"},
        "Destroyable": {}})");
    data->Spawnables = {{.SpawnGuid = "box", .MinTotalCount = 2, .AdditionalIndex = 3}};
    Start(10);
    // Destroying the bubbles makes the spawner fill the board again in each round. The boxes still
    // there count towards the least number of 2, so later rounds must not add two more.
    for (int i = 0; i < 4; ++i) {
        RunFrames(30);
        EXPECT_EQ(spawner->GetSpawnedObjectsWithGuid({"box"})->size(), 2u);
        for (auto& bubble : spawner->GetMatchables()) spawner->DestroySpawnable(bubble, false);
    }
}

TEST_F(SpawnableSpawnerTest, BubblesComeChainedMagicAndAtTheirPoint) {
    // The variant is read as bits: 1 is chained, 2 is magic, and 3 is both. -1 has both bits set
    // too, but it stands for no variant and must give a plain bubble.
    for (auto [variant, chained, magic] :
         {std::tuple(0, false, false), {1, true, false}, {2, false, true}, {3, true, true}, {-1, false, false}}) {
        auto unit = SpawnUnit::Bubble({.color = 2, .place = {.screen = 1, .point = 1}});
        unit.AdditionalIndex = variant;
        auto bubble = spawner->SpawnObjectManually(unit, {})->Find<objects::Matchable>();
        EXPECT_EQ(bubble->Chained(), chained) << variant;
        EXPECT_EQ(bubble->IsMagic(), magic) << variant;
        EXPECT_EQ(bubble->Index(), 2);
        EXPECT_EQ(bubble->AssignedSpawnPoint, 1);
    }
}

TEST_F(SpawnableSpawnerTest, PiecesArePushedTheWayOfTheirOwnPoint) {
    data->SpawnPointSets[0].Nodes = {{.PointId = 1, .Node = {.Position = {-1, 3}, .Tangent0 = {1, 0}}},
                                     {.PointId = 1, .Node = {.Position = {1, 3}, .Tangent0 = {-1, 0}}}};
    Start(2);
    // Four frames bring both pieces in, but leave them too little time to cross the middle, where
    // the sign of x would change.
    RunFrames(4);
    ASSERT_EQ(spawner->SpawnedObjects().size(), 2u);
    // Both nodes have the same id but push inwards from opposite sides. The product is negative
    // only while a piece heads for the middle: at x -1, a speed of 1 gives -1. A push taken from
    // the other node would make it positive.
    for (auto& piece : spawner->SpawnedObjects())
        EXPECT_LT(piece->RigidBody2D()->Velocity().x * piece->Owner()->Position().x, 0);
}

TEST_F(SpawnableSpawnerTest, WhatHasLeftComesBackButNotTwiceAtOnce) {
    Start(1);
    RunFrames(5);
    auto piece = spawner->SpawnedObjects().front();
    // No frame runs between the two tries. The first lifts the piece to the spawn height of 3; the
    // second comes too soon, is refused and leaves it at -9. Ten frames later it may return again.
    for (bool comesBack : {true, false}) {
        piece->Owner()->SetPosition({0, -9});
        EXPECT_EQ(spawner->TryMoveSceneObjectToPlayArea(piece, true), comesBack);
        EXPECT_EQ(piece->Owner()->Position().y, comesBack ? 3 : -9);
    }
    RunFrames(10);
    EXPECT_TRUE(spawner->TryMoveSceneObjectToPlayArea(piece, true));
}

TEST_F(SpawnableSpawnerTest, APickHasNeighbours) {
    // No frames run in this test, so the pieces stay exactly where they are put.
    auto put = [&](Vec2 position) {
        return spawner->SpawnObjectManually(SpawnUnit::Bubble({}), position)->Find<objects::Matchable>();
    };
    EXPECT_EQ(spawner->GetCenterMatchable(), nullptr);
    auto alone = put({1.4f, 2});
    // A piece without neighbours cannot be picked at random, so a board with only that piece gives
    // null.
    EXPECT_EQ(spawner->GetRandomMatchable(), nullptr);
    auto middle = put({0, 0});
    // Scaled by 1.5, the offsets are 0.6 or about 0.64 long, near enough to be neighbours. The
    // lone piece is about 2.4 from the middle.
    for (Vec2 beside : {Vec2(0.4f, 0), Vec2(-0.4f, 0), Vec2(0, 0.4f), Vec2(0, -0.4f), Vec2(0.3f, 0.3f)})
        put(beside * 1.5f);
    // The pick is random, so one draw could miss the lone piece by luck.
    for (int i = 0; i < 20; ++i) EXPECT_NE(spawner->GetRandomMatchable(), alone);
    EXPECT_EQ(spawner->GetNeighbourMatchableCount(middle, spawner->GetMatchables()), 5);
    EXPECT_NE(spawner->GetCenterMatchable(), alone);
}

}  // namespace
}  // namespace game::rules
