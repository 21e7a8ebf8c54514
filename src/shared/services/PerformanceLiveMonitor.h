// How smoothly the game runs: frame rates and slow frames from one StartMonitoring to the next. Every level that ends
// leaves a record in the PerformanceDataStorage.
//   Inject<IPerformanceMonitor> m_monitor;   m_monitor->StartMonitoring();   ...   m_monitor->AverageFps()
#pragma once
#include <limits>

#include "foundation/records/Levels.h"
#include "framework/signals/Reactive.h"
#include "shared/Forward.h"
#include "shared/contracts/IPerformance.h"

namespace game::services {

class FpsTracker;

class PerformanceDataStorage : public Object {  // It covers all levels since the game started.
public:
    const std::vector<records::LevelPerformanceStats>& SessionLevelStats() const { return m_sessionLevelStats; }

    void AddLevelStats(records::LevelPerformanceStats stats) { m_sessionLevelStats.push_back(std::move(stats)); }

private:
    std::vector<records::LevelPerformanceStats> m_sessionLevelStats;
};

class PerformanceLiveMonitor : public Object, public contracts::IPerformanceMonitor, public IInitialize {
public:
    static constexpr const char* KeyLowFramesTrackingEnabled = "low_frames_tracking_enabled";

    void Initialize() override;
    void Dispose() override;

    void StartMonitoring() override;

    void StopMonitoring() override { PauseMonitoring(); }  // The figures stay until the next start.

    void PauseMonitoring() override;
    void ResumeMonitoring();

    // In frames per second, at most 60.
    float AverageFps() override;
    float MedianFps() override;
    float MinFps() override;
    float MaxFps() override;
    float FirstAveragePercentile() const;  // It covers the slowest hundredth of all frames.

    float LastFps() const { return m_lastFps; }

    int SlowFrames50ms() override { return m_slowFrames50ms; }

    int SlowFrames100ms() override { return m_slowFrames100ms; }

    int SlowFrames200ms() override { return m_slowFrames200ms; }

    float TotalSecondsRecorded() override;
    Ref<signals::IObservableFromEvent<float>> OnFpsDropMeasured() override;  // It sends the rate of each slow frame.

    bool IsTrackingEnabled() override { return m_lowFramesTrackingEnabled; }  // Returns true if slow frames are shown.

    void EnableLowFramesTracking(bool enable) { m_lowFramesTrackingEnabled = enable; }

private:
    void ResetStats();
    void OnFrameMeasured(float frameTime);
    void OnLevelCompleted(const contracts::LevelCompleted& level);
    void OnLevelFailed();
    void StoreLevelStats(int level);

    Inject<FpsTracker> m_fpsTracker;
    Inject<PerformanceDataStorage> m_dataStorage;
    Inject<contracts::ICoreProgress> m_coreProgress;
    signals::ReactiveActionEvent<float> m_onFpsDropMeasured;
    bool m_lowFramesTrackingEnabled = false, m_isMonitoring = false;
    std::vector<float> m_frameTimes;  // In seconds.
    int m_framesRendered = 0;
    double m_timeElapsed = 0;
    float m_minFrameTime = std::numeric_limits<float>::max(), m_maxFrameTime = std::numeric_limits<float>::lowest();
    float m_lastFps = 0;
    int m_slowFrames50ms = 0, m_slowFrames100ms = 0, m_slowFrames200ms = 0;
};

}  // namespace game::services
