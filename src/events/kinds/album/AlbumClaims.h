// Pays full sets and full albums, each once. Everything happens within one call, so that one save holds it all.
#pragma once
#include "events/kinds/album/NimbraAlbumEvent.h"
#include "shared/Forward.h"

namespace game::events::album {

class NimbraAlbumDataProvider;

struct AlbumClaim {
    bool IsDone = false;
    std::optional<contracts::InventoryRewardClaimEvent> Reward;

    Task<> WaitForEnvelopesAsync(CancelToken ct = {}) const;  // Ends when the envelopes in the reward have been seen.
};

class AlbumClaimer : public Object {
public:
    AlbumClaim ClaimSet(int setIndex);
    AlbumClaim AdvanceTier();  // Also begins the next round, with an empty album.
    void ResumePendingClaims();

private:
    AlbumClaim Pay(const std::string& bundleId, int sourceIndex, const progression::AlbumItems& items);

    Inject<NimbraAlbumDataProvider> m_dataProvider;
    Inject<NimbraAlbumEventManager> m_albums;
    Inject<contracts::IRewardManager> m_rewardManager;
};

}  // namespace game::events::album
