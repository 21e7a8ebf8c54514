// Notices of the device to the application: the back key, pause, focus and quit.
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
    virtual Ref<signals::IObservableFromEvent<bool>> OnAppPause() = 0;  // true when it goes to the background
    virtual Ref<signals::IObservableFromEvent<bool>> OnAppFocus() = 0;  // true when it has it
    virtual Ref<signals::IObservableFromEvent<>> OnAppQuit() = 0;
};

}  // namespace game::contracts
