// The device's events: the back key, pause, focus and quit.
#pragma once
#include "engine/core/Ref.h"

namespace game::signals {
template <class... A> class IObservableFromEvent;
}

namespace game::contracts {

class IHardwareEventsObservable {
public:
    virtual ~IHardwareEventsObservable() = default;
    virtual Ref<signals::IObservableFromEvent<>> OnBackButtonClick() = 0;
    // Passes true when the game goes to the background.
    virtual Ref<signals::IObservableFromEvent<bool>> OnAppPause() = 0;
    virtual Ref<signals::IObservableFromEvent<bool>> OnAppFocus() = 0;  // Passes true when the game gains the focus.
    virtual Ref<signals::IObservableFromEvent<>> OnAppQuit() = 0;
};

}  // namespace game::contracts
