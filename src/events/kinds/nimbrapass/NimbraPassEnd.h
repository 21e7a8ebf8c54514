// The end of a Nimbra pass. The coordinator owns it as one task: it asks the server for the final prize, shows what is
// left, pays it, and concludes the event. Whatever goes wrong before that, the end comes again.
#pragma once
#include "engine/core/Container.h"
#include "events/kinds/nimbrapass/NimbraPassEvent.h"
#include "shared/Forward.h"
#include "shared/contracts/INimbraPass.h"

namespace game::orbroom {
class IOrbRoomDataProvider;
}

namespace game::server {
class ClientOperationManager;
}

namespace game::events {

class EventManager;
class EventRewardService;

namespace nimbrapass {

class NimbraPassDataProvider;
class NimbraPassRewardClaimer;

using Bundles = std::vector<Ref<records::InventoryItemBundle>>;

// Pays what is left: the orb, the gifts of both tracks, and the prize of the challenge.
class NimbraPassEndClaimFlow : public Object {
public:
    Task<> RunAsync(Ref<NimbraPassEvent> evt, Bundles bundles, CancelToken ct = {});

    // The avatar to celebrate: that of the challenge, or else a golden one, or else any. It is -1 if there is none.
    static int DeterminePriorityAvatarId(const Bundles& bundles);

private:
    Task<> RevealOrbAsync(Ref<NimbraPassEvent> evt, CancelToken ct);
    Task<> ClaimAllAsync(Ref<NimbraPassEvent> evt, Bundles bundles, CancelToken ct);

    Inject<NimbraPassDataProvider> m_dataProvider;
    Inject<NimbraPassEventManager> m_nimbraPassEventManager;
    Inject<NimbraPassRewardClaimer> m_rewardClaimer;
    Inject<EventRewardService> m_eventRewardService;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::INimbraPassOrbRevealDeferral> m_orbRevealDeferral;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<orbroom::IOrbRoomDataProvider> m_orbRoom{Optional};
    Inject<contracts::INimbraAlbumDataProvider> m_album{Optional};
};

class NimbraPassEndCoordinator : public Object, public contracts::INimbraPassEndCoordinator {
public:
    bool IsRunning() override { return m_isRunning; }

    bool TryGetPendingEnd(Ref<Event>& event) override;
    Task<bool> RunEndSequenceAsync(Ref<Event> event, CancelToken ct = {}) override;

private:
    Task<bool> RunAsync(std::string eventId, CancelToken ct);
    bool HasSomethingToShow(const Ref<NimbraPassEvent>& pass);
    Task<> ShowEndPopupAsync(Ref<NimbraPassEvent> pass, CancelToken ct);

    bool m_isRunning = false;
    Inject<EventManager> m_eventManager;
    Inject<EventRewardService> m_eventRewardService;
    Inject<NimbraPassDataProvider> m_dataProvider;
    Inject<NimbraPassEventManager> m_nimbraPassEventManager;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<contracts::IPopupService> m_popupService;
};

}  // namespace nimbrapass
}  // namespace game::events
