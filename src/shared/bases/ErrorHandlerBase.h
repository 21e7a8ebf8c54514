// ErrorHandlerBase: hears of a disk that takes no more and of a network that does not answer; the game's handler tells
// the player.   Signals::Send(ErrorHandlerBase::NetworkError(Action<>(this, &Login::Retry)));
#pragma once
#include "foundation/signals/Payloads.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::bases {

class ErrorHandlerBase : public runtime::SceneBehaviour {
public:
    struct DiskError {
        bool IsFull = true;  // Otherwise the game has no right to write.
    };

    // The action runs when the player has closed the popup.
    struct NetworkError : signals::ActionSignal {
        using ActionSignal::ActionSignal;
    };

    void Init();
    void OnDestroyed() override;

    bool ShowingError() const { return ShowingDiskError || ShowingNetworkError; }

    bool ShowingDiskError = false, ShowingNetworkError = false;

    virtual void OnDiskError(DiskError&) {}

    virtual void OnNetworkError(NetworkError&) {}
};

}  // namespace game::bases
