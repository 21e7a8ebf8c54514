/*
 * Builds levels from JSON text in the loaded scene, lets frames pass and checks what stands
 * afterwards: the refill, refused input, ids and records, the start, the clocks, the view of the
 * camera, lost objects and left-over coins. SmallLevel makes a level in code, a test may alter it,
 * and Text turns it into the JSON that CreateLevelFromJson reads, so writing and reading the
 * format are exercised too. The fixture loads the scene anew before each test. Falling, settling
 * and the start take simulated time, so a test builds first, then runs frames, then checks.
 */
#include "Support.h"
#include "core/level/format/LevelData.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Destroyable.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/input/Input.h"
#include "engine/physics/Body.h"
#include "engine/scene/Assets.h"

namespace game::level {
namespace {

const std::string TERRAIN = "1aa786a1de34e00e31a595afafeb7fb3", BUBBLE = "8ccbdccaafeddbb438f1f0aab28c6a5f";

// A bowl with two bubbles in it, which fills up with more.
struct SmallLevel : LevelData {
    SmallLevel() {
        Add(TERRAIN, 1, {0, 0});
        // The 1 is the instance id of the terrain object added above, which ties this path to it.
        TerrainPathData ground{1, TerrainPathPoints(), TerrainPathModes()};
        // The corners run along the top from the left, down into the bowl, up again and back
        // underneath, so the ground is one closed shape. The bowl opens 3.2 wide at height 1 and
        // narrows to a floor 1.6 wide at height -2.
        for (Vec2 corner : {Vec2(-4, 1), Vec2(-1.6f, 1), Vec2(-1.4f, -1), Vec2(-0.8f, -2), Vec2(0.8f, -2),
                            Vec2(1.4f, -1), Vec2(1.6f, 1), Vec2(4, 1), Vec2(4, -4), Vec2(-4, -4)}) {
            // The three lists are filled in step, one entry in each for a corner.
            ground.Path->PositionList.push_back(corner);
            ground.Path->PointControlList.push_back({.type = PathPointType::Sharp});
            ground.Path->PointList.push_back({});
        }
        ground.Terrain->ColliderMode = PathColliderMode::Polygon2D;
        TerrainPathDatas = {ground};
        // Bubble 6 is put at x = 0 with colour 1, and bubble 7 at x = 0.5 with colour 2. The test
        // of the records relies on the 2.
        for (int id : {6, 7}) {
            Add(BUBBLE, id, {static_cast<float>(id) * 0.5f - 3, -1});
            MatchableDatas.push_back({.InstanceId = id, .MatchableId = id - 5, .IsChained = false});
        }
        auto spawning = New<SpawnDefinitionData>();
        spawning->TotalAmount = 40;
        for (int color : {0, 1, 2, 3}) spawning->Matchables.push_back({.MatchIndex = color, .SpawnWeight = 1});
        // New bubbles enter at height 3.5, above the rim at 1 and just under the limit of 4 that
        // the first test allows.
        spawning->SpawnBezier.emplace().AddNode({0, 3.5f}, {0, -0.1f});
        SetSpawnDefinition(spawning);
        auto goals = New<records::LevelGoalsData>();
        goals->MovesAmount = 20;
        goals->Goals.push_back({.TargetId = 0, .Amount = 10});
        SetLevelGoalData(goals);
    }

    void Add(const std::string& guid, int id, Vec2 at) {
        LevelObjectDatas.push_back(
            {.TemplateGuid = guid, .InstanceId = id, .Layer = 2, .Position = at, .Scale = {1, 1}});
    }

    std::string Text() const { return ToJson(*this, false, JsonForm::Plain); }
};

class LevelBuildingTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        Scenes::Load("CoreLevel");
        RunFrames(1);
        m_level = Scenes::Find<TevikLevel>();
    }

    // A frame counts as 0.02 seconds, so 8 seconds are 400 frames. The cast drops any fraction of
    // a frame.
    void RunSeconds(double seconds) { RunFrames(static_cast<int>(seconds / 0.02)); }

    Ref<TevikLevel> m_level;
};

