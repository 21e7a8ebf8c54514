// What the player sees before the treasure and after it.
#pragma once
#include "events/hub/EventEndStrategy.h"

namespace game::events::hideaway {

// Claims all that the event still owes, and takes it off the home screen.
void EndHideaway(const Ref<EventManager>& hub, const std::string& eventId);

// While there are hammers to use or chests to claim, the player goes on in the treasure's own popup, which ends it.
class HiddenObjectsEndStrategy : public DefaultEventEndStrategy {
public:
    using DefaultEventEndStrategy::DefaultEventEndStrategy;

    Ref<ui::Popup> OnEventEnd(const Parameters& analytics, Action<bool>& onClose) override;
};

}  // namespace game::events::hideaway
