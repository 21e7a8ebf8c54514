/*
 * Checks clocks that can be scaled, paused and nested, the routines that wait by them, and the
 * slowing down of the whole game. A frame of RunFrames lasts 0.02 seconds, and the expected counts
 * and times follow from that. Routines belong to a host and run in the shared RoutineRunner, which
 * also serves those without a host. Many tests count ticks across several steps, so the numbers
 * build upon the lines before.
 */
#include "Support.h"
#include "framework/runtime/GameSpeedManager.h"
#include "framework/runtime/RoutineExtensions.h"
#include "framework/runtime/Routines.h"
#include "framework/runtime/SceneObjectExtensions.h"

namespace game::runtime {
namespace {

using R = RoutineExtensions;

class ClocksTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        host = Entity::Make("Host");
        clock = TimeManager::Instance()->NewClock("Board");
    }

    // The references are let go before the base class clears up, so that the fixture does not keep
    // the host and the clock alive meanwhile.
    void TearDown() override {
        host = nullptr;
        clock = nullptr;
        GameTest::TearDown();
    }

    Ref<Entity> host;
    Ref<TimeManager::Clock> clock;
    int ticks = 0;
    Action<> tick = [this] { ++ticks; };
};

TEST_F(ClocksTest, AClockRunsAndStandsWithAllAboveIt) {
    auto below = TimeManager::Instance()->NewClock("Below", clock);
    // Scales multiply down the chain: 0.5 x 2 makes the lower clock run at normal speed. Ten
    // frames give 0.1 seconds above and 0.2 below.
    clock->SetTimeScale(0.5f);
    below->SetTimeScale(2);
    RunFrames(10);
    EXPECT_NEAR(clock->Time(), 0.1, 1e-6);
    EXPECT_FLOAT_EQ(below->Dt(), 0.02f);
    clock->SetIsPaused(true);
    RunFrames(10);
    EXPECT_EQ(below->Dt(), 0);
    // The pause of the upper clock stops the lower one without setting its own flag.
    EXPECT_FALSE(below->IsPaused());
    EXPECT_NEAR(below->Time(), 0.2, 1e-6);
}

// The action is taken by value, because a routine outlives the call that starts it and a reference
// could dangle after the first wait.
static Routine Work(Action<> step) {
    step();
    co_await Co::Wait(0.1f);
    step();
    co_await Frames(1);
    step();
    throw Error("lost");
}

// Even a wait of zero suspends the routine, so it can still be stopped right after its start.
static Routine AfterZeroSeconds(Action<> f) {
    co_await Co::Wait(0.0f);
    f();
}

// The action runs when the answer takes longer than 0.1 seconds. The flag says whether to go on
// waiting after that or to give up.
static Routine AwaitAnswer(Task<> task, Action<> late, bool waitOn) { co_await Co::Wait(task, 0.1, late, waitOn); }

static Routine Follow(Ref<ClockRoutine> other) { co_await Co::Wait(other); }

static Routine TwoFrames(bool fails) {
    co_await Frames(2);
    if (fails) throw Error("no answer");
}

TEST_F(ClocksTest, ARoutineGoesByItsClockAndEndsWithItsHost) {
    clock->SetTimeScale(0.5f);
    auto routine = R::RunRoutine(host, Work(tick), clock, "body");
    EXPECT_EQ(ticks, 1);  // This happens inside the call.
    // At half speed the wait of 0.1 seconds takes ten frames. Five pass here and four after the
    // pause, so the tick comes with the one after those; the ten paused frames do not count.
    RunFrames(5);
    clock->SetIsPaused(true);
    RunFrames(10);
    clock->SetIsPaused(false);
    RunFrames(4);
    EXPECT_EQ(ticks, 1);
    RunFrames(1);
    EXPECT_EQ(ticks, 2);
    EXPECT_FALSE(routine->IsFinished());
    // The third step comes one frame later and is followed by the exception. That ends the routine
    // and is logged with its name and its host.
    RunFrames(1);
    EXPECT_TRUE(routine->IsFinished());
    ExpectError("lost\n\nbody\n\nCoroutine trace:\n  Host: body");

    R::RunRoutine(host, Work(tick), clock);
    Destroy(host);
    RunFrames(20);
    // Three ticks came from the first routine and one from the immediate start of the second. The
    // rest of it dies with the host.
    EXPECT_EQ(ticks, 4);
    EXPECT_TRUE(RoutineRunner::Instance()->Routines().empty());
}