TEST_F(LevelBuildingTest, ALevelFillsUpComesToRestAndWaitsForATap) {
    ASSERT_TRUE(m_level->CreateLevelFromJson(SmallLevel().Text()));
    EXPECT_FALSE(m_level->CanMakeMove()) << "the camera shows the level first";
    RunSeconds(8);
    EXPECT_TRUE(m_level->CanMakeMove());
    auto bubbles = m_level->Spawner()->GetMatchables();
    // This is the TotalAmount of the spawn definition, so the two placed bubbles count towards it
    // and only 38 are added.
    EXPECT_EQ(bubbles.size(), 40u);
    for (auto& bubble : bubbles) {
        Vec2 at = bubble->Owner()->Position();
        EXPECT_LT(bubble->RigidBody2D()->Velocity().Length(), 0.05f);
        // The limits follow the bowl: its walls reach 1.6 to either side and its floor lies at -2.
        // A bubble that slipped through the ground or spilled over the rim would break them.
        EXPECT_TRUE(std::abs(at.x) < 1.7f && at.y > -2 && at.y < 4) << at.x << ", " << at.y;
    }
    EXPECT_EQ(bubbles.back()->Index(), 2);
}

TEST_F(LevelBuildingTest, WhatCannotBeBuiltIsRefusedAndTheNextLevelStands) {
    struct Case {
        std::string text, problem;
    };

    // The second level is copied before the version of the first is raised, so its unknown
    // template is the only thing wrong with it.
    auto newer = SmallLevel(), unknown = newer;
    newer.DataVersion = 4;
    unknown.Add("moon", 8, {});
    auto text = SmallLevel().Text();
    // Empty text is refused as well, but no message is checked for it. The second case cuts valid
    // JSON in half.
    for (auto& c : {Case{"", ""},
                    {text.substr(0, text.size() / 2), "JSON load error"},
                    {"null", "levelData is null"},
                    {newer.Text(), "Saved file version 4 > Supported version 3"},
                    {unknown.Text(), "\"moon\" of placed object 8 is unknown"}}) {
        EXPECT_FALSE(m_level->CreateLevelFromJson(c.text));
        EXPECT_FALSE(m_level->IsLoadingLevel());
        if (!c.problem.empty()) ExpectError(c.problem);
    }
    // The same level object went through five refusals, so this shows that none of them left a
    // state that blocks a good level.
    EXPECT_TRUE(m_level->CreateLevelFromJson(text));
    RunSeconds(4);
    EXPECT_TRUE(m_level->CanMakeMove());
}

TEST_F(LevelBuildingTest, RecordsGoToTheFirstObjectOfTheirIdAndToThoseWhoTakeThem) {
    SmallLevel level;
    // This second object with id 7 cannot keep its id. It gets 0, the lowest one free beside 1, 6
    // and 7.
    level.Add(BUBBLE, 7, {0, 0});
    level.ChainDatas.push_back({.InstanceId = 6});
    // Bubble 6 exists but has neither a Chain nor a Destroyable to take these records, which gives
    // the two errors below. Id 99 belongs to no object, and no message is listed for it.
    level.DestroyableDatas = {{.InstanceId = 6}, {.InstanceId = 99}};
    ASSERT_TRUE(m_level->CreateLevelFromJson(level.Text()));
    ExpectError("Found duplicate instance id 7, sceneObject: PlacedBubble");
    ExpectError("Tried to LoadCustomData<ChainData,Chain>\nPlacedBubble with Id 6");
    ExpectError("Tried to LoadCustomData<DestroyableData,Destroyable>\nPlacedBubble with Id 6");
    auto color = [&](int id) {
        return m_level->LevelObjectInstances().At(id)->Owner()->Find<objects::Matchable>()->Index();
    };
    // The record for id 7 gives colour 7 - 5 = 2 to the first bubble only. The renamed one has no
    // record and shows colour 0.
    EXPECT_EQ(color(7), 2);
    EXPECT_EQ(m_level->LevelObjectInstances().At(0)->Data().InstanceId, 0);
    EXPECT_EQ(color(0), 0);
}

TEST_F(LevelBuildingTest, ThePlayerMaySkipTheLookAtTheLevelUnlessItTeaches) {
    for (bool teaches : {true, false}) {
        SmallLevel level;
        // Both rounds build into the same level object, so the second also replaces a level whose
        // start is still being shown.
        level.LevelGoalData()->ShowTutorial = teaches;
        m_level->CreateLevelFromJson(level.Text());
        RunFrames(4);
        m_level->SkipLevelStartTransitions();
        RunFrames(2);
        EXPECT_EQ(m_level->IsLevelRunning(), !teaches);
    }
}

TEST_F(LevelBuildingTest, TimeThatTheApplicationSleptIsNotSpentInTheLevel) {
    m_level->CreateLevelFromJson(SmallLevel().Text());
    RunSeconds(4);
    float time = m_level->LevelTime(), spent = m_level->TimeSpentInLevel();
    EXPECT_NEAR(time, spent, 1e-4);
    // One single frame of 1.5 seconds plays the part of the sleep. The level time takes it in
    // full, while the time spent does not move.
    RunFrames(1, 1.5);
    EXPECT_NEAR(m_level->LevelTime() - time, 1.5f, 1e-3);
    EXPECT_EQ(m_level->TimeSpentInLevel(), spent);
}

