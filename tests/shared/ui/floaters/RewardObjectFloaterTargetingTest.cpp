#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

#include "Support.h"
#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "shared/ui/controls/MetaNavigationState.h"
#include "shared/ui/floaters/RewardObjectTargets.h"

namespace game::ui {
namespace {

using records::ItemType;
using Condition = RewardObjectTargets::Condition;

class RewardTargetingTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        Scenes::Services()->Instance<RewardObjectTargets>(targets);
        Entity::Make("Camera")->Add<Camera>();
        canvas = Entity::Make("Canvas");
        canvas->Add<Canvas>();
        RunFrames(1);
    }

    Ref<RewardObjectTargets::Definition> AddTarget(ItemType type, const std::string& id, Condition condition) {
        auto target = targets->AddTarget(type, id, condition);
        target->TargetTransform = Entity::Make("Target", canvas);
        target->TargetTransform->SetLocalPosition({300, 800});
        target->OnReachTarget = [this](int count) { delivered += count; };
        return target;
    }

    Ref<Entity> Launch(ItemType type, const std::string& id, int count, bool toBottom = false) {
        auto flier = Instantiate(Assets::Get<Entity>(REWARD_FLIER_TEMPLATE), canvas);
        auto targeting = flier->Find<RewardObjectFloaterTargeting>();
        targeting->FliesToScreenBottomWithoutTarget = toBottom;
        targeting->InitToRun(type, id, count, [this] { ++ended; });
        return flier;
    }

    Ref<RewardObjectTargets> targets = New<RewardObjectTargets>();
    Ref<Entity> canvas;
    int delivered = 0, ended = 0;
};

TEST_F(RewardTargetingTest, EachFlierIsCountedUntilItDeliversItsAmount) {
    auto coins = AddTarget(ItemType::Currency, "HardCoin", Condition::Any);
    auto first = Launch(ItemType::Currency, "HardCoin", 2);
    Launch(ItemType::Currency, "HardCoin", 3);
    EXPECT_EQ(coins->FliersActive, 2);
    RunFrames(60);
    EXPECT_FALSE(targets->AnyFloatingTarget());
    EXPECT_EQ(delivered, 5);
    EXPECT_EQ(ended, 2);
    EXPECT_FALSE(first);
}

TEST_F(RewardTargetingTest, AFlierThatEndsEarlyIsNoLongerWaitedFor) {
    auto coins = AddTarget(ItemType::Currency, "HardCoin", Condition::Any);
    DestroyNow(Launch(ItemType::Currency, "HardCoin", 2));
    EXPECT_EQ(delivered, 2);
    EXPECT_EQ(coins->FliersActive, 0);

    Launch(ItemType::Currency, "HardCoin", 3);
    Scenes::Unload(Scenes::Active());
    RunFrames(1);
    EXPECT_EQ(delivered, 2);
    EXPECT_EQ(coins->FliersActive, 0);
}

TEST_F(RewardTargetingTest, AFlierWithoutATargetOnThisPageEndsAtOnceOrLeavesTheScreen) {
    AddTarget(ItemType::PowerUp, "Hammer", Condition::HomeTab);
    MetaNavigationState::SetCurrentScreenIndex(Bits(MetaNavigationState::ScreenType::Shop));
    Launch(ItemType::PowerUp, "Hammer", 1);
    Launch(ItemType::Envelope, "1", 1, /*toBottom=*/true);
    Launch(ItemType::PowerUp, "Hammer", 1, /*toBottom=*/true);
    EXPECT_EQ(ended, 2);
    RunFrames(60);
    EXPECT_EQ(ended, 3);
    EXPECT_EQ(delivered, 0);
}

}  // namespace
}  // namespace game::ui
