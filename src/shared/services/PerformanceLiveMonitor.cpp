/*
 * Gathers frame times while monitoring is on and derives frame rates from them. FpsTracker calls
 * OnFrameMeasured, which updates the list, the sums and the slow-frame counters; the rate methods
 * only read these. When a level is completed or failed, the current figures go into the
 * PerformanceDataStorage. Storing does not reset them: StartMonitoring does, so it has to be
 * called for each level if a record is to cover that level alone.
 */
#include "shared/services/PerformanceLiveMonitor.h"

#include <numeric>

#include "engine/core/Game.h"
#include "engine/files/DeviceSettings.h"
#include "engine/scene/Scene.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/services/FpsTracker.h"

namespace game::services {

using contracts::LevelCompleted, contracts::LevelFailed;

constexpr std::size_t MAX_FRAMETIMES_RECORDED = 65536;  // This is enough for a quarter of an hour.
constexpr float SLOW_FRAME_THRESHOLD_50MS = 0.05f, SLOW_FRAME_THRESHOLD_100MS = 0.1f, SLOW_FRAME_THRESHOLD_200MS = 0.2f;

// A frame time under 1/60 second counts as 1/60, which caps the rate at 60 and keeps a time of 0
// from dividing by zero.
static float Fps(float frameTime) { return 1 / std::max(frameTime, 1 / 60.0f); }

void PerformanceLiveMonitor::Initialize() {
    m_fpsTracker->OnFrameMeasured.Add(this, &PerformanceLiveMonitor::OnFrameMeasured);
    Signals::Connect<LevelCompleted>(this, &PerformanceLiveMonitor::OnLevelCompleted);
    Signals::Connect<LevelFailed>(this, &PerformanceLiveMonitor::OnLevelFailed);
    m_lowFramesTrackingEnabled = DeviceSettings::GetInt(KeyLowFramesTrackingEnabled) == 1;
}

// The handlers are bound to this object, so each Add and Connect in Initialize needs its
// counterpart here.
void PerformanceLiveMonitor::Dispose() {
    if (m_fpsTracker) m_fpsTracker->OnFrameMeasured.Remove(this, &PerformanceLiveMonitor::OnFrameMeasured);
    Signals::Disconnect<LevelCompleted>(this, &PerformanceLiveMonitor::OnLevelCompleted);
    Signals::Disconnect<LevelFailed>(this, &PerformanceLiveMonitor::OnLevelFailed);
}

void PerformanceLiveMonitor::StartMonitoring() {
    // The reset comes first, so that the first tracked frame falls into empty figures.
    ResetStats();
    m_isMonitoring = true;
    m_fpsTracker->StartTracking();
}

void PerformanceLiveMonitor::PauseMonitoring() {
    m_isMonitoring = false;
    m_fpsTracker->PauseTracking();
}

void PerformanceLiveMonitor::ResumeMonitoring() {
    m_isMonitoring = true;
    m_fpsTracker->ResumeTracking();
}

void PerformanceLiveMonitor::ResetStats() {
    m_framesRendered = m_slowFrames50ms = m_slowFrames100ms = m_slowFrames200ms = 0;
    m_timeElapsed = 0;
    m_minFrameTime = std::numeric_limits<float>::max();
    m_maxFrameTime = std::numeric_limits<float>::lowest();
    m_frameTimes.clear();
    m_frameTimes.reserve(MAX_FRAMETIMES_RECORDED);  // The list then does not grow during play.
}

void PerformanceLiveMonitor::OnFrameMeasured(float frameTime) {
    // A full list is emptied to bound the memory, and the frame that finds it full is not counted.
    // The sums and counters run on, while the median then covers only the frames since.
    if (m_frameTimes.size() >= MAX_FRAMETIMES_RECORDED) {
        m_frameTimes.clear();
        return;
    }
    if (!m_isMonitoring) return;
    m_lastFps = 1 / frameTime;
    m_frameTimes.push_back(frameTime);
    m_timeElapsed += frameTime;
    m_minFrameTime = std::min(m_minFrameTime, frameTime);
    m_maxFrameTime = std::max(m_maxFrameTime, frameTime);
    ++m_framesRendered;
    // The counters overlap: a frame of 0.12 seconds counts in both the 100 ms and the 50 ms one.
    m_slowFrames200ms += frameTime >= SLOW_FRAME_THRESHOLD_200MS;
    m_slowFrames100ms += frameTime >= SLOW_FRAME_THRESHOLD_100MS;
    m_slowFrames50ms += frameTime >= SLOW_FRAME_THRESHOLD_50MS;
    if (frameTime >= SLOW_FRAME_THRESHOLD_50MS) m_onFpsDropMeasured.Invoke(m_lastFps);
}

float PerformanceLiveMonitor::AverageFps() {
    // 90 frames in 2 seconds give 45. The lower limit on the time avoids a division by zero before
    // the first frame, when the result is 0.
    return static_cast<float>(m_framesRendered / std::max(m_timeElapsed, 1 / 60.0));
}

float PerformanceLiveMonitor::MedianFps() {
    if (m_frameTimes.empty()) return Fps(0);
    // nth_element reorders its range, so it works on a copy. With four frames the middle is index
    // 2, the longer of the two middle times and thus the lower rate.
    auto times = m_frameTimes;
    auto middle = times.begin() + static_cast<std::ptrdiff_t>(times.size() / 2);
    std::nth_element(times.begin(), middle, times.end());
    return Fps(*middle);
}

float PerformanceLiveMonitor::MinFps() { return Fps(m_maxFrameTime); }

float PerformanceLiveMonitor::MaxFps() { return Fps(m_minFrameTime); }

float PerformanceLiveMonitor::FirstAveragePercentile() const {
    auto slowest = m_frameTimes;
    // By default nearbyint rounds halves to even: 250 frames give 2, and up to 50 give 0, for
    // which the result is 60. The limit by size keeps the range valid after the list was emptied,
    // as m_framesRendered runs on.
    auto count = std::min(static_cast<std::size_t>(std::nearbyint(m_framesRendered / 100.0)), slowest.size());
    auto end = slowest.begin() + static_cast<std::ptrdiff_t>(count);
    std::partial_sort(slowest.begin(), end, slowest.end(), std::greater<>());
    // Times are averaged, not rates: 0.05 and 0.15 seconds make 0.1, so 10 frames per second.
    float sum = std::accumulate(slowest.begin(), end, 0.0f);
    return Fps(sum / static_cast<float>(std::max<std::size_t>(count, 1)));
}

float PerformanceLiveMonitor::TotalSecondsRecorded() { return static_cast<float>(std::ceil(m_timeElapsed)); }

Ref<signals::IObservableFromEvent<float>> PerformanceLiveMonitor::OnFpsDropMeasured() {
    return m_onFpsDropMeasured.AsObservable();
}

void PerformanceLiveMonitor::OnLevelCompleted(const LevelCompleted& level) {
    StoreLevelStats(level.Mode == records::LevelType::NimbraPeak ? level.CurrentNimbraPeakLevel : level.CurrentLevel);
}

void PerformanceLiveMonitor::OnLevelFailed() { StoreLevelStats(m_coreProgress->CurrentLevelNumber()); }

void PerformanceLiveMonitor::StoreLevelStats(int level) {
    m_dataStorage->AddLevelStats({.AverageFps = AverageFps(),
                                  .MinFps = MinFps(),
                                  .MaxFps = MaxFps(),
                                  .SlowFrames50ms = m_slowFrames50ms,
                                  .SlowFrames100ms = m_slowFrames100ms,
                                  .SlowFrames200ms = m_slowFrames200ms,
                                  .Level = level});
}

static void InstallPerformanceMonitor(Container& c) {
    c.TransientFrom<FpsTracker>([](Container&) -> Ref<FpsTracker> {
         // The tracker is a component, so an entity has to be made to carry it.
         auto object = Entity::Make("FpsTracker");
         Scenes::Keep(object);
         return object->Add<FpsTracker>();
     }).Into<PerformanceLiveMonitor>();
    c.Single<PerformanceDataStorage>();
    c.Single<PerformanceLiveMonitor, contracts::IPerformanceMonitor>();
}

INSTALLER("App", InstallPerformanceMonitor);

}  // namespace game::services
