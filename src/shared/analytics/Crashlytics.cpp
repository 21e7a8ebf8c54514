/*
 * Adds context to crash reports: a user id, level keys and a short trail of recent player actions.
 * The bridge listens for loaded scenes and opened popups and passes them to the history, which
 * trims itself and rewrites one custom key after each new entry. Analytics events reach the same
 * history through a separate entry point that filters them by name. Initialize must run before
 * scenes are recorded, and popups are recorded only once a scene load has found a popup host.
 */
#include "shared/analytics/Crashlytics.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/analytics/AnalyticsText.h"
#include "shared/contracts/IAnalyticsSources.h"
#include "shared/parameters/BuildConfig.h"

namespace game::analytics {

void CrashlyticsKeys::SetUserId(const std::string& userId) {
    if (!userId.empty()) m_crashlytics->SetUserId(userId);
}

void CrashlyticsKeys::SetCustomKeys(const std::string& levelName, const std::string& levelVersion,
                                    const std::string& levelTag) {
    // The environment comes from the build configuration, the other values from the caller. An
    // empty argument makes no call, so its key is left untouched rather than cleared.
    SetCustomKeyIfNotEmptyOrNull("Environment", parameters::BuildConfig::Environment);
    SetCustomKeyIfNotEmptyOrNull("LevelName", levelName);
    SetCustomKeyIfNotEmptyOrNull("LevelVersion", levelVersion);
    SetCustomKeyIfNotEmptyOrNull("LevelTag", levelTag);
}

void CrashlyticsKeys::SetCustomKeyIfNotEmptyOrNull(const std::string& key, const std::string& value) {
    if (!value.empty()) m_crashlytics->SetCustomKey(key, value);
}

void CrashlyticsPlayerHistory::RecordAction(const std::string& category, const std::string& name) {
    if (category.empty() || name.empty()) return;
    // Dropping the oldest entry before adding keeps the size at 15 or less: with 15 entries, the
    // first goes and the new one becomes the fifteenth.
    if (m_history.size() == BufferCapacity) m_history.pop_front();
    std::string now = Text(data::DateTime::UtcNow());
    // Keeps only what follows the 'T' of the time text. Without a 'T', find gives npos, npos + 1
    // wraps to 0, and the whole text is kept.
    m_history.push_back(now.substr(now.find('T') + 1) + " " + category + ":" + name);
    m_crashlytics->SetCustomKey(CrashlyticsKeyName, GetHistory());
}

void CrashlyticsPlayerHistory::RecordAnalyticsEvent(const std::string& eventName) {
    static constexpr std::array ALLOW_LIST = {"level_start",  "level_summary", "iap",
                                              "offer_opened", "ad_start",      "ad_complete"};
    // The names are compared by content with the std::string, so a match must be exact, including
    // case.
    if (std::ranges::count(ALLOW_LIST, eventName) > 0) RecordAction(CategoryEvent, eventName);
}

std::string CrashlyticsPlayerHistory::GetHistory() const { return fmt::format("{}", fmt::join(m_history, " | ")); }

void CrashlyticsPlayerHistoryBridge::Initialize() {
    // Ends an earlier subscription first, so that a repeated Initialize does not record each scene
    // twice.
    m_sceneSubscription.Dispose();
    m_sceneSubscription = Signals::Connect<SceneLoaded>(this, &CrashlyticsPlayerHistoryBridge::OnSceneLoaded);
}

void CrashlyticsPlayerHistoryBridge::Dispose() {
    m_sceneSubscription.Dispose();
    m_popupSubscription.Dispose();
    // Without this reset, a later Initialize would never subscribe to popups again.
    m_isPopupHostSubscribed = false;
}

void CrashlyticsPlayerHistoryBridge::OnSceneLoaded(const SceneLoaded& loaded) {
    m_history->RecordAction(CrashlyticsPlayerHistory::CategoryScene, loaded.scene->Name());
    TrySubscribeToPopupHost();
}

void CrashlyticsPlayerHistoryBridge::TrySubscribeToPopupHost() {
    // The host may not exist yet when a scene loads, so this is tried again after each scene load
    // until it succeeds once.
    if (m_isPopupHostSubscribed || !ui::PopupHost::HasInstance()) return;
    m_isPopupHostSubscribed = true;
    m_popupSubscription =
        ui::PopupHost::Instance()->OnPopupOpened().Add(this, &CrashlyticsPlayerHistoryBridge::OnPopupOpened);
}

void CrashlyticsPlayerHistoryBridge::OnPopupOpened(const Ref<ui::Popup>& popup) {
    if (popup) m_history->RecordAction(CrashlyticsPlayerHistory::CategoryPopup, popup->Class().Name());
}

static void InstallCrashlytics(Container& c) {
    c.Single<CrashlyticsKeys>();
    // The interface is named here because the bridge injects ICrashlyticsPlayerHistory, not the
    // concrete class.
    c.Single<CrashlyticsPlayerHistory, contracts::ICrashlyticsPlayerHistory>();
    c.Single<CrashlyticsPlayerHistoryBridge>();
}

INSTALLER("App", InstallCrashlytics);

}  // namespace game::analytics