TEST_F(ClocksTest, RoutinesAreStoppedByNameAndRepeat) {
    // The handlers stay with the runner when the test body is over, so they share the log instead
    // of pointing to a local variable.
    auto log = New<std::string>();
    auto runner = RoutineRunner::Instance();
    runner->RoutineStopped.Add([log](const Ref<ClockRoutine>& r) { *log += "stopped " + r->Id() + "; "; });
    runner->RoutineFinished.Add([log](const Ref<ClockRoutine>& r) { *log += "finished " + r->Id() + "; "; });
    for (auto* id : {"a", "b", "a"}) R::RunRoutine(host, AfterZeroSeconds(tick), id);
    // One call stops one routine, the first of that name. The second "a" finishes after "b", in
    // the order of their start.
    EXPECT_TRUE(R::StopRoutine(host, "a"));
    // A name counts only together with its host, so the "b" of the first host runs on.
    EXPECT_FALSE(R::StopRoutine(Entity::Make("Other"), "b"));
    RunFrames(1);
    EXPECT_EQ(*log, "stopped a; finished b; finished a; ");
    EXPECT_EQ(std::exchange(ticks, 0), 2);

    R::InvokeRepeating(host, tick, 0.1f, 0.04f);
    R::InvokeRealtime(host, tick, 0.1f);
    // After 0.1 seconds both have ticked once. The next four frames are 0.08 seconds, enough for
    // two repeats at 0.04.
    RunFrames(5);
    EXPECT_EQ(ticks, 2);
    RunFrames(4);
    EXPECT_EQ(ticks, 4);
    R::StopAllRoutines(host);
    RunFrames(4);
    EXPECT_EQ(ticks, 4);
}

TEST_F(ClocksTest, AWaitForAnOperationMayTellThatItTakesLong) {
    CompletionSource<> request;
    auto patient = R::RunRoutine(host, AwaitAnswer(request.Task(), tick, true));
    auto other = R::RunRoutine(host, AwaitAnswer(request.Task(), tick, false));
    auto follower = R::RunRoutine(host, Follow(patient));
    RunFrames(7);
    EXPECT_TRUE(other->IsFinished());
    // Two routines give more than two ticks, so the action is repeated while the waiting goes on.
    EXPECT_GT(ticks, 2);
    EXPECT_FALSE(follower->IsFinished());
    request.TrySetResult();
    RunFrames(1);
    // The routine that follows another ends within the same frame as the one it waits for.
    EXPECT_TRUE(follower->IsFinished());
}

TEST_F(ClocksTest, RoutinesWithoutAnObjectOutliveScenesAndTellTheirEnd) {
    Routines::Run(TwoFrames(false), tick);
    Routines::Run(TwoFrames(true), tick);
    auto empty = Scenes::Active();
    Scenes::Unload(empty);
    RunFrames(3);
    ExpectError("no answer");
    // The end is told after a success but not after an exception, which is logged instead.
    EXPECT_EQ(ticks, 1);
    auto running = Routines::Run(TwoFrames(false), tick);
    SceneBehaviourExt::DoAfterDelay(RoutineRunner::Instance(), 0.02f, tick);
    // This also stops the delayed call made through the runner. Neither of the two ticks, so the
    // next tick comes from the routine started afterwards.
    Routines::StopAll();
    EXPECT_FALSE(running);
    Routines::Run(TwoFrames(false), tick);  // The runner still exists.
    RunFrames(3);
    EXPECT_EQ(ticks, 2);
    SceneBehaviourExt::DoNextFrame(RoutineRunner::Instance(), tick);
    RunFrames(1);
    EXPECT_EQ(ticks, 3);
    // The game has to be ending before the runner is destroyed. From then on starting a routine
    // gives null and brings no runner back.
    Frame::Quit();
    DestroyNow(RoutineRunner::Instance()->Owner());
    EXPECT_FALSE(Routines::Run(TwoFrames(false), tick));
    EXPECT_EQ(R::RunRoutine(Entity::Make("Late"), TwoFrames(false)), nullptr);
}

TEST_F(ClocksTest, TheGameSlowsDownAndTheLastWishCounts) {
    using State = GameSpeedManager::SpeedState;
    auto speed = New<GameSpeedManager>();
    speed->SlowDown = New<AnimationCurveVariable>();
    speed->SpeedUp = New<AnimationCurveVariable>();
    // The curve falls from 1 to -1 in 0.2 seconds. After four frames, at 0.08, it stands at 0.2;
    // below zero the scale stays at 0, but the state is Pausing until the curve has run out.
    speed->SlowDown->SetCurrentValue(Curve::Linear(0, 1, 0.2f, -1));
    speed->SpeedUp->SetCurrentValue(Curve::Linear(0, 0, 0.2f, 1));
    speed->OnEnabled();
    speed->ResumeGame();
    EXPECT_EQ(speed->State(), State::Running);
    speed->PauseGame();
    RunFrames(4);
    EXPECT_NEAR(Time::Scale(), 0.2f, 0.01f);
    // The physics step shrinks with the speed, so slow motion does not become jerky: 0.02 x 0.2 is
    // 0.004.
    EXPECT_LT(Time::FixedStep(), 0.007f);
    RunFrames(4);
    EXPECT_EQ(Time::Scale(), 0);
    EXPECT_EQ(speed->State(), State::Pausing);
    RunFrames(5);
    EXPECT_EQ(speed->State(), State::Paused);
    speed->ResumeGame();
    RunFrames(5);
    // These wishes arrive while the game is still speeding up, halfway through its curve. The last
    // of them decides, however many come before it.
    speed->PauseGame();
    speed->PauseGame();
    speed->ResumeGame();
    RunFrames(40);
    EXPECT_EQ(speed->State(), State::Running);
    EXPECT_EQ(Time::Scale(), 1);
    EXPECT_FLOAT_EQ(Time::FixedStep(), 0.02f);
}

}  // namespace
}  // namespace game::runtime
