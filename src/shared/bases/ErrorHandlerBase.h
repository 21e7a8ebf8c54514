// ErrorHandlerBase: hears of a disk that takes no more and of a network that does not answer; the game's handler tells
// the player.   Signals::Send(ErrorHandlerBase::NetworkError(Action<>(this, &Login::Retry)));
#pragma once
#include "foundation/signals/Payloads.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::bases {

class ErrorHandlerBase : public runtime::SceneBehaviour {
public:
    // The action runs when the player has closed the popup.
    struct DiskError : signals::ActionSignal {
        using ActionSignal::ActionSignal;
    };

    struct NetworkError : signals::ActionSignal {
        using ActionSignal::ActionSignal;
    };

    void Init();
    void OnDestroyed() override;

    bool ShowingError() const { return ShowingDiskError || ShowingNetworkError; }

    bool ShowingDiskError = false, ShowingNetworkError = false;

    virtual void OnDiskError() {}

    virtual void OnNetworkError(NetworkError&) {}
};

}  // namespace game::bases
