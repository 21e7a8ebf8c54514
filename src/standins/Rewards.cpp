// Daily rewards and the inbox are closed.
#include "foundation/records/Rewards.h"
#include "shared/contracts/IRewardScreens.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class DailyRewards : public Object, public IDailyRewardsController, public IInboxManager {
public:
    UserData GetUserData() override { return {}; }

    bool WouldShowDailyRewards() override { return false; }

    void ShowDailyRewards(Action<bool> onComplete) override {
        if (onComplete) onComplete(false);
    }

    int LivesCount() override { return 0; }

    Actions<>& OnInboxUpdated() override { return m_onInboxUpdated; }

private:
    Actions<> m_onInboxUpdated;
};

void InstallRewards(Container& c) { c.Single<DailyRewards, IDailyRewardsController, IInboxManager>(); }

STAND_IN(InstallRewards);

}  // namespace
}  // namespace game::standins
