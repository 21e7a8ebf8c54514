// Tells the river rush how levels end, and shows the river between a level and what follows.
#pragma once
#include "shared/Forward.h"
#include "shared/bases/CoreEventBase.h"
#include "shared/contracts/ILevelEndPopup.h"

namespace game::events {
class EventManager;
}

namespace game::events::riverrush {

class ReverOzuzEvent;
class ReverOzuzEventManager;

class ReverOzuzCoreEvent : public bases::CoreEventBase, public contracts::ILevelEndPopup {
public:
    void Init() override;
    void Reset() override;

    Ref<contracts::IEvent> LevelEndEvent() override;
    bool NeedsLevelCompleteInteraction() override;

    bool ShouldShowPopupAfterFailure() override { return m_hasFallen; }

    void ShowEventPopup(Action<bool> onComplete) override;

    // --- for the popup
    void FailEventRound();  // The player has reached the top too late.
    void SendEventActionAnalytics(const std::string& eventId, const std::string& actionName, int itemId);

private:
    Ref<ReverOzuzEvent> CurrentEvent();
    void OnLevelCompleted(contracts::LevelCompleted& level);
    void OnLevelFailed(contracts::LevelFailed& level);

    bool m_hasFallen = false;  // The last level cost the player the attempt.
    Inject<ReverOzuzEventManager> m_manager;
    Inject<EventManager> m_hub;
    Inject<contracts::IEventPopupService> m_eventPopupService;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
};

}  // namespace game::events::riverrush
