// Nobody is told what the player does.
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/contracts/IPlatformServices.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class Analytics : public Object,
                  public IAnalyticsManager,
                  public ICrashlyticsPlayerHistory,
                  public ILevelStartAnalytics,
                  public IMachineLearning,
                  public ILevelSummaryAnalyticsHandler {
public:
    void SendAnalyticsEvent(const std::string&, const Parameters&) override {}

    void SendItemUseAnalytics(const ItemUseAnalyticsData&) override {}

    std::string GetLastLoadedLevelPath() override { return m_levelPath; }

    void SetLastLoadedLevelPath(const std::string& levelPath) override { m_levelPath = levelPath; }

    std::optional<CurrentLevelInfo> GetCachedCurrentLevelInfo() override { return {}; }

    void RecordAction(const std::string&, const std::string&) override {}

    void RecordAnalyticsEvent(const std::string&) override {}

    void AddLoadedLevelInfo() override {}

    void SendLevelStartAnalytics(float) override {}

    void SendLevelStartImpressions(records::LevelContentType) override {}

    void SetCrashReportKeys(const std::string&, const std::string&, const std::string&) override {}

    void SendLevelStartImpression(int, records::LevelContentType) override {}

    void TrySendLevelSummaryAnalytics(records::SummaryTrigger) override {}

    void RefreshCachedLevelSummaryAnalytics(records::SummaryTrigger) override {}

    void SendCachedLevelSummaryAnalyticsIfAny() override {}

    void SetAdButtonBoosterSeen(int) override {}

    void ResetAdButtonBoosterUsed() override {}

    void SetAdButtonUsed(int) override {}

    void SetLevelLoadTime(float) override {}

    void ResetMoveThrottleCounter() override {}

private:
    std::string m_levelPath;
};

void InstallAnalytics(Container& c) {
    c.Single<Analytics, IAnalyticsManager, ICrashlyticsPlayerHistory, ILevelStartAnalytics, IMachineLearning,
             ILevelSummaryAnalyticsHandler>();
}

STAND_IN(InstallAnalytics);

}  // namespace
}  // namespace game::standins
