// Opens the popup that fits an event's phase, and records that the player has seen the event.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/contracts/IEventScreens.h"

namespace game::contracts {
enum class EventPopupType : int;
}  // namespace game::contracts

namespace game::events {

class EventConfiguration;
class EventManager;
class EventManagerMapping;
class EventRewardService;

class IOnGoingPopupTemplateProvider {  // A feature binds one to replace the popup of some running events.
public:
    virtual ~IOnGoingPopupTemplateProvider() = default;
    virtual Ref<Entity> GetOnGoingPopupTemplate(const Ref<Event>& ev) = 0;  // Null leaves the choice to others.
};

// Whoever waits for the popup's end goes on once `next`, which shows another popup, has called back.
void LeadOn(ui::Popup& popup, Action<const Action<bool>&> next);

class EventPopupService : public Object, public contracts::IEventPopupService {
public:
    using Parameters = contracts::Parameters;

    void ShowEventPopup(Event ev, Action<bool> onComplete, const Parameters& analytics) override;
    Ref<ui::IPopup> ShowJoinPopup(Event ev, Action<bool> onDone, const Parameters& analytics) override;
    bool RequiresPopupVisualization(Event ev) override;
    bool IsAnyEventPopupOpen() override;
    bool RequiresTutorialPopup(Event ev) override;
    void ShowTutorialPopup(Event ev, const Ref<Entity>& target, BadgePosition position) override;

private:
    void ShowOngoingPopup(Event ev, Action<bool> onClose, const Parameters& analytics);
    void ShowEndedPopup(Event ev, Action<bool> onClose, const Parameters& analytics);
    Ref<ui::Popup> ShowSharedPopup(contracts::EventPopupType type, const Parameters& analytics);
    Ref<ui::Popup> ShowTemplate(const Ref<Entity>& original, const Parameters& analytics);
    Ref<Entity> JoinTemplate(Event ev, const EventConfiguration& config);
    Ref<Entity> OnGoingTemplate(Event ev, const EventConfiguration& config);
    bool IsEventPopupOpen(Event ev);
    void MarkSeen(Event ev);

    Inject<Container> m_container;
    Inject<EventManager> m_eventManager;
    Inject<EventManagerMapping> m_managerMapping;
    Inject<EventRewardService> m_eventRewardService;
    Inject<contracts::IPopupService> m_popupService;
};

}  // namespace game::events
