#include "shared/ui/floaters/RewardObjectFloater.h"

#include "Support.h"

namespace game::ui {
namespace {

class RewardObjectFloaterTest : public GameTest {
protected:
    Ref<RewardObjectFloater> Floater(Curve position) {
        auto curves = New<runtime::FlierCurveConfig>();
        curves->Position = std::move(position);
        auto floater = Entity::Make("Coin")->Add<RewardObjectFloater>();
        floater->OverrideCurveConfig(curves);
        return floater;
    }

    Action<> Count() {
        return [this] { ++arrived; };
    }

    int arrived = 0;
};

TEST_F(RewardObjectFloaterTest, ArrivesAfterItsDelayOnce) {
    auto coin = Floater(Curve::Linear(0, 0, 0.5f, 1));
    coin->OverrideSpeedMultiplier(2);
    coin->Init({4, 0}, Count(), false, false, false, "", 1);
    RunFrames(49);
    EXPECT_EQ(coin->Owner()->Position(), Vec2());
    RunFrames(8);
    EXPECT_NEAR(coin->Owner()->Position().x, 2, 0.4f);
    EXPECT_EQ(arrived, 0);
    RunFrames(20);
    EXPECT_EQ(arrived, 1);
    EXPECT_TRUE(coin);
}

TEST_F(RewardObjectFloaterTest, WithoutAWayItIsThere) {
    Floater({})->Init({4, 0}, Count());
    RunFrames(2);
    EXPECT_EQ(arrived, 1);
}

TEST_F(RewardObjectFloaterTest, WhoWaitsIsToldWhenItsPopupClosesButNotWhenTheSceneEnds) {
    auto popup = Entity::Make("Popup");
    auto fly = [&](const Ref<Entity>& parent, bool destroyOnTarget) {
        auto coin = Floater(Curve::Linear(0, 0, 5, 1));
        if (parent) coin->Owner()->SetParent(parent);
        coin->Init({4, 0}, Count(), false, destroyOnTarget);
        RunFrames(1);
    };
    fly(popup, true);
    fly(popup, false);
    fly(nullptr, true);
    DestroyNow(popup);
    EXPECT_EQ(arrived, 1);
    Scenes::Load("Effects");
    RunFrames(2);
    EXPECT_EQ(arrived, 1);
}

}  // namespace
}  // namespace game::ui
