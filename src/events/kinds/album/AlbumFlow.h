// Shows all that the album opens by itself: its start and its end, waiting packs, feasts and emblems. Each of them is
// an INimbraAlbumFlowStep. The flow runs when the player comes home or swipes to the album, when a set has become full,
// and when the album ends.
#pragma once
#include <set>

#include "events/kinds/album/AlbumContracts.h"
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::contracts {
class INimbraPassEndCoordinator;
}  // namespace game::contracts

namespace game::server {
class ClientOperationManager;
}

namespace game::ui {
class InputBlockerPopup;
}

namespace game::events {
class EventManager;
}

namespace game::events::album {

class AlbumClaimer;
class NimbraAlbumDataProvider;
class NimbraAlbumEndGracePeriod;
class NimbraAlbumEndPopupSeenTracker;
class NimbraAlbumEventManager;
struct SetCompletionDetectedSignal;

class NimbraAlbumFlowService : public Object, public INimbraAlbumFlowService {
public:
    bool IsRunning() const override { return m_isRunning; }

    Task<int> RunFlowAsync(CancelToken ct) override;

private:
    using Step = Ref<INimbraAlbumFlowStep>;
    using Orders = std::set<NimbraAlbumFlowOrder>;

    Task<int> RunAsync(CancelToken ct);
    Task<int> RunStepsAsync(std::string eventId, CancelToken ct);
    Step NextStep(const std::string& eventId, const Orders& done);
    Task<int> RunStepAsync(Step step, CancelToken ct);
    bool IsPassEndPending();
    void OnServerAnswer();

    bool m_isRunning = false;
    bool m_hasPassEndFailed = false;  // The album goes on without the pass, until the server answers again.
    Ref<ui::InputBlockerPopup> m_blocker;
    std::vector<Step> m_steps;  // In their order. They are looked up when the flow first runs.
    Inject<Container> m_container;
    Inject<NimbraAlbumDataProvider> m_dataProvider;
    Inject<AlbumClaimer> m_claimer;
    Inject<INimbraAlbumEnvelopeRecovery> m_envelopeRecovery;
    Inject<INimbraAlbumChestPurchases> m_chestPurchases;
    Inject<server::ClientOperationManager> m_clientOperations;
    Inject<contracts::IPopupService> m_popupService;
    Inject<contracts::ILandingScreenPopupCountSource> m_popupCount;
    Inject<contracts::INimbraPassEndCoordinator> m_passEnd{Optional};
};

class NimbraAlbumFlowListener : public Object, public IInitialize {
public:
    void Initialize() override;

private:
    void OnSetCompleted(SetCompletionDetectedSignal&);
    void OnScreenChanged(int screenIndex);
    Task<> RunWhenFreeAsync();
    Task<> WatchEndAsync();
    void EndSeenAlbums();
    bool IsHomeFree();  // The player is at home, and nothing else is shown or about to be.
    float SecondsToNextCheck();

    bool m_isWaiting = false;  // For a free screen, after a set has become full.
    Inject<INimbraAlbumFlowService> m_flow;
    Inject<NimbraAlbumDataProvider> m_dataProvider;
    Inject<NimbraAlbumEventManager> m_albums;
    Inject<NimbraAlbumEndPopupSeenTracker> m_endPopupSeen;
    Inject<NimbraAlbumEndGracePeriod> m_gracePeriod;
    Inject<EventManager> m_eventManager;
    Inject<contracts::ILandingScreenPopupCountSource> m_popupCount;
    Inject<contracts::ILandingScreenSequenceCoordinator> m_landingSequence;
};

class NimbraAlbumLandingFlowHandler : public Object, public contracts::ILandingScreenEventSource {
public:
    bool WantsToRun(contracts::LandingScreenEventTypes type) override;
    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;

private:
    Task<> RunAsync(Ref<contracts::LandingScreenEvent> evt);
    Task<int> RunWhenClearAsync();

    Inject<INimbraAlbumFlowService> m_flow;
    Inject<NimbraAlbumDataProvider> m_dataProvider;
    Inject<contracts::ILandingScreenPopupCountSource> m_popupCount;
};

}  // namespace game::events::album
