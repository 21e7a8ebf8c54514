/*
 * Tests the time keepers: a countdown, a counter of play time and the measuring of load times.
 * Frames are run by hand with fixed lengths, and events or calls mark the app as paused, so the
 * expected times can be worked out. The countdown reports through a callback and catches up after
 * a pause by the server clock, while the play time counter leaves the background out.
 */
#include "shared/Fakes.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/contracts/IHardwareEventsObservable.h"
#include "shared/services/BasicAsyncTimer.h"
#include "shared/services/MetaLoadingTimeTracker.h"
#include "shared/services/TimeAnalytics.h"

namespace game::services {
namespace {

struct Device : Object, contracts::IHardwareEventsObservable {
    signals::ReactiveActionEvent<> none;
    signals::ReactiveActionEvent<bool> pause, focus;

    Ref<signals::IObservableFromEvent<>> OnBackButtonClick() override { return none.AsObservable(); }

    Ref<signals::IObservableFromEvent<bool>> OnAppPause() override { return pause.AsObservable(); }

    Ref<signals::IObservableFromEvent<bool>> OnAppFocus() override { return focus.AsObservable(); }

    Ref<signals::IObservableFromEvent<>> OnAppQuit() override { return none.AsObservable(); }
};

struct Server : bases::ClientOperationManagerBase {
    // Lets time pass for the server clock without running a frame; a smaller offset, in
    // milliseconds, means a later time here.
    static void Pass(int seconds) { s_clock.ServerUtcOffset -= seconds * 1000; }
};

class TimersTest : public GameTest {
protected:
    Task<> Start(double seconds, CancelToken ct = {}) {
        timer = New<BasicAsyncTimer>(seconds, device, 0, [this] { ++expired; });
        // The end is listed as -99 because the time left can itself be below zero by then.
        return timer->Run(
            [this](const BasicAsyncTimer::TimerData& t) { told.push_back(t.Completed ? -99 : t.TimeLeft); }, ct);
    }

    Ref<Device> device = New<Device>();
    Ref<BasicAsyncTimer> timer;
    using Ticks = std::vector<double>;
    Ticks told;  // It lists the time left, and -99 at the end.
    int expired = 0;
};

TEST_F(TimersTest, ACountdownTellsEverySecond) {
    auto task = Start(3.5);
    EXPECT_EQ(told, Ticks{3.5});
    RunFrames(140, 0.03);
    // 140 frames make 4.2 s. Time is told in steps of a second from 3.5 down to 0.5, and the end
    // comes with the step after that, at -0.5.
    EXPECT_EQ(told, (Ticks{3.5, 2.5, 1.5, 0.5, -99}));
    EXPECT_EQ(timer->TotalTime(), -0.5);
    EXPECT_EQ(expired, 1);
    EXPECT_EQ(task.Status(), TaskStatus::Succeeded);

    told.clear();
    // A countdown from zero ends at once, before a frame has run, and tells no time left.
    Start(0).Forget();
    EXPECT_EQ(told, Ticks{-99});
}

TEST_F(TimersTest, ACountdownKeepsToTheClock) {
    Start(600).Forget();
    // 5000 frames make 350 s, leaving 250. A second takes 15 frames, which is 1.05 s; counting
    // that as 1 would leave about 267.
    RunFrames(5000, 0.07);
    EXPECT_NEAR(timer->TotalTime(), 250, 1);  // Late frames do not add up.
    device->pause.Invoke(true);
    Server::Pass(100);
    // On return the 100 s that the server clock moved are taken off: 250 becomes 150.
    device->pause.Invoke(false);
    EXPECT_NEAR(timer->TotalTime(), 150, 1);
}

TEST_F(TimersTest, ACancelledCountdownDoesNotExpire) {
    CancelSource source;
    auto task = Start(3, source.Token());
    source.Cancel();
    RunFrames(2);
    EXPECT_EQ(task.Status(), TaskStatus::Cancelled);
    EXPECT_EQ(expired, 0);
    device->pause.Invoke(true);
    Server::Pass(1);
    device->pause.Invoke(false);
    EXPECT_EQ(timer->TotalTime(), 3);  // It no longer listens.
}

TEST_F(TimersTest, PlayTimeLeavesOutTheBackground) {
    auto service = New<TimeAnalyticsService>();
    std::vector<double> ticks;
    service->OneSecondTick().Add([&](double seconds) { ticks.push_back(seconds); });
    auto run = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            RunFrames(1, 0.3);
            service->UpdateTracking();
        }
    };
    service->StartTracking();
    run(5);
    EXPECT_NEAR(service->TimeElapsedInSeconds(), 1.5, 1e-6);
    ASSERT_EQ(ticks.size(), 1u);
    // Four frames of 0.3 pass the second at 1.2, and the tick carries that real length instead of
    // 1.
    EXPECT_NEAR(ticks[0], 1.2, 1e-6);

    service->OnApplicationFocus(false);
    service->OnApplicationPause(true);
    run(10);
    service->OnApplicationPause(false);
    service->OnApplicationFocus(true);
    run(1);
    // The ten background frames, 3 s, are left out; the one after them adds 0.3 to 1.5.
    EXPECT_NEAR(service->TimeElapsedInSeconds(), 1.8, 1e-6);

    service->OnApplicationPause(true);
    service->StopTracking();
    service->OnApplicationPause(false);
    run(5);
    EXPECT_NEAR(service->TimeElapsedInSeconds(), 1.8, 1e-6);
}

TEST_F(TimersTest, ASceneDrivesPlayTime) {
    Scenes::Services()->Single<TimeAnalyticsService, contracts::ITimeAnalytics>();
    auto driver = Entity::Make("TimeAnalytics")->Add<TimeAnalytics>();
    auto service = Scenes::Services()->Resolve<contracts::ITimeAnalytics>();
    RunFrames(11, 0.1);
    EXPECT_NEAR(service->TimeElapsedInSeconds(), 1, 0.01);
    DestroyNow(driver->Owner());
    service->UpdateTracking();
    EXPECT_NEAR(service->TimeElapsedInSeconds(), 1, 0.01);
}

TEST_F(TimersTest, TheLandingScreenTellsHowLongItTook) {
    auto services = New<Container>();
    // Registered under its own type as well, so the test can resolve the recorder and read its
    // events.
    services->Single<RecordingAnalytics, contracts::IAnalyticsManager, RecordingAnalytics>();
    auto& events = services->Resolve<RecordingAnalytics>()->events;
    auto tracker = services->Create<MetaLoadingTimeTracker>();
    auto load = [&](const char* source) {
        tracker->CaptureLoadStartTime(source);
        tracker->OnApplicationPause(true);
        RunFrames(1, 30);
        tracker->OnApplicationPause(false);
        RunFrames(1, 1.25);
        tracker->SendLandingScreenLoadedAnalytics();
        // A load is reported once; this second call adds no event.
        tracker->SendLandingScreenLoadedAnalytics();
    };
    load("");
    load("level");
    load("");
    // The first load counts the pause of 30 s, 31.25 in total, while reloads leave it out. An
    // empty source is named splash_screen at first and unknown later.
    EXPECT_EQ(events,
              (std::vector<std::string>{"loading_time_to_map load_time=31.25 is_reload=0 load_source=splash_screen",
                                        "loading_time_to_map load_time=1.25 is_reload=1 load_source=level",
                                        "loading_time_to_map load_time=1.25 is_reload=1 load_source=unknown"}));
}

}  // namespace
}  // namespace game::services
