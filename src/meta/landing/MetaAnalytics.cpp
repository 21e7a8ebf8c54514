#include "meta/landing/MetaAnalytics.h"

#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "framework/runtime/StartUp.h"
#include "meta/landing/MetaManager.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::landing {

using namespace contracts;

static const std::string CACHE_KEY = "meta_summary_cache", CACHE_TAG = "[MetaSummaryAnalyticsCache] ";

static Parameters MergedSummary(Container& services) {
    Parameters summary;
    for (auto& provider : services.ResolveAll<IMetaAnalyticsProvider>())
        for (auto& [key, value] : provider->GetMetaAnalytics()) summary[key] = value;
    return summary;
}

// --- measuring

void MetaFpsAnalyticsProvider::Initialize() {
    Signals::Connect<SceneLoaded>(this, &MetaFpsAnalyticsProvider::OnSceneLoaded);
    Signals::Connect<SceneUnloading>(this, &MetaFpsAnalyticsProvider::OnSceneUnloading);
}

void MetaFpsAnalyticsProvider::Dispose() {
    Signals::Disconnect<SceneLoaded>(this, &MetaFpsAnalyticsProvider::OnSceneLoaded);
    Signals::Disconnect<SceneUnloading>(this, &MetaFpsAnalyticsProvider::OnSceneUnloading);
    m_cancellation.Cancel();
    if (m_metaFpsCounter) m_metaFpsCounter->StopMonitoring();
}

void MetaFpsAnalyticsProvider::OnSceneLoaded(SceneLoaded& loaded) {
    if (loaded.scene->Name() == MetaManager::META_SCENE) StartMonitoringAsync(m_cancellation.Token()).Forget();
}

// Levels use the same monitor and reset it before the summary is sent, so the figures are read when the scene ends.
void MetaFpsAnalyticsProvider::OnSceneUnloading(SceneUnloading& unloading) {
    if (unloading.scene->Name() != MetaManager::META_SCENE || !m_metaFpsCounter) return;
    std::exchange(m_cancellation, {}).Cancel();
    m_metaFpsCounter->PauseMonitoring();
    m_lastVisit = GetMetaAnalytics();
}

Task<> MetaFpsAnalyticsProvider::StartMonitoringAsync(CancelToken ct) {
    co_await Delay(0.1f, ct);  // The slow frame of the load itself is left out.
    m_lastVisit.reset();
    m_analysingStartTime = m_trustedTimeProvider->GetTimeMs();
    m_metaFpsCounter->StartMonitoring();
}

Parameters MetaFpsAnalyticsProvider::GetMetaAnalytics() { return m_lastVisit ? *m_lastVisit : ReadMonitor(); }

Parameters MetaFpsAnalyticsProvider::ReadMonitor() {
    auto& monitor = *m_metaFpsCounter;
    return {{"avg_fps", ToJson(monitor.AverageFps())},
            {"median_fps", ToJson(monitor.MedianFps())},
            {"max_fps", ToJson(monitor.MaxFps())},
            {"min_fps", ToJson(monitor.MinFps())},
            {"start_time", std::to_string(m_analysingStartTime)},
            {"time_spent", std::to_string(static_cast<int>(monitor.TotalSecondsRecorded()))},
            {"slow_frames_50ms", std::to_string(monitor.SlowFrames50ms())},
            {"slow_frames_100ms", std::to_string(monitor.SlowFrames100ms())},
            {"slow_frames_200ms", std::to_string(monitor.SlowFrames200ms())}};
}

// --- storing

void MetaSummaryAnalyticsCache::Initialize() {
    Signals::Connect<SceneLoaded>(this, &MetaSummaryAnalyticsCache::OnSceneLoaded);
}

void MetaSummaryAnalyticsCache::Dispose() {
    Signals::Disconnect<SceneLoaded>(this, &MetaSummaryAnalyticsCache::OnSceneLoaded);
    m_cancellation.Cancel();
}

void MetaSummaryAnalyticsCache::OnSceneLoaded(SceneLoaded& loaded) {
    std::exchange(m_cancellation, {}).Cancel();
    if (loaded.scene->Name() == MetaManager::META_SCENE) CacheRegularlyAsync(m_cancellation.Token()).Forget();
}

Task<> MetaSummaryAnalyticsCache::CacheRegularlyAsync(CancelToken ct) {
    constexpr float INTERVAL = 5 * 60;  // Seconds.
    for (;;) {
        co_await Delay(INTERVAL, ct);
        CacheMetaAnalytics();
    }
}

void MetaSummaryAnalyticsCache::CacheMetaAnalytics() {
    try {
        m_userData->Set(CACHE_KEY, ToJson(MergedSummary(*m_container)));
    } catch (const std::exception& error) {
        LogError(CACHE_TAG + "Error while caching meta analytics: " + error.what());
    }
}

bool MetaSummaryAnalyticsCache::HasUserData() const {
    if (!m_userData) LogError(CACHE_TAG + "User data is not initialized.");
    return static_cast<bool>(m_userData);
}

std::optional<Parameters> MetaSummaryAnalyticsCache::TryGetCachedAnalytics() {
    auto text = HasUserData() ? m_userData->GetString(CACHE_KEY) : "";
    if (text.empty()) return {};
    try {
        auto summary = FromJson<std::optional<Parameters>>(text);
        if (!summary) throw Error("Cached analytics JSON is null.");
        return summary;
    } catch (const std::exception& error) {
        LogError(CACHE_TAG + "Error deserializing cached analytics: " + error.what());
        return {};
    }
}

void MetaSummaryAnalyticsCache::ClearCache() {
    if (HasUserData()) m_userData->Delete(CACHE_KEY);
}

// --- sending

// The stored summary belongs to a player, so it can only be read once the user data has been loaded for one.
void MetaSummaryAnalytics::Init() {
    if (std::exchange(m_isInit, true)) return;
    if (auto stored = m_metaSummaryAnalyticsCache->TryGetCachedAnalytics()) {
        SendMetaAnalytics(*stored);
        m_metaSummaryAnalyticsCache->ClearCache();
    }
    Signals::Connect<BeforeStartLevelEvent>(this, &MetaSummaryAnalytics::OnBeforeStartLevel);
}

void MetaSummaryAnalytics::Reset() {
    if (std::exchange(m_isInit, false))
        Signals::Disconnect<BeforeStartLevelEvent>(this, &MetaSummaryAnalytics::OnBeforeStartLevel);
}

void MetaSummaryAnalytics::SendMetaAnalytics() {
    SendMetaAnalytics(MergedSummary(*m_container));
    m_metaSummaryAnalyticsCache->ClearCache();
}

void MetaSummaryAnalytics::SendMetaAnalytics(const Parameters& summary) {
    m_analyticsManager->SendAnalyticsEvent(AnalyticsKey, summary);
}

static void InstallMetaAnalytics(Container& c) {
    c.Single<MetaFpsAnalyticsProvider, IMetaAnalyticsProvider>();
    c.Single<MetaSummaryAnalyticsCache, IMetaSummaryAnalyticsCache>();
    c.Single<MetaSummaryAnalytics>();
}

INSTALLER("App", InstallMetaAnalytics);
START_UP(60, MetaSummaryAnalytics);

}  // namespace game::landing
