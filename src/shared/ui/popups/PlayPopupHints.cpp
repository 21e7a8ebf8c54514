// GenericPlayPopup: the one-time hints. They are shown one after another, and each waits for its accept click.
#include "engine/core/Game.h"
#include "engine/ui/Canvas.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IPlayPopupEvents.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/TutorialSignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/popups/GenericPlayPopup.h"
#include "shared/ui/popups/HintPlayPanelControl.h"
#include "shared/ui/popups/PreLevelBoosterButton.h"
#include "shared/ui/popups/PreLevelEventCollectableInfo.h"

namespace game::events {
// The type serves only as the template argument of GetEndedOrCurrentEvent(), so its name is enough
// here.
class SuperBombEvent;
}

namespace game::ui {

namespace {

// Each hint is due while its key reads 0 and is set to 1 when the hint is shown. Renaming a key
// would bring the hint back for players who have already seen it.
const std::string BOOSTER_SHOWN = "PreLevelBoosterTutorialShown", DOUBLER_SHOWN = "DoublerRewardHasShown",
                  BONUS_LEVEL_SHOWN = "BonusLevelTutorialShown", SUPER_BOMB_SHOWN = "SuperBombTutorialShown";
// This one is kept in the user data, so it follows the player to other devices.
const std::string UNLIMITED_BOOSTER_SHOWN = "UnlimitedPreLevelBoosterTutorialShown";
constexpr int LIFTED_ORDER = 100;

// Both booster hints send this same event, so a listener cannot tell from it which of the two was
// shown.
void ReportBoosterHint() { Signals::Send(contracts::TutorialStepEvent{"PowerTutorial", "PreLevelBoosters", 0}); }

}  // namespace

// --- Which hints are due

bool GenericPlayPopup::MayHintAtBoosters() const {
    // The level test is the counterpart of the Locked test in
    // PreLevelBoosterButton::UpdateState(). With an unlock level of 10, level 9 gives no hint and
    // level 10 does.
    return !m_isAutoSelectBoostersFlowActivated &&
           m_coreProgress->CurrentLevelNumber() >= m_gameParameters->Data()->UnlockPreLevelBoosterAtSagaLevel;
}

// Looks only at the first button, because ShowBoosterTutorial() points at that one. It must have
// stock, and the check for an empty list is what lets the step call front() later.
bool GenericPlayPopup::ShouldShowPreLevelBoosterTutorial() const {
    if (!MayHintAtBoosters() || !m_preLevelBoosterTutorial || m_userPrefs->GetInt(BOOSTER_SHOWN) != 0) return false;
    auto buttons = BoosterButtons();
    return !buttons.empty() && buttons.front()->GetCurrentBoosterCount() > 0;
}

// Takes the first valid unlimited item and looks for the button whose "Unlimited" ID equals its
// name. If no button matches that first item the result is null, even when a later item would have
// matched.
Ref<PreLevelBoosterButton> GenericPlayPopup::FindUnlimitedBoosterButton() const {
    auto items = m_inventory->GetValidUnlimitedPreLevelBoosterItems();
    if (items.empty()) return nullptr;
    for (auto& button : BoosterButtons())
        if (button->UnlimitedPreLevelBoosterID() == ToString(items.front())) return button;
    return nullptr;
}

// The button itself is part of the condition, so this hint is not queued when there is nothing to
// point at.
bool GenericPlayPopup::ShouldShowUnlimitedPreLevelBoosterTutorial() const {
    return MayHintAtBoosters() && m_unlimitedPreLevelBoosterTutorial &&
           m_userData->GetInt(UNLIMITED_BOOSTER_SHOWN) == 0 && FindUnlimitedBoosterButton();
}

bool GenericPlayPopup::ShouldShowDoublerTutorial() const {
    return m_passDoublerService->IsDoublerEnabled() && m_userPrefs->GetInt(DOUBLER_SHOWN) == 0;
}

bool GenericPlayPopup::ShouldShowBonusLevelTutorial() const {
    return m_isBonusLevel && m_userPrefs->GetInt(BONUS_LEVEL_SHOWN) == 0;
}

// An event that has already ended counts as well as a running one.
bool GenericPlayPopup::ShouldShowSuperBombTutorial() const {
    return m_userPrefs->GetInt(SUPER_BOMB_SHOWN) == 0 && m_eventQuery->GetEndedOrCurrentEvent<events::SuperBombEvent>();
}

// --- The queue

void GenericPlayPopup::QueueTutorials() {
    // Stores the step bound to this popup without calling it. The conditions are tested while
    // queueing, and the hint is built only when its turn comes.
    auto add = [this](Accepted (GenericPlayPopup::*step)()) { m_TutorialsQueue.emplace_back(this, step); };
    // At most one booster hint is queued per visit, and the unlimited one wins. The key of the
    // other is left untouched, so that hint can still fall due on a later visit.
    if (ShouldShowUnlimitedPreLevelBoosterTutorial())
        add(&GenericPlayPopup::ShowUnlimitedBoosterTutorial);
    else if (ShouldShowPreLevelBoosterTutorial())
        add(&GenericPlayPopup::ShowBoosterTutorial);
    if (ShouldShowDoublerTutorial()) add(&GenericPlayPopup::ShowDoublerTutorial);
    if (ShouldShowBonusLevelTutorial()) add(&GenericPlayPopup::ShowBonusLevelTutorial);
    if (ShouldShowSuperBombTutorial()) add(&GenericPlayPopup::ShowSuperBombTutorial);
}

// Shows the next hint and subscribes itself to that hint's accept click, so each click drives the
// queue one step further. With doubler and super bomb queued it runs three times: once for each
// hint and once to find the queue empty.
void GenericPlayPopup::ExecuteTutorialsShowingQueue() {
    // The subscription that led here is dropped first. Several hints share one panel, and a
    // leftover subscription would advance the queue again on the next click. The exchange clears
    // the field before Dispose() runs.
    if (m_disposable) std::exchange(m_disposable, nullptr)->Dispose();
    // This is tested before each hint, not just the first. The queue stays as it is, and the
    // routine calls this method again once the highlight is over.
    if (m_eventBannerHighlightActive) {
        StartRoutine(ResumeTutorialsAfterHighlight());
        return;
    }
    while (!m_TutorialsQueue.empty()) {
        // The step is copied and removed before it is called, so a later call cannot run it again.
        auto step = m_TutorialsQueue.front();
        m_TutorialsQueue.pop_front();
        // A step that returns null has shown nothing, so the loop goes straight on to the next one
        // instead of waiting for a click that cannot come.
        if (auto accepted = step()) {
            m_disposable = accepted->Subscribe(Action<>(this, &GenericPlayPopup::ExecuteTutorialsShowingQueue));
            return;
        }
    }
    // A hint that falls due from now on is for the next visit, and must not keep Play switched off.
    m_areHintsOver = true;
    RefreshPlayButton();
}

Routine GenericPlayPopup::ResumeTutorialsAfterHighlight() {
    while (m_eventBannerHighlightActive) co_await Frames();
    ExecuteTutorialsShowingQueue();
}

// --- The hints

Ref<Component> GenericPlayPopup::OverrideObjectSorting(const Ref<Entity>& target) {
    // The canvas exists only for the time of the hint. It is returned so that ShowHint() can
    // destroy it and the target loses the raised order again.
    auto canvas = target->Add<Canvas>();
    canvas->SetOverrideSorting(true);
    canvas->SetSortingLayer(Layers::FindSorting("Popup"));
    canvas->SetOrder(LIFTED_ORDER);
    return canvas;
}

// The subject, if there is one, is drawn above the panel's dimming until the hint is accepted.
GenericPlayPopup::Accepted GenericPlayPopup::ShowHint(const Ref<HintPlayPanelControl>& panel,
                                                      const Ref<Entity>& subject, Action<> onAccept) {
    // Without a subject there is no canvas to add or to destroy, and the panel is shown alone.
    auto lift = subject ? OverrideObjectSorting(subject) : nullptr;
    panel->Owner()->SetActive(true);
    m_buttonClickDisposable = panel->OnButtonClicked()->Subscribe([this, panel, lift, onAccept] {
        if (lift) Destroy(lift);
        panel->Owner()->SetActive(false);
        if (onAccept) onAccept();
        // The handler ends its own subscription. Otherwise the next hint on the same panel would
        // run this one's onAccept again.
        m_buttonClickDisposable->Dispose();
    });
    // The caller gets the same click signal that is handled above, and the queue waits on it.
    return panel->OnButtonClicked();
}

GenericPlayPopup::Accepted GenericPlayPopup::ShowBoosterTutorial() {
    auto button = BoosterButtons().front();
    // The disabled look lasts until the accept click, when UpdateState() works out the real state
    // again.
    button->SetStateDisabled();
    m_userPrefs->SetInt(BOOSTER_SHOWN, 1);
    ReportBoosterHint();
    return ShowHint(m_preLevelBoosterTutorial, button->Owner(),
                    [button] { button->UpdateState(/*updateVisuals=*/true); });
}

GenericPlayPopup::Accepted GenericPlayPopup::ShowUnlimitedBoosterTutorial() {
    auto button = FindUnlimitedBoosterButton();
    // The button was there when the step was queued, but it is looked up again now, and the
    // unlimited item may have run out in between.
    if (!button) return nullptr;
    m_unlimitedPreLevelBoosterTutorial->SetLocalization("QVMR_POPUPS/unlimitedPreLevelBoosterTutorial");
    ReportBoosterHint();
    // The key is set on accept, while the other hints set theirs on showing. If the popup is
    // closed before the click, this hint stays due.
    return ShowHint(m_unlimitedPreLevelBoosterTutorial, button->Owner(),
                    [this] { m_userData->Set(UNLIMITED_BOOSTER_SHOWN, 1); });
}

GenericPlayPopup::Accepted GenericPlayPopup::ShowDoublerTutorial() {
    // The doubler and bonus level hints borrow the panel of the unlimited booster hint. Each user
    // of the panel therefore sets its own text before showing it.
    m_unlimitedPreLevelBoosterTutorial->SetLocalization("QVMR_POPUPS/DoublerTutorial");
    m_userPrefs->SetInt(DOUBLER_SHOWN, 1);
    return ShowHint(m_unlimitedPreLevelBoosterTutorial,
                    m_eventRewardContainer ? m_eventRewardContainer->FindDoubledToken() : nullptr);
}

GenericPlayPopup::Accepted GenericPlayPopup::ShowBonusLevelTutorial() {
    m_unlimitedPreLevelBoosterTutorial->SetLocalization("QVMR_POPUPS/bonusLevelPlayPopupTutorial");
    m_userPrefs->SetInt(BONUS_LEVEL_SHOWN, 1);
    // Without a reward container the subject is null, and the hint appears with nothing lifted.
    return ShowHint(m_unlimitedPreLevelBoosterTutorial,
                    m_eventRewardContainer ? m_eventRewardContainer->FindToken(m_rewardLevelCoinIcon) : nullptr);
}

GenericPlayPopup::Accepted GenericPlayPopup::ShowSuperBombTutorial() {
    m_userPrefs->SetInt(SUPER_BOMB_SHOWN, 1);
    // Accepting also stands in for a press on the indicator, if there is one, and hides the
    // finger.
    return ShowHint(m_superBombTutorial, m_superBombRoot, [this] {
        if (m_popupSuperBombIndicator) m_popupSuperBombIndicator->EventButtonClicked();
        if (m_superBombFinger) m_superBombFinger->SetActive(false);
    });
}

}  // namespace game::ui
