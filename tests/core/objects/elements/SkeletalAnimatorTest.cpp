/*
 * Checks the stack of animations that SkeletalAnimator keeps for a puppet, and the calls
 * BoosterAnimator adds for birds. The fixture stores a small set of art, and Make attaches a
 * listener that writes the name of each started animation into played. The tests step frames past
 * the lengths given in the art and compare that string, so it shows both what ran and in which
 * order.
 */
#include "core/objects/elements/SkeletalAnimator.h"

#include "Support.h"
#include "core/objects/elements/BoosterAnimator.h"
#include "engine/puppet/Puppet.h"
#include "engine/scene/Assets.h"

namespace game::objects {
namespace {

class SkeletalAnimatorTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        auto art = New<PuppetData>();
        auto json = Json::Parse(R"({"animations": {
            "Idle": {"length": 0.4}, "Blink": {"length": 0.2}, "Hit": {"length": 0.3, "events": [[0.1, "Land"]]},
            "IdleLoop": {"length": 0.4}, "Created": {"length": 0.2}, "Attack2": {"length": 0.2}}})");
        Fields f(json);
        art->Describe(f);
        art->OnEnabled();
        Assets::Put("Art", art);
    }

    // The JSON key comes from the component class itself, so the same text serves for both
    // animators. The listener is attached before the first frame, so that animations starting
    // there are recorded too.
    template <class T> Ref<T> Make() {
        auto text =
            R"({"children": [{"name": "Puppet", "Puppet": {"data": "Art"}}], ")" + ComponentClass::Of<T>().Name();
        auto animator = Instantiate(Assets::Template("Bird", Json::Parse(text + "\": {}}")))->template Find<T>();
        animator->RegisterListenerToOnAnimationStarted(
            [this](const std::string& name) { played += (played.empty() ? "" : " ") + name; });
        RunFrames(1);
        return animator;
    }

    std::string played;
    // Idle loops, the other two run once, and Missing is a name the art does not have.
    const SkeletalAnimator::Animation idle{"Idle", true}, hit{"Hit"}, missing{"Missing"};
};

TEST_F(SkeletalAnimatorTest, WhatLiesBelowGoesOnWhenTheTopHasEnded) {
    auto animator = Make<SkeletalAnimator>();
    int landed = 0;
    animator->AddTrackEntryEventHandler("Land", [&] { ++landed; });
    animator->SetAnimation(idle, 0, false);
    // One second is more than two rounds of Idle, yet played names it once: repeating a plain loop
    // is not a new start.
    RunFrames(50);
    animator->SetAnimation(hit, 0, true);
    animator->PushAnimation(hit, 0, false);  // It waits until the first one ends.
    EXPECT_EQ(played, "Idle Hit");
    // Hit lasts 0.3 s and 17 frames are 0.34 s, enough for one to end and the next to begin. After
    // the second, the idle underneath comes back.
    RunFrames(17);
    EXPECT_EQ(played, "Idle Hit Hit");
    RunFrames(17);
    EXPECT_EQ(played, "Idle Hit Hit Idle");
    // The event lies 0.1 s into Hit, which ran twice.
    EXPECT_EQ(landed, 2);
    animator->SetAnimationUnlessAlreadyPlaying(idle);
    EXPECT_EQ(played, "Idle Hit Hit Idle");
    animator->Owner()->SetActive(false);
    animator->Owner()->SetActive(true);
    EXPECT_EQ(animator->Animator()->Current()->Name(), "Idle");
}

TEST_F(SkeletalAnimatorTest, WhatTheArtLacksHasEndedAtOnce) {
    auto animator = Make<SkeletalAnimator>();
    animator->PushAnimation(idle, 0, false);
    // The unknown animation is dropped and Idle keeps running, so the current animation has not
    // ended.
    animator->SetAnimation(missing, 0, true);
    EXPECT_EQ(played, "Idle");
    EXPECT_FALSE(animator->CurrentAnimationEnded());
    animator->ClearStack();
    animator->SetAnimation(missing, 0, true);  // Whoever waits for its end goes on.
    EXPECT_TRUE(animator->CurrentAnimationEnded());
    EXPECT_EQ(animator->GetCurrentTrackProgress(0), 1);
}

TEST_F(SkeletalAnimatorTest, ALoopDrawsItsNextRound) {
    auto animator = Make<SkeletalAnimator>();
    // Idle and Blink have a weight of 1 and Hit has 0, so Hit must never be drawn.
    animator->SetAnimation({"Idle", true, 1, {{"Blink", false, 1}, {"Hit", false, 0}}}, 0, false);
    RunFrames(3000);
    auto count = [&](const std::string& name) {
        int n = 0;
        for (auto at = played.find(name); at != std::string::npos; at = played.find(name, at + 1)) ++n;
        return n;
    };
    EXPECT_GT(count("Idle"), 100);
    // After an Idle the odds are even between another Idle and a Blink, and a Blink leads back to
    // Idle. A turn thus takes 0.4 + 0.2 / 2 = 0.5 s on average, which makes about 120 Idles and 60
    // Blinks in the 60 s.
    EXPECT_NEAR(count("Blink"), count("Idle") / 2, 25);
    EXPECT_EQ(count("Hit"), 0);
}

TEST_F(SkeletalAnimatorTest, BirdsFallBackIntoTheirIdle) {
    auto bird = Make<BoosterAnimator>();
    bird->Created(false);
    RunFrames(12);
    EXPECT_EQ(played, "Created IdleLoop");
    played.clear();
    // In place of the absent animation the bird plays Created.
    bird->Streak();  // The art has no such animation.
    EXPECT_EQ(played, "Created");
    // For an attack without art nothing is started. The number counts from zero, so Attack(1)
    // plays Attack2.
    bird->Attack(3);
    EXPECT_EQ(played, "Created");
    bird->Attack(1);
    EXPECT_EQ(played, "Created Attack2");
    RunFrames(12);
    EXPECT_EQ(played, "Created Attack2");
}

}  // namespace
}  // namespace game::objects
