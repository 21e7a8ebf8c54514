/*
 * Tests how frame times become statistics and how a device gets its performance tier. Frame times
 * go from FpsTracker through OnFrameMeasured to PerformanceLiveMonitor, which turns them into
 * rates and counts while monitoring is on; when a level ends, a record lands in
 * PerformanceDataStorage. Separately, DevicePerformanceManager classes the device by memory and
 * screen and applies savings once the app configuration has been fetched.
 */
#include "../FakeOsprinServices.h"
#include "engine/physics/Physics.h"
#include "engine/render/Texture.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/services/DevicePerformanceManager.h"
#include "shared/services/FpsTracker.h"
#include "shared/services/PerformanceLiveMonitor.h"

namespace game::services {
namespace {

using contracts::DeviceTier;

struct CurrentLevel : Object, contracts::ICoreProgress {
    int PlayerLevel() override { return 0; }

    int CurrentSagaLevel() override { return 0; }

    int PlayerXp() override { return 0; }

    int CurrentLevelNumber() override { return 7; }

    void SetCurrentLevelNumber(int) override {}
};

class PerformanceTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        services->Instance<FpsTracker>(tracker = Entity::Make("FpsTracker")->Add<FpsTracker>());
        services->Single<PerformanceDataStorage>();
        services->Single<CurrentLevel, contracts::ICoreProgress>();
        services->Single<PerformanceLiveMonitor>();
        services->Start();
        monitor = services->Resolve<PerformanceLiveMonitor>();
    }

    // Raises the tracker's event directly, so the frame times are exact and no engine frame has to
    // run.
    void Measure(std::initializer_list<float> frames) {
        for (float seconds : frames) tracker->OnFrameMeasured(seconds);
    }

    Ref<Container> services = New<Container>();
    Ref<FpsTracker> tracker;
    Ref<PerformanceLiveMonitor> monitor;
};

TEST_F(PerformanceTest, DevicesAreClassedByMemoryAndScreen) {
    struct Case {
        int memory, screen;
        DeviceTier tier;
    };

    // Both values have to reach a tier: 4096 MB with a screen of 1199 stays Medium, and 1200 makes
    // it High.
    for (auto& c : {Case{1535, 1440, DeviceTier::Low}, Case{2048, 800, DeviceTier::Low},
                    Case{2048, 801, DeviceTier::Medium}, Case{3071, 1440, DeviceTier::Medium},
                    Case{4096, 1199, DeviceTier::Medium}, Case{4096, 1200, DeviceTier::High}})
        EXPECT_EQ(DevicePerformanceManager::Classify(c.memory, c.screen), c.tier) << c.memory << " MB, " << c.screen;
}

TEST_F(PerformanceTest, TheConfigurationDecidesWhatWeakDevicesSave) {
    auto platform = New<FakeOsprinServices>();
    auto parameters = New<parameters::GameParametersBase>();
    services->Instance<FakeOsprinServices, contracts::IOsprinServices>(platform);
    services->Instance<parameters::GameParametersBase>(parameters);
    auto manager = services->Create<DevicePerformanceManager>();
    manager->Init();  // A test has a small screen.
    EXPECT_EQ(manager->CurrentDeviceTier(), DeviceTier::Unknown);

    platform->onAppConfigFetched();
    // Without configuration data a device detected as Low is treated as Medium.
    EXPECT_EQ(manager->CurrentDeviceTier(), DeviceTier::Medium);
    EXPECT_EQ(Physics::VelocityIterations(), 6);
    EXPECT_NE(manager->GetDeviceInfoString().find("Device Tier: Medium (detected: Low)\n"), std::string::npos);

    auto data = New<parameters::GameParameterData>();
    // With the three switches on, the next fetch lets the savings through: halved textures, and 4
    // and 2 physics iterations.
    data->DevicePerformanceConfig = {true, true, true};
    parameters->SetData(data);
    platform->onAppConfigFetched();
    EXPECT_TRUE(manager->ShouldOptimizeParticles());
    EXPECT_TRUE(Texture::AreHalved());
    EXPECT_EQ(Physics::VelocityIterations(), 4);
    EXPECT_EQ(Physics::PositionIterations(), 2);

    manager->Reset();
    platform->onAppConfigFetched();
    EXPECT_EQ(manager->CurrentDeviceTier(), DeviceTier::Unknown);
    // Halving is a static setting and would reach into later tests.
    Texture::SetHalved(false);
}

