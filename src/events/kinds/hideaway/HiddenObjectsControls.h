// The developers' buttons in the treasure's main screen. They are bound only in their builds.
#pragma once
#include "events/kinds/hideaway/HiddenObjectsEvent.h"

namespace game::events::hideaway {

class IHiddenObjectsControls {
public:
    virtual ~IHiddenObjectsControls() = default;

    // They change the state that the screen works on, and then call back.
    virtual void Setup(const Ref<Entity>& popup, const Ref<HiddenObjectsEventState>& state, Action<> onChanged) = 0;
};

}  // namespace game::events::hideaway
