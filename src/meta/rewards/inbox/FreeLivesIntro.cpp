/*
 * Introduces the inbox of lives at a moment when nothing else is on the screen. The listener
 * reacts to inbox and page changes, waits for a free landing screen, and then runs the step. The
 * step checks its own conditions again, shows the popup, and stores the seen flag once the popup
 * is gone. The popup moves a live entity of the top bar onto its own overlay, so RestoreButton has
 * to hand it back before the popup takes its children down with it.
 */
#include "meta/rewards/inbox/FreeLivesIntro.h"

#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/rewards/inbox/ReceivedLivesPopup.h"
#include "meta/shell/bars/ResourceBar.h"
#include "meta/shell/screen/LandingScreen.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/ILandingScreen.h"
#include "shared/contracts/INimbraAlbum.h"
#include "shared/contracts/ISocial.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/events/Event.h"
#include "shared/ui/controls/MetaNavigationState.h"

namespace game::rewards {

using ui::MetaNavigationState;

// --- The popup

void FreeLivesLocationIntroPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_overlay, m_finger, m_tutorialTipBubble, m_tutorialTipBubbleOffset);
}

void FreeLivesLocationIntroPopup::OnAppeared() {
    Popup::OnAppeared();
    SetupHighlight();
}

void FreeLivesLocationIntroPopup::SetupHighlight() {
    // This comes before the search for the button, so a tap outside closes the popup even when
    // there is nothing to highlight.
    if (auto outside = m_overlay->Find<Button>()) outside->OnClick().Add(Ref<Popup>(this), &Popup::Close);
    auto button = Scenes::Find<shell::ReceivedLivesButton>();
    if (!button) return;
    // If the button sits in a parent called "Lives", that whole parent is lifted, otherwise just
    // the entity of the button.
    m_highlightedHud = button->Owner()->Parent()->Name() == "Lives" ? button->Owner()->Parent() : button->Owner();
    // The parent and the place among the siblings must be read before the move, because
    // RestoreButton needs both.
    m_originalParent = m_highlightedHud->Parent();
    m_originalSiblingIndex = m_highlightedHud->SiblingIndex();
    m_highlightedHud->SetParent(m_overlay->Owner(), Keep::World);

    for (auto& [pointer, offset] : {std::pair{m_finger, Vec2()}, {m_tutorialTipBubble, m_tutorialTipBubbleOffset}}) {
        if (!pointer) continue;
        // The pointer goes to the centre of the button in world space first. The offset is then
        // added in the local space of the pointer's parent.
        pointer->SetPosition(button->Owner()->Rect().World().Center());
        pointer->SetLocalPosition(pointer->LocalPosition() + offset);
        pointer->SetActive(true);
    }
    AddTapCatcher();
}

// The catcher covers the lifted buttons, so that a tap opens the inbox and not the offer of lives.
void FreeLivesLocationIntroPopup::AddTapCatcher() {
    constexpr float MARGIN = 20;  // The badge of the inbox reaches over the edge of its parent.
    // The buttons are gathered before the catcher exists, so the catcher's own button is neither
    // switched off nor listed.
    m_coveredButtons = m_highlightedHud->FindAllInChildren<Button>();
    for (auto& button : m_coveredButtons) button->SetInteractable(false);
    m_tapCatcher = Entity::Make("FtueTapCatcher", m_highlightedHud);
    m_tapCatcher->Rect().Stretch();
    // The offsets push each edge outwards: over a parent of 100 by 60 the catcher measures 140 by
    // 100.
    m_tapCatcher->Rect().SetOffsets({-MARGIN, -MARGIN}, {MARGIN, MARGIN});
    m_tapCatcher->Add<Graphic>();
    m_tapCatcher->Add<Button>()->OnClick().Add(this, &FreeLivesLocationIntroPopup::OnButtonTapped);
}

void FreeLivesLocationIntroPopup::OnButtonTapped() {
    ui::PopupHost::Show<ReceivedLivesPopup>()->SetModel(New<ReceivedLivesPopupModel>());
    Close();
}

// Every way of closing passes through here, once.
void FreeLivesLocationIntroPopup::OnDisappearing() {
    for (auto& pointer : {m_finger, m_tutorialTipBubble})
        if (pointer) pointer->SetActive(false);
    RestoreButton();
    Popup::OnDisappearing();
}

// A popup that is destroyed without closing is disabled first, while its children can still be saved.
void FreeLivesLocationIntroPopup::OnDisabled() {
    RestoreButton();
    Popup::OnDisabled();
}

// Both OnDisappearing and OnDisabled call this. Each member is emptied as it is read, so the
// second call finds nothing left to do.
void FreeLivesLocationIntroPopup::RestoreButton() {
    if (auto catcher = std::exchange(m_tapCatcher, nullptr)) {
        catcher->SetActive(false);
        Destroy(catcher);
    }
    for (auto& button : std::exchange(m_coveredButtons, {}))
        if (button) button->SetInteractable(true);
    auto lifted = std::exchange(m_highlightedHud, nullptr);
    if (!lifted || !m_originalParent) return;
    lifted->SetParent(m_originalParent, Keep::World);
    // The index counts among the children of the old parent, so it can be set only after the move
    // back.
    lifted->SetSiblingIndex(m_originalSiblingIndex);
}

