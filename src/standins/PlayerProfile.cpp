// A player without a name of their own, without medals, friends or accounts.
#include "foundation/records/Players.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/contracts/ISocial.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class PlayerProfile : public Object, public IPlayerProfile {
public:
    bool HasServerSetPlayerName() override { return false; }
    std::string GetPlayerName() override { return "Player"; }
    int GetPlayerAvatar() override { return 1; }
    bool IsUnlocked(UnlockType, int) override { return false; }
    const records::PlayerMedalContainer& GetEventMedals() override { return m_medals; }
    void AddEventMedal(records::MedalTypes medal, int count) override { m_medals.AddMedal(medal, count); }
    std::vector<int> GetUnlockedAvatars() override { return {}; }
    int GetUnlockedAvatarsAmount() override { return 0; }
    const records::ExpertModePlayerData& GetExpertModeData() override { return m_expertMode; }

private:
    records::PlayerMedalContainer m_medals;
    records::ExpertModePlayerData m_expertMode;
};

class UserData : public Object, public IUserData {
public:
    std::string GetString(const std::string& key) override { return m_values[key]; }
    void Delete(const std::string& key) override { m_values.erase(key); }
    void Set(const std::string& key, const std::string& value) override { m_values[key] = value; }

private:
    std::map<std::string, std::string> m_values;
};

class Networks : public Object,
                 public ICorvaneAccountController,
                 public ISocialConnectManagerBase,
                 public IFBNetwork,
                 public ITeamManager {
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
    Routine UpdateFriends() override { co_return; }
    Routine Login(std::string) override { co_return; }

    Actions<>& RaiseTeamUpdated() override { return m_onTeamUpdated; }
    Actions<>& RaiseTeamChanged() override { return m_onTeamChanged; }
    std::string OwnTag() override { return ""; }
    Ref<records::Team> MyTeam() override { return nullptr; }
    bool HasTeam() override { return false; }

private:
    Actions<> m_onTeamUpdated, m_onTeamChanged;
};

void InstallPlayerProfile(Container& c) {
    c.Single<PlayerProfile, IPlayerProfile>();
    c.Single<UserData, IUserData>();
    c.Single<Networks, ICorvaneAccountController, ISocialConnectManagerBase, IFBNetwork, ITeamManager>();
}
STAND_IN(InstallPlayerProfile);

}  // namespace
}  // namespace game::standins
