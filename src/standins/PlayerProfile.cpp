// A player without a name of their own, without medals, friends or accounts.
#include "framework/runtime/StartUp.h"
#include "shared/bases/PlayerProfileBase.h"
#include "shared/bases/TeamManagerBase.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class PlayerProfile : public bases::PlayerProfileBase, public runtime::IInitializableWithInit {
public:
    void Init() override { m_isInit = true; }

    bool HasServerSetPlayerName() override { return false; }

    std::string GetPlayerName() override { return "Player"; }

    std::string GetPlayerTag() override { return ""; }

    int GetPlayerAvatar() override { return 1; }

    std::vector<int> GetUnlockedAvatars() override { return {}; }

    int GetUnlockedAvatarsAmount() override { return 0; }
};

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

void InstallPlayerProfile(Container& c) {
    c.Single<PlayerProfile, bases::PlayerProfileBase, IPlayerProfile>();
    c.Single<bases::TeamManagerBase, ITeamManager>();
    c.Single<Networks, ICorvaneAccountController, ISocialConnectManagerBase>();
}

STAND_IN(InstallPlayerProfile);
START_UP(7, bases::PlayerProfileBase);

}  // namespace
}  // namespace game::standins
