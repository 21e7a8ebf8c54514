/*
 * Checks easings, single tweens, sequences and fades by starting them on an entity, running frames
 * and reading its values back. The times assume steps of 0.02 seconds. Several checks look at the
 * entity before the first frame, because a start value set with SetFrom and a call of Complete
 * must act at once. Callbacks write to logs or counters, which show the order of events and also
 * that a killed tween stays silent.
 */
#include "engine/tween/Fade.h"

#include "Support.h"
#include "engine/scene/Pool.h"

namespace game {
namespace {

class TweenTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        e = Entity::Make("E");
    }

    float X() const { return e->LocalPosition().x; }

    Ref<Entity> e;
};

TEST_F(TweenTest, EasingsBeginAndEndWhereTheyShould) {
    for (auto& name : EnumOf(Ease()).names) {
        auto ease = ParseEnum<Ease>(name);
        // Punch and Shake only disturb a value and bring it back, so they end at 0 while the
        // others end at 1.
        float end = ease == Ease::Punch || ease == Ease::Shake ? 0 : 1;
        EXPECT_NEAR(Evaluate(ease, 0), 0, 0.002) << name;
        EXPECT_NEAR(Evaluate(ease, 1), end, 0.002) << name;
    }
    // The numbers of the enum are pinned here: a new easing put in before these two would shift
    // them and fail the test.
    EXPECT_EQ(static_cast<int>(Ease::OutBack), 27);
    EXPECT_EQ(static_cast<int>(Ease::Curve), 38);
    EXPECT_GT(Evaluate(Ease::OutBack, 0.7f), 1);
    EXPECT_LT(Evaluate(Ease::InQuad, 0.5f), Evaluate(Ease::OutQuad, 0.5f));
}

TEST_F(TweenTest, AFromValueHoldsFromTheCallOnAndTheEndIsExact) {
    std::string log;
    auto t = LocalMoveTo(e, {3, 0}, 0.1f);
    t->SetFrom({1, 0})->SetDelay(0.04f)->SetEase(Ease::Linear)->OnComplete([&] { log += "done"; });
    EXPECT_EQ(X(), 1);
    RunFrames(1);
    EXPECT_EQ(X(), 1);
    // Three frames are 0.06 seconds, of which 0.04 are delay. A fifth of the way from 1 to 3 gives
    // 1.4.
    RunFrames(2);
    EXPECT_NEAR(X(), 1.4f, 1e-4);
    auto done = t->Done();
    RunFrames(4);
    EXPECT_EQ(X(), 3);
    EXPECT_EQ(log, "done");
    EXPECT_TRUE(done.IsDone());
}

TEST_F(TweenTest, RelativeEndsAreReadWhenTheTweenBegins) {
    LocalMoveTo(e, {2, 0}, 0.02f)->SetRelative()->SetDelay(0.04f);
    // The move happens during the delay, so the tween must start from 10 and end at 12. Had it
    // read its start at the call, it would end at 2.
    e->SetLocalPosition({10, 0});
    RunFrames(5);
    EXPECT_EQ(X(), 12);
}

TEST_F(TweenTest, KillIsSilentCompleteRunsEverything) {
    int completed = 0;
    auto a = LocalMoveTo(e, {5, 0}, 1);
    a->OnComplete([&] { ++completed; });
    auto waiter = a->Done();
    RunFrames(1);
    EXPECT_EQ(Tween::KillAll(e), 1);
    // Whoever waits for a killed tween is released, though its OnComplete is not called. Otherwise
    // the waiter would hang.
    EXPECT_TRUE(waiter.IsDone());
    EXPECT_EQ(completed, 0);
    auto b = LocalMoveTo(e, {5, 0}, 1);
    b->OnComplete([&] { ++completed; });
    b->Complete();
    EXPECT_EQ(X(), 5);
    EXPECT_EQ(completed, 1);
}

TEST_F(TweenTest, ATweenEndsWithItsObjectAndWithEachLifeOfAPooledOne) {
    int completed = 0;
    LocalMoveTo(e, {5, 0}, 0.1f)->OnComplete([&] { ++completed; });
    DestroyNow(e);
    auto original = Entity::Make("Original");
    auto pooled = Pool::Take(original);
    LocalMoveTo(pooled, {5, 0}, 0.1f)->OnComplete([&] { ++completed; });
    RunFrames(1);
    Pool::Return(pooled);
    // The pool hands out the same entity again. A tween left from its earlier life would now carry
    // it on to 5 and count as completed.
    EXPECT_EQ(Pool::Take(original), pooled);
    RunFrames(10);
    EXPECT_EQ(completed, 0);
    EXPECT_LT(pooled->LocalPosition().x, 5);
}

