// What live events contribute to the play popup.
#pragma once
#include "framework/ui/popups/IPopup.h"
#include "shared/Forward.h"

namespace game::contracts {

class IPlayPopupSuperBombIndicator {  // The badge of the super-bomb event.
public:
    virtual ~IPlayPopupSuperBombIndicator() = default;
    virtual void Setup(const Ref<IEvent>& ev, bool isCurrentEvent) = 0;
    virtual void EventButtonClicked() = 0;
};

}  // namespace game::contracts