// --- Whether it is due

bool FreeLivesLocationIntroStep::IsSeen() { return m_userPrefs->GetBool(SeenKey); }

void FreeLivesLocationIntroStep::MarkSeen() {
    m_userPrefs->SetBool(SeenKey, true);
    m_userPrefs->Save();
}

bool FreeLivesLocationIntroStep::HasPendingWork() {
    return !IsSeen() && m_teamManager->HasTeam() && m_inboxManager->LivesCount() > 0 &&
           !shell::ReceivedLivesButton::IsHiddenTab(MetaNavigationState::CurrentScreenIndex()) &&
           !IsAlbumStartPopupDue();
}

// Lets the start popup of the album go first. Without a provider or a current event, or with an
// event that has ended or is closed to the player, nothing is due.
bool FreeLivesLocationIntroStep::IsAlbumStartPopupDue() {
    Ref<events::Event> album;
    if (!m_albumDataProvider || !m_albumDataProvider->TryGetCurrentEvent(album)) return false;
    if (!album->IsPlayerEligible() || album->HasEventEnded(bases::ClientOperationManagerBase::ServerUtcTime()))
        return false;
    // A start popup last shown for tier index 0 is due at tier index 1, and one shown for index 1
    // is not.
    return m_albumDataProvider->GetStartPopupShownTierIndex(album) < m_albumDataProvider->GetAlbumTierIndex(album) &&
           !m_albumEventManager->StatusMatches(album->Id(), records::EventStatus::InfoSeen);
}

Task<> FreeLivesLocationIntroStep::RunAsync(CancelToken ct) {
    // The conditions are tested again here, because they may have changed while the listener was
    // waiting.
    auto popup = HasPendingWork() ? ui::PopupHost::Show<FreeLivesLocationIntroPopup>() : nullptr;
    if (!popup) co_return;
    co_await WaitUntil([popup] { return !popup || popup->IsClosed(); }, ct);
    // The flag is set after the popup has gone, not when it opens. Closing it by a tap outside
    // counts as seen too.
    MarkSeen();
}

// --- When it is tried

void FreeLivesIntroFlowListener::Initialize() {
    m_subscriptions.Add(m_inboxManager->OnInboxUpdated().Add(this, &FreeLivesIntroFlowListener::OnRetrigger));
    m_subscriptions.Add(MetaNavigationState::OnScreenChanged().Add(this, &FreeLivesIntroFlowListener::OnScreenChanged));
    OnRetrigger();
}

// The subscriptions go first, so that no trigger can start another run after the cancel.
void FreeLivesIntroFlowListener::Dispose() {
    m_subscriptions.Dispose();
    m_cts.Cancel();
}

// A trigger that comes during a run is dropped. The run in progress keeps polling, and its step
// reads the state afresh at the end.
void FreeLivesIntroFlowListener::OnRetrigger() {
    // Without a life there is nothing to wait for. The arrival of one triggers this again.
    if (m_isRunning || m_inboxManager->LivesCount() < 1 || m_step->IsSeen() || m_coreManager->IsOnCoreScene()) return;
    TryRunAsync(m_cts.Token()).Forget();
}

Task<> FreeLivesIntroFlowListener::TryRunAsync(CancelToken ct) {
    m_isRunning = true;
    // The run holds a reference to the listener, which keeps it alive across the waits.
    auto run = Run([self = Ref(this), ct](Async) -> Task<> {
        // The same sync that brought the lives may start the landing sequence, which goes first.
        co_await NextFrame(ct);
        // Entering the core scene also ends the wait. The step is then skipped, and a later
        // trigger has to try again.
        co_await WaitUntil([self] { return self->m_coreManager->IsOnCoreScene() || self->IsScreenFree(); }, ct);
        if (!self->m_coreManager->IsOnCoreScene()) co_await self->m_step->RunAsync(ct);
    });
    // The flag must be cleared however the run ends, or no later trigger would get through.
    // Awaiting the run again afterwards passes its failure on.
    co_await Settled(run);
    m_isRunning = false;
    co_await run;
}

// The first sync takes place on the splash screen, where there is no button to point at.
bool FreeLivesIntroFlowListener::IsScreenFree() {
    auto settledPage = static_cast<int>(MetaNavigationState::CurrentActiveScreen().Value());
    return Scenes::Find<shell::LandingScreen>() && !m_sequenceCoordinator->IsSequenceRunning() &&
           m_popupCountSource->VisiblePopupCount() == 0 && settledPage == MetaNavigationState::CurrentScreenIndex();
}

static void InstallFreeLivesIntro(Container& c) {
    c.Single<FreeLivesLocationIntroStep>();
    c.Single<FreeLivesIntroFlowListener>();
}

INSTALLER("App", InstallFreeLivesIntro);
COMPONENT(FreeLivesLocationIntroPopup);

}  // namespace game::rewards
