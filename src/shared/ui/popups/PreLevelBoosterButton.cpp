/*
 * Keeps one booster button in step with the player's level, stock and unlimited time, and turns
 * taps into the booster choice for the coming level. UpdateState() derives the state, and
 * UpdateVisuals() draws whichever state is set. OnClicked() branches on that state to a tooltip, a
 * toggle or a purchase offer. ToggleSelect() reports the choice to m_preLevelChoice, and
 * UpdateState() does so itself for unlimited time. OnAwake() has to come first, because it finds
 * the button component that UpdateState() goes on to use.
 */
#include "shared/ui/popups/PreLevelBoosterButton.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/puppet/Puppet.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/IBoosters.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/timers/TimeCounter.h"
#include "shared/ui/tooltips/TextInfoToolTip.h"

namespace game::ui {

// The end of unlimited time is polled, so the button can notice it about two seconds late.
constexpr float UNLIMITED_CHECK_SECONDS = 2, AUTO_SELECT_SECONDS = 0.1f;
constexpr float PULSE_SECONDS = 1, PULSE_PERIOD = 0.25f;

void PreLevelBoosterButton::Describe(Fields& f) {
    f("ingameProductID", m_ingameProductID);
    STORED(m_preLevelBoosterItemID, m_boosterImage, m_boosterAnimation, m_buttonImage, m_buttonSelectedSprite,
           m_buttonUnselectedSprite, m_countLabel, m_particle, m_curve, m_unlockTooltipLocalizationKey, m_counter);
    STORED(m_idleAnimationName, m_selectedAnimationName, m_deselectedAnimationName, m_idleAnimationSuperBombName,
           m_selectedAnimationSuperBombName, m_deselectedAnimationSuperBombName);
    STORED(m_unlimitedBg, m_unlimitedSuperBombBg, m_buttonLockedState, m_buttonPurchaseMoreState,
           m_buttonShowCountState, m_buttonSelectedState, m_unlimitedIcon);
    f.Operation("OnClicked", this, &PreLevelBoosterButton::OnClicked);
}

void PreLevelBoosterButton::OnAwake() {
    m_button = Find<Button>();
    m_popup = OwnerPtr()->FindInParents<Popup>();
    // The popup's appearing sets the button's interactable flag anew from the current state. This
    // subscription lasts until OnDestroyed(), also while the button is disabled.
    if (m_popup) m_popup->RaiseAppeared().Add(this, &PreLevelBoosterButton::SetButtonsActions);
    m_boosterAnimation->SetData(m_boosterSkinHandler->GetBoosterSkeletalAnimation(BoosterType()));
    // The image is hidden in favour of the animation but still gets its sprite, because
    // GetCurrentBoosterImage() reads it from there.
    m_boosterImage->SetSprite(m_boosterSkinHandler->GetBoosterIcon(BoosterType()));
    m_boosterImage->Owner()->SetActive(false);
    m_boosterAnimation->Owner()->SetActive(true);
    SetIconStatic();
}

void PreLevelBoosterButton::OnEnabled() {
    // This has to be read before UpdateState(), which uses it to choose between ShowMore and
    // ShowCount.
    m_purchasingEnabled = m_gameParameters->Data()->EnablePreLevelBoosterPurchasing;
    UpdateState(/*updateVisuals=*/true);
    // This signal follows each bundle of items that arrives.
    Signals::Connect<contracts::InventoryTimedChangedEvent>(this, &PreLevelBoosterButton::Refresh);
}

void PreLevelBoosterButton::OnDisabled() {
    Signals::Disconnect<contracts::InventoryTimedChangedEvent>(this, &PreLevelBoosterButton::Refresh);
    SceneBehaviour::OnDisabled();
}

void PreLevelBoosterButton::OnDestroyed() {
    SceneBehaviour::OnDestroyed();
    if (m_popup) m_popup->RaiseAppeared().Remove(this, &PreLevelBoosterButton::SetButtonsActions);
}

// --- The state

int PreLevelBoosterButton::GetCurrentBoosterCount() const {
    return m_inventory->GetPreLevelBoosterCount(m_preLevelBoosterItemID);
}

int64_t PreLevelBoosterButton::UnlimitedSecondsLeft() const {
    return m_inventory->GetRemainingSecForTimedItem(UnlimitedPreLevelBoosterID());
}

// Derives the state afresh. Below the unlock level it is Locked. Otherwise a stock of 3 gives
// ShowCount, and a stock of 0 gives ShowMore if purchasing is enabled, or else ShowCount with a
// label of "0". It never yields Selected, so calling it on a selected button takes that state
// away, which is how ToggleSelect() deselects.
void PreLevelBoosterButton::UpdateState(bool updateVisuals) {
    if (m_coreProgress->CurrentLevelNumber() < m_gameParameters->Data()->UnlockPreLevelBoosterAtSagaLevel) {
        m_currentState = ButtonState::Locked;
    } else if (UnlimitedSecondsLeft() < 1 || m_currentState == ButtonState::Unlimited) {
        // A negative count from the inventory is treated as 0.
        m_currentCount = std::max(0, GetCurrentBoosterCount());
        m_currentState = m_currentCount < 1 && m_purchasingEnabled ? ButtonState::ShowMore : ButtonState::ShowCount;
        m_countLabel->SetText(std::to_string(m_currentCount));
    } else {
        m_currentState = ButtonState::Unlimited;
        // The old watch is stopped first so that only one of them can end the unlimited state.
        m_unlimitedWatch.Stop();
        m_unlimitedWatch = StartRoutine(WatchUnlimited());
        // Unlimited boosters need no tap: they are chosen for the level as soon as the state is
        // entered.
        m_preLevelChoice->SetPreLevelBooster(m_preLevelBoosterItemID, /*selected=*/true, /*unlimited=*/true);
    }
    if (updateVisuals) UpdateVisuals();
    SetButtonsActions();
}

// With 5 seconds left, the checks fall at about 2, 4 and 6 seconds, and the third one finds -1 and
// ends the loop. A value of 0 still keeps it waiting.
Routine PreLevelBoosterButton::WatchUnlimited() {
    do co_await Seconds(UNLIMITED_CHECK_SECONDS);
    while (UnlimitedSecondsLeft() >= 0);
    // The unlimited choice is withdrawn before the state is derived again, so the player has to
    // select a counted booster by hand.
    m_preLevelChoice->SetPreLevelBooster(m_preLevelBoosterItemID, /*selected=*/false, /*unlimited=*/false);
    UpdateState(/*updateVisuals=*/true);
}

// Refresh() ignores this state, so a change in the inventory does not end it. A call to
// UpdateState() does.
void PreLevelBoosterButton::SetStateDisabled() {
    m_currentState = ButtonState::Disabled;
    UpdateVisuals();
}

// A locked button stays interactable, because a tap on it has to reach ShowLockedTooltip().
void PreLevelBoosterButton::SetButtonsActions() { m_button->SetInteractable(m_currentState != ButtonState::Unlimited); }

void PreLevelBoosterButton::OnClicked() {
    if (m_currentState == ButtonState::Unlimited) return;
    if (m_currentState == ButtonState::Locked) return ShowLockedTooltip();
    // This goes by the count stored at the last UpdateState(). OfferPurchase() reads the inventory
    // again, so an outdated 0 does not lead to a needless offer.
    m_currentCount < 1 ? OfferPurchase() : ToggleSelect();
}

void PreLevelBoosterButton::ToggleSelect() {
    bool select = m_currentState != ButtonState::Selected;
    // The choice is reported before UpdateState() runs. If unlimited time has arrived meanwhile,
    // UpdateState() reports that choice last and it stands.
    m_preLevelChoice->SetPreLevelBooster(m_preLevelBoosterItemID, select, /*unlimited=*/false);
    if (select)
        m_currentState = ButtonState::Selected;
    else
        UpdateState(/*updateVisuals=*/false);
    // One redraw serves both branches, which is why UpdateState() is told above not to draw.
    UpdateVisuals();
}

// Selects without a tap if there is stock and no unlimited time, which is already chosen by
// itself. The pause comes only after an actual selection, so a caller that awaits several buttons
// in turn gets them one by one and loses no time on those passed over.
Routine PreLevelBoosterButton::AutoSelect() {
    if (m_currentState == ButtonState::Selected || m_currentCount < 1 || UnlimitedSecondsLeft() > 0) co_return;
    ToggleSelect();
    audio::Core::PostEvent("ui/ui_select");
    co_await Seconds(AUTO_SELECT_SECONDS);
}

void PreLevelBoosterButton::ShowLockedTooltip() {
    int level = m_gameParameters->Data()->UnlockPreLevelBoosterAtSagaLevel;
    // The tooltip may be refused, in which case there is nothing to fill. The unlock level is put
    // into the text under the name "LevelNumber".
    if (auto tooltip = PopupHost::ShowToolTip<CenteredTextInfoTooltip>("PreLevelBoosters"))
        tooltip->SetText(Localizer::Localize(m_unlockTooltipLocalizationKey.Value, {{"LevelNumber", level}}),
                         /*animated=*/false);
}

// --- The look

Ref<Sprite> PreLevelBoosterButton::GetCurrentBoosterImage() const { return m_boosterImage->GetSprite(); }

// Draws m_currentState without changing it. Disabled has no object of its own, so all four state
// objects are off and the unselected look remains.
void PreLevelBoosterButton::UpdateVisuals() {
    bool selected = m_currentState == ButtonState::Selected, unlimited = m_currentState == ButtonState::Unlimited;
    m_buttonLockedState->SetActive(m_currentState == ButtonState::Locked);
    m_buttonPurchaseMoreState->SetActive(m_currentState == ButtonState::ShowMore);
    m_buttonShowCountState->SetActive(m_currentState == ButtonState::ShowCount);
    m_buttonSelectedState->SetActive(selected);
    ShowUnlimitedLook(unlimited);
    // The super bomb background comes before the normal sprites when the skin handler has one. In
    // the unlimited state the button image is left alone, as ShowUnlimitedLook() brings its own
    // backgrounds.
    if (!unlimited) {
        auto superBomb = m_boosterSkinHandler->GetSuperBombBackgroundIcon(BoosterType(), selected);
        m_buttonImage->SetSprite(superBomb ? superBomb : selected ? m_buttonSelectedSprite : m_buttonUnselectedSprite);
    }
    selected || unlimited ? PlaySelectedAnimation() : SetIconStatic();
    if (!selected) return;
    // A pulse still running is stopped first, or two of them would set the scale in the same
    // frames. Deselecting does not stop it: it runs out and restores the scale itself.
    m_pulse.Stop();
    m_pulse = StartRoutine(SelectionPulse());
}

void PreLevelBoosterButton::ShowUnlimitedLook(bool unlimited) {
    // The super bomb variant needs both a background set up on this button and one from the skin
    // handler. Otherwise the usual unlimited background is shown, so the state is never left
    // without its own look for lack of an event skin.
    bool superBomb = unlimited && !m_unlimitedSuperBombBg.empty() &&
                     m_boosterSkinHandler->GetSuperBombBackgroundIcon(BoosterType(), /*isSelected=*/true);
    m_unlimitedIcon->SetActive(unlimited);
    for (auto& background : m_unlimitedBg) background->SetActive(unlimited && !superBomb);
    for (auto& background : m_unlimitedSuperBombBg) background->SetActive(superBomb);
    // The countdown is hidden on each redraw and started again with the time now left if the state
    // is still unlimited.
    m_counter->Hide();
    m_counter->Owner()->SetActive(unlimited);
    if (unlimited)
        m_counter->ShowEndTimeCountdown(m_inventory->GetTimeSpanLeftForUnlimited(UnlimitedPreLevelBoosterID()),
                                        /*automaticUpdate=*/true);
}

bool PreLevelBoosterButton::IsSuperBombActive() const {
    auto bomb = m_eventQuery->GetActiveEvent(records::EventType::SuperBomb).As<contracts::ISuperBombEvent>();
    return bomb && bomb->SuperBombActive();
}

// Falls back to the usual name if no super bomb name is set, and then does not ask for the event
// at all. The result refers to one of the arguments, so these must outlive it; the callers pass
// members.
const std::string& PreLevelBoosterButton::AnimationName(const std::string& usual, const std::string& superBomb) const {
    return !superBomb.empty() && IsSuperBombActive() ? superBomb : usual;
}

void PreLevelBoosterButton::PlaySelectedAnimation() {
    m_boosterAnimation->Set(AnimationName(m_selectedAnimationName, m_selectedAnimationSuperBombName), /*loop=*/true);
}

void PreLevelBoosterButton::SetIconStatic() {
    auto& idle = AnimationName(m_idleAnimationName, m_idleAnimationSuperBombName);
    auto playing = m_boosterAnimation->Current();
    // The deselect animation fits only after the selected one. From any other animation, or none,
    // the icon goes straight to its idle loop.
    if (!playing || playing->Name() != AnimationName(m_selectedAnimationName, m_selectedAnimationSuperBombName)) {
        m_boosterAnimation->Set(idle, /*loop=*/true);
        return;
    }
    m_boosterAnimation->Set(AnimationName(m_deselectedAnimationName, m_deselectedAnimationSuperBombName));
    // Queued rather than set, so that the deselect animation plays to its end first.
    m_boosterAnimation->Queue(idle, /*loop=*/true);
}

Routine PreLevelBoosterButton::SelectionPulse() {
    m_particle->Owner()->SetActive(true);
    m_particle->Play();
    for (float elapsed = 0; elapsed < PULSE_SECONDS;) {
        elapsed += Time::Delta();
        // The curve is read in units of PULSE_PERIOD: after 0.5 seconds it is evaluated at 2, and
        // by the end of the second at about 4. Time is added before the reading, so the last value
        // can lie slightly beyond that.
        OwnerPtr()->SetLocalScale(m_curve.Evaluate(elapsed / PULSE_PERIOD));
        co_await Frames();
    }
    // The curve need not end at 1, so the normal size is set explicitly.
    OwnerPtr()->SetLocalScale(1);
}

COMPONENT(PreLevelBoosterButton);

}  // namespace game::ui
