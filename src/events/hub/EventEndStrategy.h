// What the player sees of an event that has ended. By default, it is the ended popup of the event's configuration. A
// kind that shows more returns a strategy of its own from EventRules::MakeEndStrategy:
//   class FinaleEnd : public DefaultEventEndStrategy {
//       Ref<ui::Popup> OnEventEnd(const Parameters& analytics, Action<bool>& onClose) override {
//           PlayAsync(Ref(this), std::move(onClose)).Forget();
//           return nullptr;
//       }
//   };
//   Ref<EventEndStrategyBase> MakeEndStrategy(const Ref<Event>& ev) override {
//       return m_container->Create<FinaleEnd>(ev->Id());
//   }
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"

namespace game::events {

class EventManager;

class EventEndStrategyBase : public Object {
public:
    using Parameters = contracts::Parameters;

    // Returns the popup, which the caller sets up and claims through, or null if nothing is shown.
    // A longer end moves onClose out, returns null, and calls it on every path once all has been shown: the home screen
    // waits for it. It must hold a reference to this object meanwhile.
    virtual Ref<ui::Popup> OnEventEnd(const Parameters& analytics, Action<bool>& onClose) = 0;
};

class DefaultEventEndStrategy : public EventEndStrategyBase {
public:
    explicit DefaultEventEndStrategy(std::string eventId) : m_eventId(std::move(eventId)) {}

    Ref<ui::Popup> OnEventEnd(const Parameters& analytics, Action<bool>& onClose) override;

protected:
    const std::string m_eventId;
    Inject<EventManager> m_eventManager;
    Inject<contracts::IPopupService> m_popupService;
};

}  // namespace game::events
