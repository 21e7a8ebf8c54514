#include "events/kinds/album/ChestPurchases.h"

#include "events/kinds/album/AlbumOperations.h"
#include "events/kinds/album/NimbraAlbumDataProvider.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IRewardManager.h"

namespace game::events::album {

using progression::NimbraAlbumBundleIds;
using records::InventoryItemBundleSourceType;
using records::NimbraAlbumChestTier;
using Chest = progression::NimbraAlbumChestTierDefinition;

static void InstallChestPurchases(Container& c) {
    c.Single<NimbraAlbumChestPurchaseService, INimbraAlbumChestPurchases>();
}

INSTALLER("App", InstallChestPurchases);

const Chest* NimbraAlbumChestPurchaseService::FindChest(NimbraAlbumChestTier tier) {
    auto rules = m_dataProvider->GetRulesData();  // The data provider keeps them.
    return rules ? rules->FindChest(tier) : nullptr;
}

ChestPurchaseResult NimbraAlbumChestPurchaseService::PurchaseChest(const Ref<NimbraAlbumEvent>& evt,
                                                                   NimbraAlbumChestTier tier) {
    auto* chest = FindChest(tier);
    if (!chest) return ChestPurchaseResult::UnknownChestTier;
    auto state = m_albums->StateOf(*evt);
    if (state.StarBalance < chest->StarCost) return ChestPurchaseResult::InsufficientBalance;
    auto bundleId = NimbraAlbumBundleIds::ChestReward(evt->Id(), tier, state.ChestPurchaseCounter + 1);
    if (!m_albums->BeginChestPurchase(*evt, chest->StarCost, bundleId, tier))
        return m_albums->GetStarBalance(*evt) < chest->StarCost ? ChestPurchaseResult::BalanceMismatch
                                                                : ChestPurchaseResult::SpendStarsFailed;
    m_sessionBundleIds.insert(bundleId);
    Finish(*evt, *chest, bundleId);
    return ChestPurchaseResult::Success;
}

void NimbraAlbumChestPurchaseService::Finish(const NimbraAlbumEvent& evt, const Chest& chest,
                                             const std::string& bundleId) {
    auto operation = New<NimbraAlbumPurchaseChestOperation>();
    operation->bundleId = bundleId;
    operation->eventId = evt.Id();
    operation->chestTier = static_cast<int>(chest.Tier);
    operation->items = chest.Rewards;
    m_clientOperations->ApplyOperation(operation);
    m_albums->ClearCrashRecoveryFlag(evt, NimbraAlbumCrashRecoveryType::Chest);
}

// The stars were spent already.
void NimbraAlbumChestPurchaseService::ResumePendingChestPurchase(const Ref<NimbraAlbumEvent>& evt) {
    auto state = m_albums->StateOf(*evt);
    if (state.PendingCrashRecovery() != NimbraAlbumCrashRecoveryType::Chest) return;
    auto* chest = FindChest(static_cast<NimbraAlbumChestTier>(state.PendingChestTier));
    if (chest && state.PendingChestBundleId && !state.PendingChestBundleId->empty())
        Finish(*evt, *chest, *state.PendingChestBundleId);
    else
        m_albums->ClearCrashRecoveryFlag(*evt, NimbraAlbumCrashRecoveryType::Chest);
}

Task<> NimbraAlbumChestPurchaseService::ClaimUnclaimedChestBundlesAsync(CancelToken ct) {
    std::vector<std::string> ids;
    for (auto& bundle : m_rewardManager->GetExistingRewardBundles(InventoryItemBundleSourceType::NimbraAlbum))
        if (NimbraAlbumBundleIds::IsChestReward(bundle->Id) && !m_sessionBundleIds.contains(bundle->Id))
            ids.push_back(bundle->Id);
    for (auto& id : ids)
        if (auto claim = m_rewardManager->ClaimReward(id, /*flagEventClaimed=*/false))
            co_await claim->WaitForEnvelopeRevealCompletion(ct);
}

}  // namespace game::events::album
