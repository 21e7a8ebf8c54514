#include "engine/puppet/Puppet.h"
#include "framework/ui/WidgetFixture.h"
#include "shared/ui/animators/ButtonAnimator.h"
#include "shared/ui/animators/FadeAnimator.h"
#include "shared/ui/animators/SkeletalGraphicAnimator.h"

namespace game::ui {

namespace {

class AnimatorsTest : public WidgetTest {
protected:
    static Ref<PuppetData> MakeSkeleton() {
        auto data = New<PuppetData>();
        auto json = Json::Parse(
            R"({"animations": {"Idle": {"length": 0.1}, "Blink": {"length": 0.1}, "Yawn": {"length": 0.1}}})");
        Fields f(std::as_const(json));
        data->Describe(f);
        data->OnEnabled();
        return data;
    }

    Ref<SkeletalGraphicAnimator> MakeBird() {
        auto animator = Make<SkeletalGraphicAnimator>(R"({"SkeletalGraphicAnimator": {}, "Puppet": {}})");
        root->Find<Puppet>()->SetData(MakeSkeleton());
        return animator;
    }

    std::string Playing() { return root->Find<Puppet>()->Current()->Name(); }
};

TEST_F(AnimatorsTest, AOneShotHandsBackToTheLoopBelowIt) {
    auto bird = MakeBird();
    bird->PushAnimation({"Idle", /*loop=*/true});
    bird->SetAnimation({"Yawn"});
    EXPECT_EQ(Playing(), "Yawn");
    RunSeconds(0.5);
    EXPECT_EQ(Playing(), "Idle");
    bird->SetAnimation({"Dance"});
    ExpectError("Unable to find animation Dance");
    EXPECT_TRUE(bird->CurrentAnimationEnded());
}

TEST_F(AnimatorsTest, AnAnimationStartedByTheCompletionCallbackIsNotDropped) {
    auto bird = MakeBird();
    bird->AnimationCompleteCallback = [&] {
        bird->AnimationCompleteCallback = {};
        bird->SetAnimation({"Blink"});
    };
    bird->PushAnimation({"Idle", /*loop=*/true});
    bird->SetAnimation({"Yawn"});
    RunSeconds(0.14);
    EXPECT_EQ(Playing(), "Blink");
    RunSeconds(0.14);
    EXPECT_EQ(Playing(), "Idle");
}

TEST_F(AnimatorsTest, IdleVariationsAreDrawnByTheirWeights) {
    auto bird = MakeBird();
    std::map<std::string, double> played;
    bird->AnimationCompleteCallback = [&] { ++played[Playing()]; };
    bird->SetAnimation({"Idle", /*loop=*/true, 1, {{"Blink", /*loop=*/false, 2}, {"Yawn", /*loop=*/false, 1}}});
    RunSeconds(120);
    EXPECT_NEAR(played["Blink"] / played["Idle"], 0.5, 0.08);
    EXPECT_NEAR(played["Yawn"] / played["Idle"], 0.25, 0.08);
}

TEST_F(AnimatorsTest, AFadeMovesImagesAndLabelsAndMayLeaveHiddenOnesInactive) {
    auto fade =
        Make<FadeAnimator>(R"({"FadeAnimator": {"m_maskableGraphic": ["#Icon", "#Label", "#Hidden"]}, "children": [
        {"name": "Icon", "Image": {}}, {"name": "Label", "RichText": {}}, {"name": "Hidden", "active": false, "Image": {}}]})");
    auto task = fade->HideAnimationAsync(/*keepDisabledIfHidden=*/true);
    EXPECT_EQ(Part<Image>("Hidden")->Tint().a, 0);
    RunSeconds(0.2);
    EXPECT_FALSE(task.IsDone());
    EXPECT_NEAR(Part<RichText>("Label")->Tint().a, 0.4, 0.2);
    RunSeconds(0.4);
    EXPECT_TRUE(task.IsDone());
    EXPECT_EQ(Part<Image>("Icon")->Tint().a, 0);
    EXPECT_FALSE(IsShown("Hidden"));
    fade->ShowAnimationAsync().Forget();
    EXPECT_TRUE(IsShown("Hidden"));
}

TEST_F(AnimatorsTest, AHeldButtonPulsesUntilItIsReleased) {
    Make<ButtonAnimator>(
        R"({"rect": {}, "Image": {}, "ButtonAnimator": {"m_scaleTo": [0.5, 0.5], "m_scaleTime": 0.2}})");
    Press({});
    for (float scale : {0.5f, 1.0f, 0.5f}) {
        RunSeconds(0.2);
        EXPECT_NEAR(root->LocalScale().x, scale, 0.12);
    }
    Release();
    RunSeconds(0.3);
    EXPECT_EQ(root->LocalScale().x, 1);
}

TEST_F(AnimatorsTest, ANewSkeletonEmptiesTheStackAndStillReportsEachCompletionOnce) {
    auto bird = MakeBird();
    int completions = 0;
    bird->AnimationCompleteCallback = [&] { ++completions; };
    bird->SetAnimation({"Idle", /*loop=*/true});
    bird->ReinitializeSkeleton(MakeSkeleton(), "Winter");
    ExpectError("Skin 'Winter' not found");
    EXPECT_FALSE(bird->IsAnimating());
    bird->SetAnimation({"Yawn"});
    RunSeconds(1);
    EXPECT_EQ(completions, 1) << "The old loop does not come back.";
}

}  // namespace
}  // namespace game::ui