TEST_F(LevelBuildingTest, WhatLiesBelowTheScreenStandsUntilItIsSeen) {
    SmallLevel level;  // It has a second bowl under the first.
    auto camera = New<records::LevelCameraData>();
    camera->AddWaypoint(-6);
    level.SetLevelCameraData(camera);
    level.Add(TERRAIN, 2, {0, -6});
    // The second bowl reuses the path of the first; only the instance id must change, so that it
    // belongs to terrain 2 at height -6.
    level.TerrainPathDatas.push_back(level.TerrainPathDatas[0]);
    level.TerrainPathDatas[1].InstanceId = 2;
    // The floor of the second bowl is at -6 - 2 = -8, so this bubble starts just above it.
    level.Add(BUBBLE, 8, {0, -7.7f});
    m_level->CreateLevelFromJson(level.Text());
    RunSeconds(6);
    auto type = [&] { return m_level->LevelObjectInstances().At(8)->Rigidbody2D()->Type(); };
    EXPECT_EQ(type(), BodyType::Kinematic);
    // Until now the camera has been up at the first bowl. Moving it by hand brings bubble 8 into
    // view, and its body must then start to fall.
    m_level->LevelCamera()->SetCameraPosition({0, -6});
    RunFrames(2);
    EXPECT_EQ(type(), BodyType::Dynamic);
}

TEST_F(LevelBuildingTest, WhatHasLeftTheLevelComesBackOneByOne) {
    m_level->CreateLevelFromJson(SmallLevel().Text());
    RunSeconds(6);
    // The rock must not be destroyed out of view, or there would be nothing left to bring back.
    auto rock = Assets::Template("Rock", Json::Parse(R"({ "LevelObject": {}, "Body": {}, "CircleCollider": {},
        "Destroyable": { "m_destroyWhenOutOfView": false } })"));
    auto first = m_level->InstantiateTemplateToLevel(rock, Vec2(0, 20)),
         second = m_level->InstantiateTemplateToLevel(rock, Vec2(1, 20));
    RunFrames(1);
    // Both rocks start at height 20, but the first frame brings back only one of them. The other
    // has to wait for a later frame.
    EXPECT_LT(first->Position().y, 5);
    EXPECT_EQ(second->Position().y, 20);
    RunFrames(2);
    EXPECT_LT(second->Position().y, 5);
}

class TestCoin : public objects::Destroyable {
protected:
    void RegisterComponentTypes() override {
        Destroyable::RegisterComponentTypes();
        // The level counts its remaining coins by component type, so without this entry the test
        // coins would not be found.
        Cache()->AddComponentTypes(objects::ComponentType::Coin);
    }
};

COMPONENT(TestCoin);

TEST_F(LevelBuildingTest, CoinsThatAreLeftPopOneAfterAnotherUntilATap) {
    m_level->CreateLevelFromJson(SmallLevel().Text());
    auto coin = Assets::Template("Coin", Json::Parse(R"({ "LevelObject": {}, "TestCoin": {} })"));
    // 130 coins lie in sight and 20 far above.
    for (int i = 0; i < 150; ++i) m_level->InstantiateTemplateToLevel(coin, {0, i < 130 ? 0.0f : 20.0f});
    auto left = [&] { return static_cast<int>(m_level->GetRemainingCoins().size()); };
    EXPECT_EQ(left(), 150);
    int taps = 0;
    m_level->StartRoutine(m_level->LevelEndPopCoinsRoutine(false, [&] { ++taps; }));
    // The routine runs up to its first wait as soon as it starts. By then the 20 unseen coins and
    // one visible coin are gone: 150 - 20 - 1 = 129.
    EXPECT_EQ(left(), 129) << "those out of sight go at once";
    RunSeconds(1);
    // About 59 more have popped in 50 frames, so they go singly and not in one burst. The
    // tolerance allows for a shift of a frame or two.
    EXPECT_NEAR(left(), 70, 2);
    Input::Press(1, {100, 100});
    RunFrames(3);
    // The tap ends the waiting: the 70 or so that were left go within three frames, and the
    // callback is called just once.
    EXPECT_EQ(left(), 0);
    EXPECT_EQ(taps, 1);
}

}  // namespace
}  // namespace game::level
