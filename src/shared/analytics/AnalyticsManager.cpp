/*
 * Merges each event with the player's state, then notes its name in the crash history and logs it
 * with the platform's analytics. The two public senders differ only in the order of that merge and
 * meet in SendEvent. The other half keeps the last level's path, a short history of paths and the
 * level's details in the device settings. The details flow back into the state of later events.
 * SetLastLoadedLevelPath must run before the details are cached, because they take their path from
 * it.
 */
#include "shared/analytics/AnalyticsManager.h"

#include "engine/core/Game.h"
#include "engine/files/DeviceSettings.h"
#include "foundation/records/Levels.h"
#include "framework/data/DictionaryHelper.h"
#include "framework/data/JsonHelper.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/analytics/PlayerState.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPlatformServices.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::analytics {

using contracts::CurrentLevelInfo;
using data::DictionaryHelper;
using data::JsonHelper;

namespace {
constexpr const char* LAST_LOADED_LEVEL_PREFS_KEY = "LastLoadedLevelName";
constexpr const char* LEVEL_HISTORY_PREFS_KEY = "LevelHistory";
constexpr const char* CURRENT_LEVEL_INFO_PREFS_KEY = "AnalyticsCurrentLevelInfo";

struct LevelHistory {
    std::vector<std::string> LevelPaths;  // The newest comes first.

    void Describe(Fields& f) { f("LevelPaths", LevelPaths); }
};
}  // namespace

void AnalyticsManager::Initialize() {
    Signals::Connect<ui::PopupOpenedAnalyticsEvent>(this, &AnalyticsManager::OnPopupOpened);
}

// The parameter is read at each popup, so a changed setting counts from the next one.
void AnalyticsManager::OnPopupOpened(const ui::PopupOpenedAnalyticsEvent& e) {
    if (m_gameParameters->Data()->sendPopupAnalytics) SendAnalyticsEvent(e.EventName, e.Parameters);
}

void AnalyticsManager::SendAnalyticsEvent(const std::string& eventName, const Parameters& parameters) {
    Parameters merged = parameters;
    // MergeDictionary lets its second argument win. With "a" = "1" in the event and "a" = "2" in
    // the state, this sends "2"; SendAnalyticEventWithPriority merges the other way round and
    // sends "1".
    DictionaryHelper::MergeDictionary(merged, GetPlayerState());
    SendEvent(eventName, merged);
}

void AnalyticsManager::SendAnalyticEventWithPriority(const std::string& eventName, const Parameters& parameters) {
    Parameters merged = GetPlayerState();
    DictionaryHelper::MergeDictionary(merged, parameters);
    SendEvent(eventName, merged);
}

contracts::Parameters AnalyticsManager::GetPlayerState() { return m_playerState->Build(GetCachedCurrentLevelInfo()); }

void AnalyticsManager::SendEvent(const std::string& eventName, const Parameters& parameters) {
    // Recorded before the service is looked up, so the history also names events that could not be
    // sent.
    m_crashlyticsPlayerHistory->RecordAnalyticsEvent(eventName);
    auto platform = m_serviceLocator->Services();
    auto analytics = platform ? platform->Analytics() : nullptr;
    if (!analytics) return;
    // A failure in the platform's logging must not break off the game action that reported the
    // event.
    try {
        analytics->Log(eventName, parameters);
    } catch (const std::exception& e) { LogError(std::string("Exception while sending analytics event: ") + e.what()); }
}

std::string AnalyticsManager::GetLastLoadedLevelPath() { return DeviceSettings::GetText(LAST_LOADED_LEVEL_PREFS_KEY); }

void AnalyticsManager::SetLastLoadedLevelPath(const std::string& levelPath) {
    DeviceSettings::SetText(LAST_LOADED_LEVEL_PREFS_KEY, levelPath);
    AddLevelPathToHistory(levelPath);
}

// Only a repeat of the newest path is skipped: loading A, A, B, A leaves A, B, A.
void AnalyticsManager::AddLevelPathToHistory(const std::string& levelPath) {
    constexpr std::size_t MOST_PATHS = 20;
    auto history = JsonHelper::DeserializeNoThrow<LevelHistory>(DeviceSettings::GetText(LEVEL_HISTORY_PREFS_KEY));
    auto& paths = history.LevelPaths;
    // The test for empty must stay first, since front() of an empty vector is undefined.
    if (paths.empty() || paths.front() != levelPath) paths.insert(paths.begin(), levelPath);
    // The minimum keeps resize from adding empty paths: 3 stay 3, and 21 become 20 by dropping the
    // oldest.
    paths.resize(std::min(paths.size(), MOST_PATHS));
    DeviceSettings::SetText(LEVEL_HISTORY_PREFS_KEY, JsonHelper::Serialize(history));
}

// Reads the device settings only while nothing is in memory, as after a restart. If the stored
// text yields no info, the next call tries again.
std::optional<CurrentLevelInfo> AnalyticsManager::GetCachedCurrentLevelInfo() {
    if (!m_currentLevelInfo && HasCurrentLevelInfo())
        m_currentLevelInfo = JsonHelper::DeserializeNoThrow<std::optional<CurrentLevelInfo>>(
            DeviceSettings::GetText(CURRENT_LEVEL_INFO_PREFS_KEY));
    return m_currentLevelInfo;
}

bool AnalyticsManager::HasCurrentLevelInfo() { return DeviceSettings::Has(CURRENT_LEVEL_INFO_PREFS_KEY); }

void AnalyticsManager::AddLoadedLevelInfo() {
    // Without level data from the core, the details of the former level stay in force.
    if (auto level = m_coreManager->GetCoreLevelAnalytics()) CacheLoadedLevelInfo(*level, level->LevelTag);
}

// Replaces the copy in memory and the stored one together, so that both agree. The screens are one
// more than the camera's waypoints: none make 1 screen, 3 make 4.
void AnalyticsManager::CacheLoadedLevelInfo(const records::CoreLevelAnalyticsData& data, const std::string& levelTag) {
    m_currentLevelInfo = {.LevelPath = GetLastLoadedLevelPath(),
                          .LevelTag = levelTag,
                          .LevelVersion = data.LevelVersion,
                          .DifficultyLabel = data.AnalyticsDifficultyLabel,
                          .ScreenAmount = data.CameraWaypointsCount + 1,
                          .DifficultyTarget = data.DifficultyTarget};
    DeviceSettings::SetText(CURRENT_LEVEL_INFO_PREFS_KEY, JsonHelper::Serialize(*m_currentLevelInfo));
}

static void InstallAnalytics(Container& c) {
    c.Single<PlayerState>();
    c.Single<AnalyticsManager, contracts::IAnalyticsManager, contracts::ILevelStartAnalytics>();
}

INSTALLER("App", InstallAnalytics);

}  // namespace game::analytics
