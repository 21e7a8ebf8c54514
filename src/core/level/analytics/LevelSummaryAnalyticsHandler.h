// LevelSummaryAnalyticsHandler sends one "level_summary" event for each attempt. The game may be killed in the middle
// of a level, so a limited summary is stored meanwhile, and the main screen sends it if no final one replaced it.
#pragma once
#include "core/level/analytics/LevelSummaryBuilder.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelServices.h"

namespace game::level {

class LevelSummaryAnalyticsHandler : public Object,
                                     public IInitialize,
                                     public contracts::ILevelSummaryAnalyticsHandler {
public:
    static constexpr const char* CachedSummaryDataKey = "LevelSummaryCache";

    void Initialize() override;

    void TrySendLevelSummaryAnalytics(records::SummaryTrigger summaryTrigger) override;
    void RefreshCachedLevelSummaryAnalytics(records::SummaryTrigger summaryTrigger) override;
    void SendCachedLevelSummaryAnalyticsIfAny() override;

    void SetAdButtonBoosterSeen(int value) override { m_start.adButtonBoosterSeen = value; }

    void ResetAdButtonBoosterUsed() override { m_start.adButtonBoosterUsed = 0; }

    void SetAdButtonUsed(int boosterType) override { m_start.adButtonBoosterUsed = boosterType; }

    void SetLevelLoadTime(float loadTime) override { m_start.loadTime = loadTime; }

    void ResetMoveThrottleCounter() override { m_movesSinceLastCache = 0; }

private:
    void OnMoveCount(const contracts::MoveCountEvent& e);
    std::optional<contracts::Parameters> Build(records::SummaryTrigger trigger, SummaryType type);
    void Send(const contracts::Parameters& summary);
    static void Store(const std::string& json);

    Inject<Container> m_container;
    Inject<CoreManager> m_coreManager;
    Inject<analytics::AnalyticsManager> m_analyticsManager;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ILevelCompletionStatistics> m_levelCompletionStatistics;
    LevelStartDetails m_start;
    int m_movesSinceLastCache = 0;
};

}  // namespace game::level
