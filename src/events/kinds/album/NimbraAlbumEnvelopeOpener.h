// Turns envelopes into snaps. The opening notes its seed in the album and only shows the snaps; the claim draws them
// again from that seed and keeps them. If the game stops in between, the same snaps are shown again.
#pragma once
#include "events/kinds/album/AlbumOperations.h"
#include "events/kinds/album/AlbumSignals.h"
#include "events/kinds/album/NimbraAlbumDataProvider.h"
#include "shared/Forward.h"

namespace game::server {
class ClientOperationManager;
}

namespace game::events::album {

class NimbraAlbumSnapDrawer;
struct SnapDrawResult;

class NimbraAlbumEnvelopeOpener : public Object {
public:
    // All three return a result without success if there is nothing to open. One envelope is open at a time.
    OpenEnvelopeResult OpenEnvelope(int envelopeDefinitionIndex, contracts::EnvelopeRevealHeader header,
                                    bool spendsInventory);
    OpenEnvelopeResult ResumePendingOpen();
    OpenEnvelopeResult ClaimEnvelope(bool cheat = false);

private:
    struct Opening {
        Ref<NimbraAlbumEvent> event;
        PendingEnvelope pending;
        Ref<progression::NimbraAlbumRulesData> rules;  // It owns the envelope.
        const progression::EnvelopeDefinition* envelope = nullptr;
        EnvelopeOpenCommit commit;
        std::vector<EnvelopeOpenOperation::SnapReveal> reveals;
        OpenEnvelopeResult result;
    };

    std::optional<Opening> ResolvePendingOpen();
    bool Draw(Opening& opening);  // Returns false, after a line in the log, if there is nothing to draw.
    static void NoteSnaps(Opening& opening, const NimbraAlbumSnapDrawer& drawer, const SnapDrawResult& drawn,
                          NimbraAlbumEventState& album);
    void DropPendingOpen(const NimbraAlbumEvent& evt, const PendingEnvelope& pending);
    void QueueOperation(const Opening& opening, bool cheat);
    void SendAnalytics(const Opening& opening, int pityCounter);
    std::vector<std::string> ReadClaimedSeeds();
    void MarkSeedClaimed(int64_t seed);

    int64_t m_armedSeed = 0;  // Of the opening that was begun since the start and is not claimed yet, or 0.
    Inject<NimbraAlbumDataProvider> m_dataProvider;
    Inject<NimbraAlbumEventManager> m_albums;
    Inject<EventManager> m_eventManager;
    Inject<server::ClientOperationManager> m_clientOperations;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    Inject<contracts::IInventory> m_inventory;
    Inject<contracts::IUserPrefs> m_userPrefs;
};

}  // namespace game::events::album
