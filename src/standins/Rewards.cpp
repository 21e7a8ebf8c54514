// Rewards are claimed from the inventory; daily rewards, the inbox and the shop are closed.
#include "foundation/records/Rewards.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Assets.h"
#include "foundation/records/RewardDisplay.h"
#include "framework/runtime/StartUp.h"
#include "shared/bases/PrePurchasePopupModelBase.h"
#include "shared/bases/RewardManagerBase.h"
#include "shared/contracts/IRewardScreens.h"
#include "shared/contracts/IShop.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class Rewards : public bases::RewardManagerBase, public runtime::IInitializableWithInit {
public:
    void Init() override { m_isInit = true; }
};

class DailyRewards : public Object, public IDailyRewardsController, public IInboxManager {
public:
    UserData GetUserData() override { return {}; }

    bool WouldShowDailyRewards() override { return false; }

    void ShowDailyRewards(Action<bool> onComplete) override {
        if (onComplete) onComplete(false);
    }

    int LivesCount() override { return 0; }
};

class Trophies : public Object, public IFlyingTrophiesSpawner {  // arrive without a flight
public:
    Task<> SpawnFliersAsync(Ref<records::TrophiesSpawnerData> data, CancelToken, bool) override {
        for (int i = 0; i < data->Count; ++i) {
            if (data->OnTrophyCreated) data->OnTrophyCreated();
            if (data->OnTrophyReachedTarget) data->OnTrophyReachedTarget();
        }
        return CompletedTask();
    }

    void ClearSpawnedFliers() override {}
};

class Shop : public Object, public IOfferManager, public IShopSpriteMapping, public IPrePurchasePopupForCore {
public:
    std::vector<Ref<parameters::Offer>> ActiveOffers() override { return {}; }

    void CloseAllOfferPopups() override {}

    void BlockOfferInput() override {}

    void UnblockOfferInput() override {}

    Ref<Sprite> GetPowerUpShopSprite(const std::string& itemId) override {
        static const std::map<std::string, std::string> ICONS{{"CherryBomb", "cherry_bomb"},
                                                              {"Hammer", "hammer"},
                                                              {"Shuffle", "shuffle"},
                                                              {"ColourRemoval", "colour_removal"}};
        auto icon = ICONS.find(itemId);
        return icon == ICONS.end() ? nullptr : Assets::Get<Sprite>("art/icons/" + icon->second);
    }

    Ref<Sprite> GetPreLevelBoosterSprite(const std::string&) override { return nullptr; }

    Ref<Sprite> GetItemSprite(const Ref<records::IRewardItem>&) override { return nullptr; }

    Ref<Sprite> GetItemSprite(const records::InventoryItemStacked&) override { return nullptr; }

    Ref<Sprite> GetItemSprite(const std::string&, const std::string&, int, bool) override { return nullptr; }

    Ref<IPopup> Popup() override { return nullptr; }
};

using Confirmations = Factory<IPrePurchasePopupForCore, Ref<bases::PrePurchasePopupModelBase>>;

Ref<IPrePurchasePopupForCore> Decline(Ref<bases::PrePurchasePopupModelBase> purchase) {
    purchase->OnConfirmation(false);
    return New<Shop>();
}

void InstallRewards(Container& c) {
    c.Single<Rewards, bases::RewardManagerBase, IRewardManager>();
    c.Single<DailyRewards, IDailyRewardsController, IInboxManager>();
    c.Single<Trophies, IFlyingTrophiesSpawner>();
    c.Instance(Confirmations::Make(&Decline));
    c.Single<Shop, IOfferManager, IShopSpriteMapping, IPrePurchasePopupForCore>();
}

STAND_IN(InstallRewards);
START_UP(5, IRewardManager);

}  // namespace
}  // namespace game::standins