TEST_F(TweenTest, ASequenceIsOneTimeline) {
    std::string log;
    auto s = TweenSequence::Make(e);
    s->Append(LocalMoveTo(e, {1, 0}, 0.1f));
    // Join starts together with the move appended before it, and the longer of the two decides
    // where the next step begins. So the wait runs from 0.2 to 0.3, "c" comes at 0.3 and the last
    // move ends at 0.4. InsertCall takes a time of the whole sequence and leaves its length alone.
    s->Join(ScaleTo(e, 2, 0.2f));
    s->AppendWait(0.1f)->AppendCall([&] { log += "c"; });
    s->Append(LocalMoveTo(e, {3, 0}, 0.1f));
    s->InsertCall(0.1f, [&] { log += "a"; });
    s->SetLoops(2)->OnComplete([&] { log += "!"; });
    EXPECT_FLOAT_EQ(s->Duration(), 0.4f);
    RunFrames(14);
    EXPECT_EQ(log, "a");
    EXPECT_EQ(X(), 1);
    EXPECT_EQ(e->LocalScale().x, 2);
    RunFrames(6);
    EXPECT_EQ(log, "ac");
    RunFrames(1);
    EXPECT_LT(X(), 1);  // The second loop starts where the first one began.
    RunFrames(20);
    EXPECT_EQ(log, "acac!");
    EXPECT_EQ(X(), 3);
}

TEST_F(TweenTest, LoopsGoBackAndForthAndRealTimeIgnoresTheScale) {
    Time::SetScale(0);
    auto t = LocalMoveTo(e, {1, 0}, 0.1f);
    t->SetLoops(-1, Loop::BackAndForth)->SetUnscaled()->SetEase(Ease::Linear);
    // Eight frames are 0.16 seconds: one way there and 0.06 of the way back, which gives 1 - 0.6.
    // Four frames later it is 0.04 into the third leg, at 0.4 again.
    RunFrames(8);
    EXPECT_NEAR(X(), 0.4f, 1e-3);
    RunFrames(4);
    EXPECT_NEAR(X(), 0.4f, 1e-3);
    EXPECT_TRUE(t->IsRunning());
}

TEST_F(TweenTest, AGroupFadesAsOneAndAPictureAlone) {
    struct Seen : Renderer {
        void Draw(Painter&) override {}

        Area Bounds() const override { return {}; }
    };

    auto popup = Entity::Make("Popup"), icon = Entity::Make("Icon", popup);
    auto seen = icon->Add<Seen>();
    auto group = popup->Add<FadeGroup>();
    // With a FadeGroup on the entity the group's alpha is changed, without one the tint of its
    // renderer. The two stay separate: the group does not alter the icon's tint, and FadeGroup::At
    // tells only what the groups contribute.
    AlphaTo(popup, 0.5f, 0.1f);
    AlphaTo(icon, 0.5f, 0.1f)->SetFrom(0);
    EXPECT_EQ(seen->Tint(), Color(1, 1, 1, 0));
    RunFrames(10);
    EXPECT_EQ(group->Alpha(), 0.5f);
    EXPECT_EQ(seen->Tint(), Color(1, 1, 1, 0.5f));
    EXPECT_EQ(FadeGroup::At(*icon), 0.5f);
}

TEST_F(TweenTest, PunchesComeToRestAndPathsTouchTheirPoints) {
    PunchScale(e, {0.3f, 0.3f}, 0.2f, 3);
    RunFrames(2);
    EXPECT_GT(e->LocalScale().x, 1.05f);
    RunFrames(10);
    EXPECT_NEAR(e->LocalScale().x, 1, 1e-4);
    float highest = 0;
    // The path starts where the entity stands, at the origin. Its peak lies between the ends, so
    // it is caught in OnUpdate, and only as closely as the frames sample it.
    MoveAlong(e, {{1, 2}, {4, 0}}, 0.4f)->SetEase(Ease::Linear)->OnUpdate([&] {
        highest = std::max(highest, e->Position().y);
    });
    RunFrames(25);
    EXPECT_NEAR(highest, 2, 0.1);
    EXPECT_NEAR(X(), 4, 1e-4);
}

}  // namespace
}  // namespace game
