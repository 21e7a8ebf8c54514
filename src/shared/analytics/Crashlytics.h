// What the game adds to a crash report: who played, which level, and what the player did last.
#pragma once
#include <deque>

#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/contracts/IPlatformServices.h"

namespace game::contracts {
class ICrashlyticsIntegration;
}

namespace game::analytics {

// Empty values are never set.
class CrashlyticsKeys : public Object {
public:
    void SetUserId(const std::string& userId);
    void SetCustomKeys(const std::string& levelName, const std::string& levelVersion, const std::string& levelTag);
    void SetCustomKeyIfNotEmptyOrNull(const std::string& key, const std::string& value);

private:
    Inject<contracts::ICrashlyticsIntegration> m_crashlytics;
};

// Keeps the latest actions in one custom key. An entry looks like "14:03:27 Popup:PausePopup".
class CrashlyticsPlayerHistory : public Object, public contracts::ICrashlyticsPlayerHistory {
public:
    static constexpr const char* CrashlyticsKeyName = "PlayerHistory";
    static constexpr const char *CategoryScene = "Scene", *CategoryPopup = "Popup", *CategoryEvent = "Evt";
    static constexpr std::size_t BufferCapacity = 15;

    void RecordAction(const std::string& category, const std::string& name) override;
    void RecordAnalyticsEvent(const std::string& eventName) override;  // Only a few important events are kept.
    std::string GetHistory() const;

    void Clear() { m_history.clear(); }

private:
    Inject<contracts::ICrashlyticsIntegration> m_crashlytics;
    std::deque<std::string> m_history;  // The oldest comes first.
};

// Records loaded scenes and opened popups in the history.
class CrashlyticsPlayerHistoryBridge : public Object, public IInitialize, public IDisposable {
public:
    void Initialize() override;
    void Dispose() override;

private:
    void OnSceneLoaded(const SceneLoaded& loaded);
    void TrySubscribeToPopupHost();
    void OnPopupOpened(const Ref<ui::Popup>& popup);

    Inject<contracts::ICrashlyticsPlayerHistory> m_history;
    Token m_sceneSubscription, m_popupSubscription;
    bool m_isPopupHostSubscribed = false;
};

}  // namespace game::analytics
