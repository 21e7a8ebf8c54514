/*
 * Tests tasks, waits, the gate, background work and routines by advancing frames by hand. Nothing
 * that waits moves on until frames are run, so each test starts its work, runs a known number of
 * frames and then looks at status or log. Tasks and routines alike run at once up to their first
 * wait.
 */
#include "Support.h"

namespace game {
namespace {

class AsyncTest : public GameTest {};

Task<int> Double(int n, float wait, CancelToken ct = {}) {
    // Without a wait the function never suspends, so its task is already done, or failed, when the
    // call returns.
    if (wait > 0) co_await Delay(wait, ct);
    if (n < 0) throw ArgumentError("negative");
    co_return 2 * n;
}

TEST_F(AsyncTest, TasksRunAtOnceAndEndInThreeWays) {
    EXPECT_EQ(Double(4, 0).Result(), 8);
    auto failed = Double(-1, 0);
    EXPECT_EQ(failed.Status(), TaskStatus::Failed);
    EXPECT_THROW(failed.Result(), ArgumentError);

    CancelSource source;
    auto waiting = Double(3, 0.1f, source.Token()), cancelled = Double(3, 0.1f, source.Token());
    // Four frames of 0.02 make 0.08 seconds, short of the 0.1 asked for, and the fifth completes
    // it.
    RunFrames(4, 0.02);
    EXPECT_FALSE(waiting.IsDone());
    RunFrames(1, 0.02);
    EXPECT_EQ(waiting.Result(), 6);
    // The two earlier waits have run out by now, so a new one is started for the cancellation to
    // meet.
    auto late = Double(3, 0.1f, source.Token());
    source.Cancel();
    RunFrames(1);
    EXPECT_EQ(late.Status(), TaskStatus::Cancelled);
    late.Forget();  // This logs nothing.
    // A forgotten failure is logged, unlike the forgotten cancellation above.
    Double(-1, 0).Forget();
    ExpectError("ArgumentError: negative");
}

TEST_F(AsyncTest, ScaledWaitsStandStillWhileRealOnesRun) {
    Time::SetScale(0);
    auto scaled = Delay(0.05f), real = DelayReal(0.05f);
    RunFrames(5);
    EXPECT_FALSE(scaled.IsDone());
    EXPECT_TRUE(real.IsDone());
    Time::SetScale(1);
    RunFrames(3);
    EXPECT_TRUE(scaled.IsDone());
}

TEST_F(AsyncTest, AGateLetsOneInAndOutlivesFailures) {
    auto gate = New<AsyncGate>();
    std::string log;
    auto visit = [&](char name, bool fail) {
        // The name and the flag are copied because the coroutine outlives this call, while the
        // gate and the log belong to the test and may be taken by reference.
        return game::Run([&, name, fail](Async) -> Task<> {
            // The slot is held until the coroutine ends, also when it ends by an exception. So a
            // writes its letter once and fails, then b and c each write theirs twice without
            // mixing: "abbcc".
            auto slot = co_await gate->Enter();
            log += name;
            co_await NextFrame();
            if (fail) throw Error("broken");
            log += name;
        });
    };
    auto a = visit('a', true), b = visit('b', false), c = visit('c', false);
    RunFrames(4);
    EXPECT_EQ(log, "abbcc");
    EXPECT_EQ(a.Status(), TaskStatus::Failed);
}

TEST_F(AsyncTest, BackgroundWorkComesBackToTheMainThread) {
    auto sum = InBackground([] { return 40 + 2; });
    auto broken = InBackground([]() -> int { throw Error("no disk"); });
    // The work runs in real time on another thread, but its result arrives only while frames run
    // here. So the loop does both, and its bound of at least a minute stops it if nothing ever
    // comes back.
    for (int i = 0; i < 60000 && !(sum.IsDone() && broken.IsDone()); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        RunFrames(1);
    }
    EXPECT_EQ(sum.Result(), 42);
    EXPECT_EQ(broken.Status(), TaskStatus::Failed);
}

struct Blinker : Component {
    std::string log;
    bool open = false;

    Routine Inner() {
        log += "i";
        co_await Seconds(0);  // It still waits for the next frame.
        throw Error("inner");
    }

    Routine Outer() {
        log += "o";
        try {
            co_await Inner();
        } catch (const Error& e) { log += e.what(); }
        co_await Until([this] { return open; });
        int n = co_await Double(1, 0.02f);
        log += std::to_string(n);
        co_await EndOfFrame();
        log += "e";
        // This long wait keeps the routine alive until the test switches its object off, after
        // which the last word must not appear.
        co_await Frames(100);
        log += "never";
    }
};

TEST_F(AsyncTest, ARoutineStepsOnceAFrameAndEndsWithItsObject) {
    auto blinker = Entity::Make("Lamp")->Add<Blinker>();
    auto handle = blinker->StartRoutine(blinker->Outer());
    EXPECT_EQ(blinker->log, "oi");
    RunFrames(1);
    // The exception thrown by the inner routine after its wait reaches the outer one, which
    // catches it and goes on.
    EXPECT_EQ(blinker->log, "oiinner");
    RunFrames(3);
    blinker->open = true;
    RunFrames(4);
    EXPECT_EQ(blinker->log, "oiinner2e");
    EXPECT_TRUE(handle);
    blinker->Owner()->SetActive(false);
    EXPECT_FALSE(handle);
    EXPECT_FALSE(blinker->StartRoutine(blinker->Inner()));  // Nothing runs on an inactive object.
    EXPECT_EQ(blinker->log, "oiinner2e");
}

}  // namespace
}  // namespace game
