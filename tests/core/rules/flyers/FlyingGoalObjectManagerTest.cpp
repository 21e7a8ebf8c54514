/*
 * Sends goal icons from a place in the level to a counter on the screen and checks when the
 * landing callback runs. The level and the screen have a camera each, and a start position is
 * carried over from one to the other. Landed notes how many floaters were in the air at each call,
 * which tells real landings from goals that were counted at once.
 */
#include "core/rules/flyers/FlyingGoalObjectManager.h"

#include "Support.h"
#include "engine/render/Camera.h"
#include "engine/scene/Assets.h"
#include "shared/ui/floaters/RewardObjectFloater.h"

namespace game::rules {
namespace {

class FlyingGoalObjectManagerTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        for (auto* tag : {"MainCamera", "UICamera"}) {
            auto camera = Entity::Make(tag);
            camera->SetTag(tag);
            camera->Add<Camera>();
        }
        // Moving only this camera makes level and screen positions differ by 6, so a missing
        // conversion would show: (-1, -7) in the level is (-1, -1) on the screen.
        Camera::WithTag("MainCamera")->Owner()->SetPosition({0, -6});
        manager = Instantiate(Assets::Get<Entity>("core/flyers/GoalFlights"))->Find<FlyingGoalObjectManager>();
        counter = Entity::Make("Counter");
        counter->SetPosition({1, 2.5f});
        // Red alone gets a counter; blue stays without one for the test of flights that cannot
        // start.
        manager->SetTarget(red, counter);
    }

    Action<> Landed() {
        return [this] { landedWith.push_back(manager->CurrentFloaterCount()); };
    }

    Ref<FlyingGoalObjectManager> manager;
    Ref<Entity> counter;
    FlyingGoalObjectManager::SingleGoal red{.TargetId = 0}, blue{.TargetId = 2}, unknown{.TargetGuid = "unknown"};
    std::vector<int> landedWith;  // It counts those that were in the air.
};

TEST_F(FlyingGoalObjectManagerTest, IconsFlyFromTheLevelToTheCounterOnTheScreen) {
    auto bubble = Entity::Make("Bubble");
    bubble->SetPosition({-1, -7});
    ASSERT_TRUE(manager->SpawnFlyingObject(red, bubble, Landed(), false));
    auto icon = manager->Owner()->Child(0);
    EXPECT_NEAR(Distance(icon->Position(), {-1, -1}), 0, 0.01f);
    RunFrames(5);
    EXPECT_EQ(manager->CurrentFloaterCount(), 1);
    RunFrames(60);
    // The 1 means that the callback runs while its own floater is still counted.
    EXPECT_EQ(landedWith, std::vector{1});
    EXPECT_EQ(manager->CurrentFloaterCount(), 0);

    manager->SpawnFlyingObject(red, bubble, Landed(), false);
    EXPECT_EQ(manager->Owner()->Child(0).Ptr(), icon.Ptr()) << "icons are used again";
    DestroyNow(icon);
    EXPECT_EQ(manager->CurrentFloaterCount(), 0) << "the end of the level would wait for it";
    // Destroying an icon in flight also runs its callback, so the goal is not left waiting.
    EXPECT_EQ(landedWith.size(), 2u);
}

TEST_F(FlyingGoalObjectManagerTest, WhatCannotFlyCountsAtOnce) {
    EXPECT_FALSE(manager->SpawnFlyingObject(unknown, Vec2(), Landed(), false));
    EXPECT_FALSE(manager->SpawnFlyingObject(blue, Vec2(), Landed(), false)) << "without a counter";
    // This changes the manager's own entry for red, which cannot fly from here on, so it comes
    // last.
    manager->FindTargetInfo(red)->Template = Entity::Make("NoFloater");
    EXPECT_FALSE(manager->SpawnFlyingObject(red, Vec2(), Landed(), false));
    // The callback ran in all three cases although false was returned, each time with nothing in
    // the air.
    EXPECT_EQ(landedWith, (std::vector{0, 0, 0}));
}

}  // namespace
}  // namespace game::rules
