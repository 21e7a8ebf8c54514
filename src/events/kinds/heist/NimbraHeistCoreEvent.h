// Tells the heist how levels end, and shows its popup between a level and what follows.
#pragma once
#include "shared/Forward.h"
#include "shared/bases/CoreEventBase.h"
#include "shared/contracts/ILevelEndPopup.h"

namespace game::events {
class EventInMemoryCache;
class EventManager;
class EventPopupService;
}  // namespace game::events

namespace game::events::heist {

class NimbraHeistEvent;
class NimbraHeistEventManager;

class NimbraHeistCoreEvent : public bases::CoreEventBase, public contracts::ILevelEndPopup {
public:
    void Init() override;
    void Reset() override;

    Ref<NimbraHeistEvent> CurrentEvent();  // An ended one comes before a running one.

    bool ShouldShowLossAversion();  // Whether the level that is being played puts progress at risk.

    Ref<contracts::IEvent> LevelEndEvent() override;
    bool NeedsLevelCompleteInteraction() override;

    bool ShouldShowPopupAfterFailure() override { return m_showLosingAfterLossAversion; }

    void ShowEventPopup(Action<bool> onComplete) override;

    // --- for the popup
    void SaveCrossroadChoice(const std::string& eventId, int choice);
    void SendEventActionAnalytics(const std::string& eventId, const std::string& actionName);

private:
    void OnLevelLoaded();
    void OnLevelUnloaded();
    void OnLevelCompleted(contracts::LevelCompleted&);
    void OnLevelFailed(contracts::LevelFailed& level);
    Ref<NimbraHeistEvent> PlayedEvent();

    std::string m_playedEventId;  // The event that ran when the level was loaded, or "".
    bool m_showLosingAfterLossAversion = false;
    Inject<NimbraHeistEventManager> m_manager;
    Inject<EventManager> m_hub;
    Inject<EventPopupService> m_eventPopupService;
};

}  // namespace game::events::heist
