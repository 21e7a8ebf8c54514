#include "core/level/analytics/RemainingWork.h"

#include "core/level/analytics/SingleLevelProgressionStatistics.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Destroyable.h"
#include "core/objects/LevelObject.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "journeys/Journey.h"

namespace game::level {
namespace {

TEST(ProgressCountTest, ObstaclesCountUnlessAGoalAsksForTheSameThing) {
    const std::pair<void (*)(ProgressCount&), int> cases[] = {
        {[](ProgressCount& c) { c.AddKeyLock(); }, 1},
        {[](ProgressCount& c) { c.AddColorLock(3, 3); }, 3},
        {[](ProgressCount& c) { c.AddColorLock(1, 3); }, 0},
        {[](ProgressCount& c) { c.AddColorLock(3, -2); }, 0},
        {[](ProgressCount& c) { c.AddObjectLock("glass", 4); }, 4},
        {[](ProgressCount& c) { c.AddObjectLock("rock", 4); }, 0},
        {[](ProgressCount& c) { c.AddDispenser({"", 2, 5, 3, 4, 1}); }, 13},
        {[](ProgressCount& c) { c.AddDispenser({"", 1, 5, 3, 4, 1}); }, 0},
        {[](ProgressCount& c) { c.AddDispenser({"", 2, 5, 3, 0, 0}); }, 0},
        {[](ProgressCount& c) { c.AddRope("rope"); }, 1},
    };
    for (int number = 0; auto [add, extra] : cases) {
        ProgressCount count;
        count.AddGoal("1", 20);
        count.AddGoal("rock", 10);
        add(count);
        EXPECT_EQ(count.Total(), 30 + extra) << "Case " << number++;
    }
}

using ProgressionStatisticsTest = Journey;

TEST_F(ProgressionStatisticsTest, ExtraHitsCountOnlyForObjectsThatAreStillNeeded) {
    Begin({.level = 5});
    EnterLevel();
    auto& level = *Level();
    auto& goals = level.LevelGoals()->Progress()->Goals();
    for (auto& goal : goals) goal->Amount = 0;
    goals.front()->TargetGuid = "crate";
    goals.front()->Amount = 4;
    level.SpawnDefinitions()->Data()->Spawnables = {{.SpawnGuid = "crate", .Health = 3},
                                                    {.SpawnGuid = "other", .Health = 9}};
    auto work = RemainingWork::Of(level);
    EXPECT_EQ(work.goals, 4);
    EXPECT_EQ(work.hp, 4 + 4 * 2);

    auto placed = level.InstantiateTemplateToLevel(Assets::Get<Entity>("core/blocks/Rock"), Vec2{0, 0});
    placed->Find<objects::LevelObject>()->Data().TemplateGuid = "crate";
    placed->Find<objects::Destroyable>()->SetCurrentHealth(2);
    EXPECT_EQ(RemainingWork::Of(level).hp, 4 + 1 + 3 * 2);
    level.SpawnDefinitions()->Data()->Spawnables.clear();
}

TEST_F(ProgressionStatisticsTest, SnapshotsAndPurchasesGetTheirKeys) {
    using enum records::MoveEventSource;
    Begin({.level = 5});
    EnterLevel();
    auto statistics = Level()->LevelGoals()->CompletionStats();
    for (int i = 0; i < 6; ++i) Signals::Send<contracts::MovesThresholdReachedEvent>();
    for (auto& goal : Level()->LevelGoals()->Progress()->Goals()) goal->Amount = 0;
    Signals::Send<contracts::MovesThresholdReachedEvent>();
    for (auto source : {Purchase, Offer, None, VideoAd, Purchase, Purchase, Purchase})
        statistics->AddGoalsCompletedAtExtraMoves(source, 0.53f);

    auto summary = statistics->GetLevelSummaryAnalytics();
    contracts::Parameters expected{{"hp_cleared_60", "0"},
                                   {"hp_cleared_70", "100"},
                                   {"hp_cleared_80", "(absent)"},
                                   {"objective_cleared_extra_moves_4", "53"},
                                   {"objective_cleared_extra_moves_5", "(absent)"},
                                   {"objective_cleared_extra_moves_videoad", "53"}};
    for (auto& [key, value] : expected) EXPECT_EQ(summary.Get(key, "(absent)"), value) << key;
}

}  // namespace
}  // namespace game::level
