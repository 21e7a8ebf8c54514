// A player without accounts or friends.
#include "shared/contracts/ISocial.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class Networks : public Object, public ICorvaneAccountController, public ISocialConnectManagerBase {
public:
    bool HasLoggedInBeforeOnThisDeviceWithThisPlayer() override { return false; }

    bool IsLoggedIn() override { return false; }

    bool IsHalvexEnabled() override { return false; }

    bool IsHalvexEnabledInMeta() override { return false; }

    bool IsHalvexShopButtonEnabled() override { return false; }

    void OpenHalvex(const std::string&, const std::string&) override {}

    void ConnectToCorvaneAccount() override {}

    int GetRewardAmount() override { return 0; }

    bool IsAnyNetworkConnected() override { return false; }

    std::vector<NetworkProvider> ConnectedNetworks() override { return {}; }

    bool IsNetworkProviderDisabled(NetworkProvider) override { return true; }

    bool IsNetworkConnected(NetworkProvider) override { return false; }

    bool IsEligible() override { return false; }

    bool IsChinaModeEnabled() override { return false; }
};

void InstallNetworks(Container& c) { c.Single<Networks, ICorvaneAccountController, ISocialConnectManagerBase>(); }

STAND_IN(InstallNetworks);

}  // namespace
}  // namespace game::standins
