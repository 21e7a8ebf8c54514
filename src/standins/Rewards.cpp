// Daily rewards, the inbox and the shop are closed.
#include "foundation/records/Rewards.h"
#include "shared/contracts/IRewardScreens.h"
#include "shared/contracts/IShop.h"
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

class Shop : public Object, public IOfferManager {
public:
    std::vector<Ref<parameters::Offer>> ActiveOffers() override { return {}; }

    void CloseAllOfferPopups() override {}

    void BlockOfferInput() override {}

    void UnblockOfferInput() override {}
};

void InstallRewards(Container& c) {
    c.Single<DailyRewards, IDailyRewardsController, IInboxManager>();
    c.Single<Shop, IOfferManager>();
}

STAND_IN(InstallRewards);

}  // namespace
}  // namespace game::standins
