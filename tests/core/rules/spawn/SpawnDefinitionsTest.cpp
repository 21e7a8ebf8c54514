/*
 * Checks the colours, spawn points, limits and safeguard queues that belong to a level session.
 * The fixture builds a small level and registers two templates, egg and nest. The tests then
 * change the definition data or the scene, call a method or send the start event, and read the
 * results back. Placed objects and dispensers have to exist before the limits are set, because
 * they are taken off what a goal may spawn.
 */
#include "core/rules/spawn/SpawnDefinitions.h"

#include "Support.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/safeguard/Counting.h"
#include "engine/scene/Assets.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::rules {
namespace {

// Only carries its data, which is enough for the dispensed amounts to be counted.
struct Dispenser : Component, objects::IData<level::ObjectDispenserData> {
    void Apply(const level::ObjectDispenserData&) override {}
};

// One nest stands for 5 targets, so a goal needs fewer nests than its amount.
struct Splitting : Component, INestedTarget {
    int GetRecursiveTargetAmount() override { return 5; }
};

// The nest template names this component in its JSON, while Dispenser is added by type.
COMPONENT(Splitting);

class SpawnDefinitionsTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        root = Instantiate(Assets::Template("Level", Json::Parse(R"({
            "TevikLevel": {}, "SpawnDefinitions": {"templateManager": "core/Templates"}})")));
        definitions = root->Find<SpawnDefinitions>();
        definitions->SetData(New<level::SpawnDefinitionData>());
        auto templates = Assets::Get<level::TemplateManager>("core/Templates");
        for (auto [guid, json] :
             {std::pair("egg", R"({"Spawnable": {}})"), {"nest", R"({"Spawnable": {}, "Splitting": {}})"}})
            templates->AddDynamicSpawnableTemplate(Assets::Template(guid, Json::Parse(json)), guid, "");
    }

    void Place(const std::string& guid) {
        auto object = Entity::Make(guid, root)->Add<objects::LevelObject>();
        object->Init(guid, 0);
    }

    void Dispense(const std::string& guid, int times, int amount) {
        auto dispenser = Entity::Make("Dispenser")->Add<Dispenser>();
        dispenser->SetData({.SpawnType = level::GoalTarget::Spawnable,
                            .MaxSpawnTimes = times,
                            .SpawnAmount = amount,
                            .SpawnGuid = guid});
    }

    // -999 marks a key without a limit. It must not be confused with 0, which is a real limit that
    // allows nothing.
    int Limit(const std::string& key) const {
        int* limit = definitions->CurrentSessionSpawnData()->FindLimit(key);
        return limit ? *limit : -999;
    }

    Ref<Entity> root;
    Ref<SpawnDefinitions> definitions;
};

TEST_F(SpawnDefinitionsTest, FreeColoursAreGivenToThoseThatAskForOne) {
    using Colors = std::vector<int>;
    // An entry of -1 takes the lowest colour from 0 to 5 that is still free: with 0 and 2 taken,
    // the first gets 1 and the next 3. When only 5 is left, both that ask share it. When none is
    // left, -1 stays.
    for (auto& [asked, given] : {std::pair(Colors{-1, 0, 2, -1}, Colors{1, 0, 2, 3}),
                                 {{0, 1, 2, 3, 4, -1, -1}, {0, 1, 2, 3, 4, 5, 5}},
                                 {{0, 1, 2, 3, 4, 5, -1}, {0, 1, 2, 3, 4, 5, -1}}}) {
        definitions->Data()->Matchables.clear();
        for (int color : asked) definitions->Data()->Matchables.push_back({.MatchIndex = color});
        SpawnDefinitions::PrepareSpawnData(*definitions->CurrentSessionSpawnData());
        EXPECT_EQ(definitions->GetMatchableIndeces(), given);
    }
}

TEST_F(SpawnDefinitionsTest, PointsBelongToScreensAndGroups) {
    auto at = [](int point, float x) { return level::SpawnPoint{point, {.Position = {x, 3}}}; };
    definitions->Data()->SpawnPointSets = {{1, {at(1, -1), at(2, 0), at(1, 1)}}, {2, {at(1, 5)}}};
    definitions->Data()->Matchables = {{.SpawnPoint = 1}, {.SpawnScreen = 2}, {.SpawnPoint = 2, .Chained = true}};
    // The event is sent twice because a second start must not add the same points again.
    for (int i = 0; i < 2; ++i) Signals::Send<contracts::BeforeStartLevelEvent>();
    // A point of 0 or less stands for the whole screen, so -4 still finds the one node of screen
    // 2. Point 1 names two of the three nodes on screen 1.
    EXPECT_EQ(definitions->GetSpawnPoints(1, 0)->size(), 3u);
    EXPECT_EQ(definitions->GetSpawnPoints(1, 1)->size(), 2u);
    EXPECT_EQ(definitions->GetSpawnPoints(2, -4)->size(), 1u);
    EXPECT_EQ(definitions->GetSpawnPoints(3, 0), nullptr);
    // The chained entry uses point 2, and the two nodes of point 1 are left as safe. A screen
    // without a set gives no list at all.
    EXPECT_EQ(definitions->GetSafeSpawnPoints(1)->size(), 2u);
    EXPECT_EQ(definitions->GetSafeSpawnPoints(2)->size(), 1u);
    EXPECT_FALSE(definitions->GetSafeSpawnPoints(3));
}

