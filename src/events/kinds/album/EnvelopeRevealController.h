// Opens envelopes and shows their snaps, one envelope at a time. An EnvelopeOpenSignal asks for it.
#pragma once
#include "events/kinds/album/AlbumContracts.h"
#include "events/kinds/album/NimbraAlbumEnvelopeOpener.h"
#include "shared/Forward.h"
#include "shared/contracts/signals/InventorySignals.h"

namespace game::events::album {

class DeferredEnvelopeNotice;
struct EnvelopeRevealModel;

class EnvelopeRevealController : public Object, public IInitialize, public INimbraAlbumEnvelopeRecovery {
public:
    void Initialize() override;

    bool IsOpen() const { return m_isOpen; }  // An envelope is being opened on the screen.

    Task<> ResumePendingEnvelopeAsync(CancelToken ct) override;

private:
    using Signal = contracts::EnvelopeOpenSignal;

    void OnEnvelopeOpenSignal(const Signal& signal);

    Task<> HandleAsync(Signal signal);
    Task<> OpenAllAsync(Signal signal);
    Task<> DeferAsync(Signal signal);
    // Returns false if the game ended meanwhile. Then the envelope must be shown again.
    Task<bool> ShowAsync(OpenEnvelopeResult drawn, int definitionIndex, contracts::EnvelopeRevealHeader header,
                         CancelToken ct);
    Ref<EnvelopeRevealModel> CreateModel(const OpenEnvelopeResult& drawn, int definitionIndex,
                                         contracts::EnvelopeRevealHeader header);
    std::string ResolveAlbumTitle(const Ref<NimbraAlbumEvent>& evt);
    std::string ItemIdOf(int definitionIndex);
    void TellOfFullSets();

    AsyncGate m_gate;
    bool m_isOpen = false;
    Inject<NimbraAlbumEnvelopeOpener> m_opener;
    Inject<NimbraAlbumDataProvider> m_dataProvider;
    Inject<NimbraAlbumEventManager> m_albums;
    Inject<DeferredEnvelopeNotice> m_notice;
    Inject<server::ClientOperationManager> m_clientOperations;
    Inject<contracts::IInventory> m_inventory;
    Inject<contracts::IPopupService> m_popupService;
    Inject<contracts::INimbraAlbumContentProvider> m_contentProvider;
    Inject<INimbraAlbumSnapCards> m_snapCards;
};

}  // namespace game::events::album
