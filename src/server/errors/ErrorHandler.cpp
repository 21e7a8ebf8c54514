// ErrorHandler turns the signals of a disk error and a network error into popups.
#include "engine/core/Game.h"
#include "framework/ui/popups/PopupHost.h"
#include "server/errors/NetworkErrorPopup.h"
#include "shared/bases/ErrorHandlerBase.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/ui/popups/MessagePopups.h"

namespace game::errors {

class ErrorHandler : public bases::ErrorHandlerBase {
public:
    void OnDiskError(DiskError& error) override {
        // A login ends the level that runs, which costs a life and the win streak.
        Action<> tryAgain = [prefs = Ref<contracts::IUserPrefs>(m_userPrefs),
                             core = Ref<contracts::ICoreManager>(m_coreManager)] {
            if (core->IsLevelRunning())
                prefs->Save();
            else
                bases::GameLoaderBase::LoaderInstance()->ReLogin(/*delay=*/0);
        };
        auto popup = Show<ui::DiskErrorPopup>(&ErrorHandler::ShowingDiskError, error.IsFull ? tryAgain : Action<>());
        popup->SetContent({{"message", error.IsFull ? "ERRORS/diskError" : "ERRORS/saveError"},
                           {"button", error.IsFull ? "QVMR_POPUPS/tryAgain" : "QVMR_POPUPS/ok"}});
    }

    void OnNetworkError(NetworkError& data) override {
        Show<NetworkErrorPopup>(&ErrorHandler::ShowingNetworkError, data.Action);
    }

private:
    // The first close action clears the flag, so of several errors in one popup only the first is retried.
    template <class Popup> Ref<Popup> Show(bool ErrorHandlerBase::* isShowing, Action<> retry) {
        this->*isShowing = true;
        auto popup = ui::PopupHost::GetOpenedPopup<Popup>(/*showIfNotOpen=*/true);
        popup->OnCloseActions().push_back([self = Ref<ErrorHandler>(this), isShowing, retry] {
            if (!self) return;
            bool retries = retry && self->ShowingError();
            (*self).*isShowing = false;
            if (retries) retry();
        });
        return popup;
    }

    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::ICoreManager> m_coreManager;
};

COMPONENT(ErrorHandler);

}  // namespace game::errors
