#include "events/kinds/album/AlbumClaims.h"

#include "events/kinds/album/AlbumSignals.h"
#include "events/kinds/album/NimbraAlbumDataProvider.h"
#include "shared/contracts/IRewardManager.h"

namespace game::events::album {

using progression::NimbraAlbumBundleIds;
using progression::NimbraAlbumTierRules;
using Recovery = NimbraAlbumCrashRecoveryType;

static void InstallAlbumClaims(Container& c) { c.Single<AlbumClaimer>(); }

INSTALLER("App", InstallAlbumClaims);

Task<> AlbumClaim::WaitForEnvelopesAsync(CancelToken ct) const {
    return Reward ? Reward->WaitForEnvelopeRevealCompletion(std::move(ct)) : CompletedTask();
}

AlbumClaim AlbumClaimer::ClaimSet(int setIndex) {
    auto album = m_dataProvider->CurrentEvent();
    if (!album) return {};
    auto state = m_albums->StateOf(*album);
    if (std::ranges::count(state.CompletedChapterIndices, setIndex) == 0) {
        LogError("The album's set " + std::to_string(setIndex) + " is claimed, but it is not full.");
        return {};
    }
    if (state.IsSetClaimed(setIndex)) return {.IsDone = true, .Reward = {}};
    if (!m_albums->BeginSetClaim(*album, setIndex)) return {};
    auto tierId = NimbraAlbumBundleIds::ResolveTierId(album->tiers, state.AlbumTierIndex);
    auto claim = Pay(NimbraAlbumBundleIds::ChapterReward(album->Id(), tierId, setIndex), setIndex,
                     NimbraAlbumTierRules::ChapterReward(album->tiers, state.AlbumTierIndex, setIndex));
    claim.IsDone = m_albums->MarkSetClaimed(*album, setIndex);
    Signals::Send<RefreshNimbraAlbumViewSignal>();
    return claim;
}

AlbumClaim AlbumClaimer::AdvanceTier() {
    auto album = m_dataProvider->CurrentEvent();
    if (!album) return {};
    auto state = m_albums->StateOf(*album);
    auto* tier = NimbraAlbumTierRules::RewardTier(album->tiers, state.AlbumTierIndex);
    for (int set = 0; set < std::ssize(tier->chapterRewards); ++set)
        if (!state.IsSetClaimed(set)) return {};
    if (!m_albums->SetCrashRecoveryFlag(*album, Recovery::Album)) return {};
    auto tierId = NimbraAlbumBundleIds::ResolveTierId(album->tiers, state.AlbumTierIndex);
    auto claim =
        Pay(NimbraAlbumBundleIds::TierReward(album->Id(), tierId), state.AlbumTierIndex, tier->completionReward);
    claim.IsDone = m_albums->AdvanceTier(*album);
    Signals::Send<RefreshNimbraAlbumViewSignal>();
    return claim;
}

// The server makes the same bundle when it learns that the set or the album is full.
AlbumClaim AlbumClaimer::Pay(const std::string& bundleId, int sourceIndex, const progression::AlbumItems& items) {
    if (!m_rewardManager->GetExistingRewardBundle(bundleId)) {
        if (items.empty()) {
            LogError("The album has no reward for " + bundleId + ".");
            return {};
        }
        m_rewardManager->CreateItemBundle(records::InventoryItemBundleSourceType::NimbraAlbum, bundleId,
                                          std::to_string(sourceIndex), /*message=*/"", items);
    }
    return {.IsDone = false, .Reward = m_rewardManager->ClaimReward(bundleId, /*flagEventClaimed=*/false)};
}

// A claim that cannot be finished is dropped, or it would keep those after it from being finished.
void AlbumClaimer::ResumePendingClaims() {
    auto album = m_dataProvider->CurrentEvent();
    if (!album) return;
    if (m_albums->GetPendingCrashRecovery(*album) == Recovery::Chapter &&
        !ClaimSet(m_albums->StateOf(*album).PendingClaimSetIndex).IsDone)
        m_albums->ClearCrashRecoveryFlag(*album, Recovery::Chapter);
    if (m_albums->GetPendingCrashRecovery(*album) == Recovery::Album && !AdvanceTier().IsDone)
        m_albums->ClearCrashRecoveryFlag(*album, Recovery::Album);
}

}  // namespace game::events::album
