// Buys chests for stars. A purchase that a stop of the game has interrupted is finished at the next start.
#pragma once
#include <set>

#include "events/kinds/album/AlbumContracts.h"
#include "events/kinds/album/NimbraAlbumEvent.h"
#include "shared/Forward.h"

namespace game::server {
class ClientOperationManager;
}

namespace game::events::album {

class NimbraAlbumDataProvider;

ENUM(ChestPurchaseResult, Success, InsufficientBalance, UnknownChestTier, InvalidEvent, SpendStarsFailed,
     BalanceMismatch)

class NimbraAlbumChestPurchaseService : public Object, public INimbraAlbumChestPurchases {
public:
    // Makes the bundle of the chest, whose id is then that of the album's last purchase. The buyer claims it.
    ChestPurchaseResult PurchaseChest(const Ref<NimbraAlbumEvent>& evt, records::NimbraAlbumChestTier tier);
    void ResumePendingChestPurchase(const Ref<NimbraAlbumEvent>& evt) override;
    Task<> ClaimUnclaimedChestBundlesAsync(CancelToken ct) override;

private:
    void Finish(const NimbraAlbumEvent& evt, const progression::NimbraAlbumChestTierDefinition& chest,
                const std::string& bundleId);
    const progression::NimbraAlbumChestTierDefinition* FindChest(records::NimbraAlbumChestTier tier);

    std::set<std::string> m_sessionBundleIds;  // The chests bought since the start. Their screen claims them.
    Inject<NimbraAlbumEventManager> m_albums;
    Inject<NimbraAlbumDataProvider> m_dataProvider;
    Inject<server::ClientOperationManager> m_clientOperations;
    Inject<contracts::IRewardManager> m_rewardManager;
};

}  // namespace game::events::album