TEST_F(SpawnDefinitionsTest, GoalsSpawnOnlyWhatIsMissing) {
    using Goal = records::LevelGoalsData::SingleGoal;
    for (int i = 0; i < 3; ++i) Place("egg");
    Dispense("egg", 2, 2);
    Dispense("other", 0, 2);
    for (int i = 0; i < 5; ++i)
        Instantiate(Assets::Get<Entity>("core/bubbles/Bubble"), root)
            ->Find<objects::Matchable>()
            ->Init(2, false, false, true);
    auto goals = New<records::LevelGoalsData>();
    auto thing = [](std::string guid, int amount) {
        return Goal{.Target = level::GoalTarget::Spawnable,
                    .Amount = amount,
                    .TargetGuid = std::move(guid),
                    .OnlySpawnGoalAmount = true,
                    .CountPreplacedInSpawn = true};
    };
    goals->Goals = {thing("egg", 10),
                    thing("nest", 12),
                    thing("egg", 4),
                    thing("unknown", 1),
                    Goal{.TargetId = 2, .Amount = 30, .OnlySpawnGoalAmount = true},
                    Goal{.TargetId = 3, .Amount = 9}};
    definitions->SetGoalSpawnLimits(goals);
    ExpectError("Spawnable template not found in Collect goal with id unknown");
    // The first goal wants 10; 3 are placed and 2 times 2 are dispensed, which leaves 3. The
    // second egg goal adds its full 4, since the eggs at hand are taken off only once. The limit
    // is 7.
    EXPECT_EQ(Limit("egg"), 10 - 3 - 4 + 4);
    // 12 targets at 5 a nest make 2.4, rounded up to 3, because two nests would give only 10.
    EXPECT_EQ(Limit("nest"), 3);
    // A colour's limit is kept under its number as text: 30 less the 5 bubbles placed is 25. The
    // goal for colour 3 does not set OnlySpawnGoalAmount and gets no limit.
    EXPECT_EQ(Limit("2"), 25);
    EXPECT_EQ(Limit("3"), -999);
    definitions->SetGoalSpawnLimits(nullptr);
    ExpectError("goals null: True, data null: False");
}

TEST_F(SpawnDefinitionsTest, LocksRaiseALimitAndNeverLowerIt) {
    // The larger amount wins: after 5, neither 3 nor 0 changes the limit, and 8 raises it.
    for (auto [amount, limit] : {std::pair(5, 5), {3, 5}, {0, 5}, {8, 8}}) {
        definitions->SetLockSpawnLimit("egg", amount);
        EXPECT_EQ(Limit("egg"), limit);
    }
    EXPECT_FALSE(definitions->IsGoalSpawnLimitReached("egg"));
    EXPECT_FALSE(definitions->IsGoalSpawnLimitReached("nest"));
    Dispense("nest", 0, 1);  // It gives all that is asked for.
    definitions->SetDynamicSpawnableSpawnLimit("nest", 10, false);
    EXPECT_EQ(Limit("nest"), 0);
    // A limit of 0 is reached before anything has spawned. Without a limit, as for nest above,
    // nothing is reached.
    EXPECT_TRUE(definitions->IsGoalSpawnLimitReached("nest"));
}

TEST_F(SpawnDefinitionsTest, SafeguardsAskForATotal) {
    auto& session = *definitions->CurrentSessionSpawnData();
    // The amount is a total and not an addition, so 2, 2 and 5 leave 5 waiting and not 9. A colour
    // has one entry with a count, a thing one entry for each piece.
    for (int amount : {2, 2, 5}) definitions->QueueSafeguardMatchable(3, amount);
    EXPECT_EQ(session.SafeguardMatchableSpawnQueue, (std::vector<WantedBubbles>{{.color = 3, .count = 5}}));
    for (int amount : {2, 2, 5}) definitions->QueueSafeguardSpawnable({.SpawnGuid = "egg"}, amount);
    EXPECT_EQ(session.SafeguardSpawnableSpawnQueue.size(), 5u);
}

TEST_F(SpawnDefinitionsTest, ACameraThatFollowsThePlaySpawnsAlongACurve) {
    EXPECT_EQ(definitions->GetSpawnPointAtHeight(0), Vec2());
    // The moving camera and the curve are both set up before the start event, and the sampled
    // points are read after it.
    Instantiate(Assets::Template("Camera", Json::Parse(R"({"Camera": {}, "LevelCamera": {"cam": "#Camera"}})")))
        ->Find<objects::LevelCamera>()
        ->Data()
        ->Dynamic = true;
    auto& bezier = definitions->Data()->SpawnBezier.emplace();
    for (float y : {3.0f, 0.5f, 0.7f, -2.3f}) bezier.AddNode({0, y}, {0, -1});
    Signals::Send<contracts::BeforeStartLevelEvent>();
    auto& points = definitions->CurrentSessionSpawnData()->DynamicSpawnerCurvePoints;
    // Each whole unit of descent gets ten points: 20 from 3 to 0.5, none from 0.5 up to 0.7, and
    // 30 from 0.7 to -2.3.
    EXPECT_EQ(points.size(), 50u);  // 2.5 units count as 2, and what climbs as nothing
    // Heights beyond the curve are held to its first and last points.
    EXPECT_EQ(definitions->GetSpawnPointIndexAtHeight(4), 0);
    EXPECT_EQ(definitions->GetSpawnPointIndexAtHeight(-9), 49);
    EXPECT_NEAR(definitions->GetSpawnPointAtHeight(1.5f).y, 1.4f, 0.2f);
    EXPECT_NEAR(definitions->GetSpawnDirectionAtHeight(1.5f).y, -4, 1e-3);
    EXPECT_EQ(definitions->GetSpawnDirectionAtHeight(-9), Vec2(0, -1));
}

}  // namespace
}  // namespace game::rules
