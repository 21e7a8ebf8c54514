// The play popup of the peak. If there is no level to play, it asks the server once more, and then says why not.
#pragma once
#include "shared/ui/popups/PlayLevelPopup.h"

namespace game::contracts {
class IOsprinServices;
}

namespace game::server {
class ClientOperationManager;
}

namespace game::events::peak {

class NimbraPeakPlayPopup : public ui::PlayLevelPopup {
public:
    void SetContentState(ContentState state) override;

protected:
    void SetInitialGoalState() override;

    void SendLoadLevelEvent() override;

private:
    void LoadLevelOrRefresh(bool mayRefresh);
    Task<> CloseWithErrorAsync();

    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<contracts::IOsprinServices> m_osprinServices;
};

}  // namespace game::events::peak
