#include "meta/shell/screen/LandingScreen.h"

#include "audio/usage/Analytics.h"
#include "engine/scene/ReadAhead.h"
#include "engine/ui/Canvas.h"
#include "framework/data/InputBridge.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/landing/LandingScreenLifecycleHandler.h"
#include "meta/shell/bars/ProfileBar.h"
#include "meta/shell/bars/ResourceBar.h"
#include "meta/shell/navigation/ScrollNavigationHandler.h"
#include "meta/shell/screen/PlayScreen.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/IOsprinAds.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/contracts/signals/TutorialSignals.h"
#include "shared/services/MetaLoadingTimeTracker.h"
#include "shared/ui/animators/FadeAnimator.h"
#include "shared/ui/popups/MessagePopups.h"

namespace game::shell {

using namespace contracts;
using records::SyncStatus;
using server::ClientOperationManager;
using ui::PopupHost;

void LandingScreen::Describe(Fields& f) {
    STORED(m_sceneCamera, m_metaCanvas, m_playScreen, m_interactionArea, m_navigationHandler, m_navigationFadeAnimator,
           m_readAhead);
    f.Operation("RunLandingScreenActionSequence", this, &LandingScreen::RunLandingScreenActionSequence);
}

void LandingScreen::OnAwake() {
    auto loader = bases::GameLoaderBase::LoaderInstance();
    if (m_sceneCamera && loader) m_sceneCamera->SetEnabled(false);  // The loader's camera draws the UI.
    OpenBars();
    audio::Analytics::AnnounceGameContextChange("metagame");
    if (auto transition = PopupHost::GetOpenedPopup<ILevelTransitionPopup>()) transition->Close();
    m_metaLoadingTimeTracker->SendLandingScreenLoadedAnalytics();
    Signals::Send(TutorialStepEvent{.TutorialType = "MetaFeature", .TutorialKey = "MetaScreen", .StepNumber = 0});
    RegisterUpdate();

    m_canRunSequence = true;
    auto status = m_clientOperationManager->CurrentSyncStatus();
    if (status == SyncStatus::Pending || status == SyncStatus::Failed) m_clientOperationManager->Flush();
    RunLandingScreenActionSequence();
    if (loader)
        m_reloginSubscription =
            loader->ReloggingWasIssuedObservable().Subscribe(this, &LandingScreen::OnReloggingIssued);
    m_lifecycleHandler->Start(DestroyToken());
    m_idleFlushHandler->Start(DestroyToken());
}

void LandingScreen::OpenBars() {
    auto bar = PopupHost::OpenBanner<ResourceBar>();
    auto& fliers = m_navigationHandler->FlyingObjectsContainer();
    bar->ProfileBar()->FlyingXPContainer = bar->ProfileBar()->FlyingXPStart = fliers;
    bar->FlyingCoinContainer = fliers;
    bar->FlyingCoinStart = m_playScreen->Owner();
}

void LandingScreen::OnEnabled() {
    auto& all = m_subscriptions;
    all.Add(
        Signals::Connect<ClientOperationManager::OperationQueueSuccessEvent>(this, &LandingScreen::OnServerResponse));
    all.Add(
        Signals::Connect<ClientOperationManager::OperationQueueFailureEvent>(this, &LandingScreen::OnServerResponse));
    all.Add(Signals::Connect<LandingScreenVisibilityEvent>(this, &LandingScreen::OnLandingScreenVisibilityEvent));
    all.Add(Signals::Connect<UIVisibilityEvent>(this, &LandingScreen::OnUIVisibilityEvent));
    all.Add(Signals::Connect<CoreLevelTransitionStart>(this, &LandingScreen::CancelSequence));
    all.Add(Signals::Connect<GameStartOfferTriggeredEvent>(this, &LandingScreen::OnGameStartOfferTriggered));
}

void LandingScreen::OnDisabled() {
    if (m_userPrefs && m_userPrefs->IsInit()) m_userPrefs->Save();
    UnregisterUpdate();
    PopupHost::CloseBanner<ResourceBar>();
    m_subscriptions.Clear();
}

void LandingScreen::OnDestroyed() {
    SceneBehaviour::OnDestroyed();
    CancelSequence();
    m_reloginSubscription.Dispose();
}

// --- The sequence.

CancelToken LandingScreen::SequenceToken() {
    if (!m_sequenceCts) m_sequenceCts.emplace();
    return m_sequenceCts->Token();
}

void LandingScreen::CancelSequence() {
    if (auto running = std::exchange(m_sequenceCts, std::nullopt)) running->Cancel();
}

void LandingScreen::RunLandingScreenActionSequence() {
    if (m_canRunSequence && !m_sequenceCoordinator->IsSequenceRunning()) RunSequenceAsync(SequenceToken()).Forget();
}

Task<> LandingScreen::RunSequenceAsync(CancelToken ct) {
    co_await m_sequenceCoordinator->RunSequenceAsync(ct);
    ct.ThrowIfCancelled();  // The screen may have been destroyed.
    co_await ReadAhead(m_readAhead, ct);
}

void LandingScreen::OnServerResponse() {
    if (m_canRunSequence && m_idleFlushHandler->ShouldRunSequenceOnServerResponse()) RunLandingScreenActionSequence();
}

void LandingScreen::OnGameStartOfferTriggered() {
    if (m_canRunSequence)
        m_sequenceCoordinator->RunSingleEventIfIdleAsync(LandingScreenEventTypes::OfferCheck, SequenceToken()).Forget();
}

void LandingScreen::OnReloggingIssued(bool relog) {
    if (relog) CancelSequence();
}

// --- Visibility and the back key.

void LandingScreen::OnLandingScreenVisibilityEvent(LandingScreenVisibilityEvent& e) {
    if (auto bar = PopupHost::GetOpenedBanner<ResourceBar>()) bar->SetUIVisible(e.Visible);
    if (m_metaCanvas) m_metaCanvas->SetEnabled(e.Visible);
}

void LandingScreen::OnUIVisibilityEvent(UIVisibilityEvent& e) {
    if (m_interactionArea) m_interactionArea->SetLocalScale(e.Visible ? 1.0f : 0.0f);
    if (m_navigationFadeAnimator)
        m_navigationFadeAnimator->AnimateRevealAsync(e.Visible, /*keepDisabledIfHidden=*/true).Forget();
}

bool LandingScreen::IsBackKeyBlocked() {
    return PopupHost::AnyPopupVisible() || m_osprinServices->OsprinAds()->IsAnyAdVisible() ||
           std::ranges::any_of(m_container->ResolveAll<IBackKeyBlocker>(),
                               [](auto& blocker) { return blocker->BlocksBackKey(); });
}

void LandingScreen::OnUpdate() {
    if (!data::InputBridge::EscapeKeyUp() || IsBackKeyBlocked()) return;
    if (ui::MetaNavigationState::IsOnPlayScreen())
        PopupHost::Show<ui::ExitGamePopup>();
    else
        m_navigationHandler->ScrollToPlayScreen();
}

COMPONENT_ORDERED(LandingScreen, 2);  // The sequence needs the rest of the scene to be awake.

}  // namespace game::shell
