// The play popup of the peak. If there is no level to play, it asks the server and waits for a
// running download, and then says why not.
#pragma once
#include "shared/Forward.h"
#include "shared/ui/popups/PlayLevelPopup.h"

namespace game::server {
class ClientOperationManager;
}

namespace game::shell {
class IPlayScreenPeak;
}

namespace game::events::peak {

class NimbraPeakPlayPopup : public ui::PlayLevelPopup {
public:
    void SetContentState(ContentState state) override;

protected:
    void SetInitialGoalState() override;

    void SendLoadLevelEvent() override;

private:
    bool IsOffline() const;
    bool TryLoadLevel();
    Task<> LoadAfterDownloadAsync();
    Task<> CloseWithErrorAsync();
    std::string DescribeMissingLevel();

    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<shell::IPlayScreenPeak> m_peak;
};

}  // namespace game::events::peak
