// Measures the frame rate on the home scene and reports it before each level. A copy of the report is stored now and
// then, so that the next start can send it if the game is killed first.
#pragma once
#include "framework/runtime/Initializable.h"
#include "shared/Forward.h"
#include "shared/contracts/IPerformance.h"

namespace game {
struct SceneUnloading;
}  // namespace game

namespace game::landing {

class MetaFpsAnalyticsProvider : public Object,
                                 public contracts::IMetaAnalyticsProvider,
                                 public IInitialize,
                                 public IDisposable {
public:
    void Initialize() override;
    void Dispose() override;
    contracts::Parameters GetMetaAnalytics() override;

    Ref<contracts::IPerformanceMonitor> PerformanceMonitor() override { return m_metaFpsCounter; }

private:
    void OnSceneLoaded(SceneLoaded& loaded);
    void OnSceneUnloading(SceneUnloading& unloading);
    Task<> StartMonitoringAsync(CancelToken ct);
    contracts::Parameters ReadMonitor();

    CancelSource m_cancellation;
    std::optional<contracts::Parameters> m_lastVisit;  // It is set while the player is not on the home scene.
    int64_t m_analysingStartTime = 0;                  // Milliseconds since 1970, by the server's clock.
    Inject<contracts::IPerformanceMonitor> m_metaFpsCounter;
    Inject<contracts::ITrustedTimeProvider> m_trustedTimeProvider;
};

class IMetaSummaryAnalyticsCache {
public:
    virtual ~IMetaSummaryAnalyticsCache() = default;
    virtual std::optional<contracts::Parameters> TryGetCachedAnalytics() = 0;
    virtual void ClearCache() = 0;
};

class MetaSummaryAnalyticsCache : public Object,
                                  public IMetaSummaryAnalyticsCache,
                                  public IInitialize,
                                  public IDisposable {
public:
    void Initialize() override;
    void Dispose() override;
    std::optional<contracts::Parameters> TryGetCachedAnalytics() override;
    void ClearCache() override;
    void CacheMetaAnalytics();

private:
    void OnSceneLoaded(SceneLoaded& loaded);
    Task<> CacheRegularlyAsync(CancelToken ct);
    bool HasUserData() const;

    CancelSource m_cancellation;
    Inject<Container> m_container;
    Inject<contracts::IUserData> m_userData;
};

class MetaSummaryAnalytics : public Object, public runtime::IInitializableWithInit {
public:
    static constexpr const char* AnalyticsKey = "meta_summary";

    void Init() override;
    void Reset() override;

    void BeforeReset() override {}

    bool IsInit() const override { return m_isInit; }

    void SendMetaAnalytics();
    void SendMetaAnalytics(const contracts::Parameters& summary);

private:
    void OnBeforeStartLevel() { SendMetaAnalytics(); }

    bool m_isInit = false;
    Inject<Container> m_container;
    Inject<IMetaSummaryAnalyticsCache> m_metaSummaryAnalyticsCache;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
};

}  // namespace game::landing
