/*
 * Builds level summaries and either sends them as an analytics event or keeps them as JSON in
 * DeviceSettings. Initialize subscribes to move events, and after enough removed moves a limited
 * summary overwrites the stored one. A full summary goes from Build to Send, which also empties
 * the store, so the next SendCachedLevelSummaryAnalyticsIfAny finds nothing to report twice. Both
 * paths read m_start, so its setters must run before a summary is built.
 */
#include "core/level/analytics/LevelSummaryAnalyticsHandler.h"

#include "core/level/analytics/PlusMovesTotal.h"
#include "core/level/facade/CoreManager.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"
#include "engine/files/DeviceSettings.h"
#include "framework/data/JsonHelper.h"
#include "shared/analytics/AnalyticsManager.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::level {

using contracts::Parameters;
using data::JsonHelper;
using records::SummaryTrigger;

void LevelSummaryAnalyticsHandler::Initialize() {
    Signals::Connect<contracts::MoveCountEvent>(this, &LevelSummaryAnalyticsHandler::OnMoveCount);
}

void LevelSummaryAnalyticsHandler::OnMoveCount(const contracts::MoveCountEvent& e) {
    if (e.Type != records::MoveEventType::Remove || !m_coreManager->IsLevelRunning()) return;
    int interval = m_gameParameters->Data()->LevelSummaryCacheThrottleMoves;  // A negative one means never.
    // With an interval of 3, two removals only raise the counter and the third stores a summary.
    // An interval of 0 or 1 stores one at each removal.
    if (++m_movesSinceLastCache < interval || interval < 0) return;
    // The reset comes before the refresh, so a failed refresh also waits a full interval before
    // the next try.
    m_movesSinceLastCache = 0;
    RefreshCachedLevelSummaryAnalytics(SummaryTrigger::MoveUsed);
}

void LevelSummaryAnalyticsHandler::TrySendLevelSummaryAnalytics(SummaryTrigger summaryTrigger) {
    if (auto summary = Build(summaryTrigger, SummaryType::full)) Send(*summary);
}

void LevelSummaryAnalyticsHandler::RefreshCachedLevelSummaryAnalytics(SummaryTrigger summaryTrigger) {
    try {
        if (auto summary = Build(summaryTrigger, SummaryType::limited)) Store(JsonHelper::Serialize(*summary));
    } catch (const Error& e) {
        LogError(std::string("There was an exception in creating level summary analytics for caching: ") + e.what());
    }
}

void LevelSummaryAnalyticsHandler::SendCachedLevelSummaryAnalyticsIfAny() {
    std::string json = DeviceSettings::GetText(CachedSummaryDataKey);
    if (json.empty()) return;
    // If parsing throws, this stays empty, and the unreadable text is then cleared instead of
    // failing again on each call.
    Parameters summary;
    try {
        summary = JsonHelper::Deserialize<Parameters>(json);
    } catch (const Error& e) { LogError(std::string("Failed to parse cached level summary ") + e.what()); }
    summary.Empty() ? Store("") : Send(summary);
}

std::optional<Parameters> LevelSummaryAnalyticsHandler::Build(SummaryTrigger trigger, SummaryType type) {
    auto& level = m_coreManager->TevikLevelInstance();
    // The tests run in this order because each one dereferences what the one before it found. The
    // number only serves to tell the causes apart in the log.
    int problem = !level                                                     ? 1
                  : !level->Boosters()                                       ? 2
                  : !level->LevelGoals() || !level->LevelGoals()->Progress() ? 3
                                                                             : 0;
    if (problem == 0) return m_container->Create<LevelSummaryBuilder>(level, m_start)->Build(trigger, type);
    std::string action = trigger == SummaryTrigger::AppLostFocus ? "create" : "send";
    LogError("Could not " + action + " 'level_summary' event: Error " + std::to_string(problem));
    return std::nullopt;
}

void LevelSummaryAnalyticsHandler::Send(const Parameters& summary) {
    m_analyticsManager->SendAnalyticEventWithPriority("level_summary", summary);
    m_levelCompletionStatistics->UpdateAnalyticsAttemptsOnReload();
    Store("");
}

// The file is written at once, since the stored summary only matters when the game is killed.
void LevelSummaryAnalyticsHandler::Store(const std::string& json) {
    // Saving only on a change spares a file write when the store already holds this text.
    if (json == DeviceSettings::GetText(CachedSummaryDataKey)) return;
    DeviceSettings::SetText(CachedSummaryDataKey, json);
    DeviceSettings::Save();
}

static void InstallLevelSummary(Container& c) {
    c.Single<LevelSummaryAnalyticsHandler, contracts::ILevelSummaryAnalyticsHandler>();
}

// This has its own installer because LevelSummaryBuilder looks it up in the services of the
// level's scene.
static void InstallPlusMovesTotal(Container& c) { c.Single<PlusMovesTotal>(); }

INSTALLER("App", InstallLevelSummary);
INSTALLER("CoreLevel", InstallPlusMovesTotal);

}  // namespace game::level