TEST_F(PerformanceTest, FramesBecomeRates) {
    EXPECT_FLOAT_EQ(monitor->MedianFps(), 60);
    EXPECT_EQ(monitor->AverageFps(), 0);
    std::vector<float> drops;
    monitor->OnFpsDropMeasured()->Subscribe([&](float fps) { drops.push_back(fps); });
    Measure({1});  // Nobody monitors yet.
    monitor->StartMonitoring();
    // The limits are inclusive: 0.05, 0.1 and 0.25 count as slow at 50 ms and report drops to 20,
    // 10 and 4 frames a second, while 0.049 does neither.
    Measure({0.01f, 0.049f, 0.05f, 0.1f, 0.25f, 0.02f});
    EXPECT_EQ(drops, (std::vector<float>{20, 10, 4}));
    EXPECT_EQ(monitor->SlowFrames50ms(), 3);
    EXPECT_EQ(monitor->SlowFrames100ms(), 2);
    EXPECT_EQ(monitor->SlowFrames200ms(), 1);
    EXPECT_FLOAT_EQ(monitor->MaxFps(), 60) << "no screen shows more";
    EXPECT_EQ(monitor->MinFps(), 4);
    EXPECT_EQ(monitor->MedianFps(), 20);
    // Frames are divided by their total time, 0.479 s, which gives about 12.5; a mean of the
    // single rates would be far higher.
    EXPECT_NEAR(monitor->AverageFps(), 6 / 0.479, 1e-3);
    EXPECT_EQ(monitor->TotalSecondsRecorded(), 1);
    for (int i = 0; i < 194; ++i) Measure({0.02f});
    // The slowest hundredth of 200 frames is two, 0.25 and 0.1 seconds, so the rate is 2 / 0.35,
    // about 5.7.
    EXPECT_NEAR(monitor->FirstAveragePercentile(), 2 / 0.35f, 1e-3);
}

TEST_F(PerformanceTest, EndedLevelsLeaveARecord) {
    monitor->StartMonitoring();
    Measure({0.1f});
    Signals::Send(contracts::LevelCompleted{.CurrentLevel = 3});
    // A NimbraPeak level is filed under its own number, 12, not under CurrentLevel; the failure
    // after it names no level and gets 7 from ICoreProgress.
    Signals::Send(contracts::LevelCompleted{
        .CurrentLevel = 3, .Mode = records::LevelType::NimbraPeak, .CurrentNimbraPeakLevel = 12});
    Signals::Send(contracts::LevelFailed{});
    std::vector<int> levels;
    for (auto& stats : services->Resolve<PerformanceDataStorage>()->SessionLevelStats()) {
        levels.push_back(stats.Level);
        // Only one frame of 0.1 s was measured, and it still counts in the second and third
        // record.
        EXPECT_EQ(stats.MinFps, 10);
    }
    EXPECT_EQ(levels, (std::vector{3, 12, 7}));
}

TEST_F(PerformanceTest, TheBackgroundIsNoSlowFrame) {
    monitor->StartMonitoring();
    RunFrames(10, 0.02);
    tracker->OnApplicationFocus(false);
    tracker->OnApplicationPause(true);
    // This frame of 100 s must leave no trace; counted, it would be a slow frame and lift the
    // total far above 1.
    RunFrames(1, 100);
    tracker->OnApplicationPause(false);
    tracker->OnApplicationFocus(true);
    RunFrames(10, 0.02);
    EXPECT_EQ(monitor->SlowFrames50ms(), 0);
    EXPECT_EQ(monitor->TotalSecondsRecorded(), 1);

    tracker->OnApplicationPause(true);
    monitor->StopMonitoring();
    tracker->OnApplicationPause(false);
    int frames = 0;
    tracker->OnFrameMeasured.Add([&](float) { ++frames; });
    RunFrames(5);
    EXPECT_EQ(frames, 0) << "what was stopped stays stopped";
}

}  // namespace
}  // namespace game::services
