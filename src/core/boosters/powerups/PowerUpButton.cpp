/*
 * Runs the life of one power-up button between idle and aiming. A click on an idle button with
 * stock enters the aiming state and lights up the targets. The next click either comes from the
 * tap area and uses the power-up at that point, or comes from the button itself and cancels. The
 * use passes through the manager, while ActivatePowerUp converts the point to world units and lets
 * the power-up act. EndAiming is the common way back to idle.
 */
#include "core/boosters/powerups/PowerUpButton.h"

#include <numbers>

#include "audio/Core.h"
#include "core/boosters/powerups/CoreLevelPowerUpFreeAdapter.h"
#include "core/boosters/powerups/PowerUp.h"
#include "core/boosters/powerups/PowerUpManager.h"
#include "core/level/facade/CoreManager.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/text/RichText.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "shared/contracts/ISkins.h"
#include "shared/contracts/IXDayOffer.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/contracts/signals/TutorialSignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/ui/animators/ButtonAnimator.h"
#include "shared/ui/tooltips/TextInfoToolTip.h"

namespace game::boosters {

void PowerUpButton::Describe(Fields& f) {
    f("manager", m_manager)("powerUp", m_powerUp)("productID", m_productID)("tutorialID", m_tutorialID);
    f("iconTransform", m_iconTransform)("m_dragIconOffset", m_dragIconOffset)("m_areaIndicator", m_areaIndicator);
    f("purchaseIcon", m_purchaseIcon)("infiniteIcon", m_infiniteIcon)("amount", m_amount)("shine", m_shine);
    f("cancelIndicator", m_cancelIndicator)("m_lockedContainer", m_lockedContainer);
    f("m_unlockedContainer", m_unlockedContainer)("m_adviceParticles", m_adviceParticles);
    f("m_compoiteStateSwitcher", m_compoiteStateSwitcher)("m_rotationSpeed", m_rotationSpeed);
    f("m_highlightFrequency", m_highlightFrequency);
}

void PowerUpButton::OnEnabled() {
    m_areaIndicator->SetActive(false);
    m_areaIndicatorImage = m_areaIndicator->Find<Image>();
    m_buttonAnimator = Find<ui::ButtonAnimator>();
    ToggleSelected(false);
    // The call is virtual, so a derived button must have whatever its own version reads ready
    // before it calls this method.
    UpdatePowerUpAmount();
}

PowerUpButton::PowerUpItemID PowerUpButton::Kind() const { return m_powerUp->PowerUpType(); }

// --- Its look.

void PowerUpButton::UpdatePowerUpAmount() {
    if (TutorialMode) SetLockedState(/*locked=*/false, /*showFree=*/true);
    int count = m_inventory->GetPowerUpCount(Kind());
    m_amount->SetText(std::to_string(count));
    m_amount->Owner()->SetActive(!TutorialMode);
    // The badge and the purchase icon exclude each other. With a count of 0 the badge gives way to
    // the icon, but in the tutorial the badge stays, without its number, and the icon is hidden.
    m_amount->Owner()->Parent()->SetActive(count > 0 || TutorialMode);
    m_purchaseIcon->SetActive(count < 1 && !TutorialMode);
}

bool PowerUpButton::IsFree(PowerUpItemID type) const {
    return std::ranges::count(m_freePowerUpProvider->GetAvailableFreePowerUps(), type) > 0;
}

// A free use counts like stock, so a button with a count of 0 can still be aimed.
bool PowerUpButton::HasPowerUps(PowerUpItemID type) { return m_inventory->GetPowerUpCount(type) > 0 || IsFree(type); }

void PowerUpButton::ShowAdviceHighlight(bool show) {
    auto sparkles = m_adviceParticles->Owner();
    // A request to show that fails one of these tests falls through to the other branch, which
    // stops sparkles that are still running.
    if (show && !TutorialMode && !m_isLocked && m_inventory->GetPowerUpCount(Kind()) > 0) {
        sparkles->SetActive(true);
        sparkles->SetParent(m_manager->Owner());  // There they are drawn above all buttons.
    } else if (sparkles->IsActive()) {
        m_adviceParticles->Stop();
    }
}

// There are two layouts: a switcher with three looks, or a pair of containers. Locked wins over
// free. With a switcher, the difficulty skin is applied only to the plain unlocked look, while the
// containers get it in both states.
void PowerUpButton::SetLockedState(bool locked, bool showFree) {
    m_isLocked = locked;
    if (m_compoiteStateSwitcher) {
        bool looksFree = TutorialMode || (showFree && m_xDayOfferDataProvider->PlimvaleEvent() && IsFree(Kind()));
        m_compoiteStateSwitcher->ChangeState(locked ? "Locked" : looksFree ? "Free" : "Unlocked");
        if (locked || looksFree) return;
    } else {
        m_lockedContainer->SetActive(locked);
        m_unlockedContainer->SetActive(!locked);
    }
    m_difficultySkinHandler->ApplySkinToHierarchy(Owner()->Parent(), records::DifficultySkinTarget::PowerupButtons,
                                                  static_cast<int>(m_coreManager->CurrentDifficultyLabel()));
}

void PowerUpButton::ToggleButtonActive(bool active) {
    // The flag is kept apart from the animator, which is optional, so clicks are refused even on a
    // button without one.
    m_buttonDisabled = !active;
    if (m_buttonAnimator) m_buttonAnimator->SetEnabled(active);
}

void PowerUpButton::ToggleSelected(bool selected) {
    if (m_shine) m_shine->SetActive(selected);
    if (m_cancelIndicator) m_cancelIndicator->SetActive(selected);
    if (m_iconTransform) ScaleTo(m_iconTransform, selected ? 1.2f : 1, 0.2f)->SetEase(Ease::OutBack);
}

// --- Clicks.

void PowerUpButton::OnPointerClick(Pointer& pointer) {
    if (m_buttonDisabled) return;
    // A locked button still answers, with a tooltip naming the level that unlocks it. Each of
    // these early exits also skips the haptic signal at the end.
    if (m_isLocked) return ShowUnlockLevel();
    if (!m_manager->CanUsePowerUp()) return;

    if (m_currentState == State::TappingMode) {
        if (!ForwardedEvent)
            Cancel();
        else if (TutorialMode)
            OnTapTutorial(pointer.position);
        else
            OnTapRegular(pointer.position);
    } else if (TutorialMode || HasPowerUps(Kind())) {
        SetTappingMode(true);
        // The state changes only after the targets are lit. HighlightObjects reads it when
        // switching off, to tell a real end of aiming from a call on an idle button.
        m_currentState = State::TappingMode;
        ShowTutorial(true);
        m_manager->ShowAdviceHighlight(false);
    } else {
        OpenMorePowerUpsPopup();
    }
    SetDragging(false);
    Signals::Send(contracts::HapticsSignals::HapticEffect{records::HapticEffect::Selection});
}

void PowerUpButton::OnPointerUp(Pointer&) {
    SetDragging(false);
    // The mark must not outlive the touch, or the next click on the button itself would be taken
    // for a tap on the board instead of a cancel.
    ForwardedEvent = false;
}

void PowerUpButton::ShowUnlockLevel() {
    int level = m_powerUpsTutorialController->GetPowerUpUnlockLevel(Kind());
    // A level below 1 leaves the number in the text blank.
    auto text = ui::Localizer::Localize("QVMR_POPUPS/PowerUpUnlockAtLevel",
                                        {{"LevelNumber", level < 1 ? "" : std::to_string(level)}});
    auto tooltip = ui::PopupHost::ShowToolTip<ui::CenteredTextInfoTooltip>("powerUp");
    if (!tooltip) return;
    tooltip->Owner()->SetPosition(Owner()->ToWorld({0, Owner()->Rect().Size().y}));  // It must not hide the buttons.
    tooltip->SetText(text, /*animated=*/true);
}

// --- Aiming and using.

void PowerUpButton::SetTappingMode(bool enabled) {
    m_manager->SetTappingMode(enabled ? this : nullptr);
    ToggleSelected(enabled);
    HighlightObjects(enabled);
}

void PowerUpButton::HighlightObjects(bool highlight) {
    auto& level = m_manager->TevikLevel();
    if (highlight) {
        audio::Core::PostEvent("ui/ui_powerup_select");
        level->HighlightObjects(m_powerUp->GetAvailableTargets(level), Kind());
    } else {
        if (m_currentState == State::TappingMode) audio::Core::PostEvent("ui/ui_back");
        level->StopHighlightObjects();
    }
}

void PowerUpButton::ShowTutorial(bool enabled) {
    Signals::Send(contracts::TutorialActivatedEvent{.tutorialID = enabled ? m_tutorialID : ""});
}

void PowerUpButton::Cancel() {
    EndAiming();
    SetDragging(false);
}

void PowerUpButton::EndAiming() {
    // This must come before the state returns to idle, because the sound for going back is played
    // only while the state is still TappingMode. The charged booster gets here without having
    // aimed, so it makes no such sound.
    SetTappingMode(false);
    m_currentState = State::Idle;
    ShowTutorial(false);
    ForwardedEvent = false;
}

void PowerUpButton::OnTapRegular(Vec2 screenPosition) {
    m_manager->TapAreaTapped(screenPosition,
                             [this](Ref<boosters::PowerUp> used) { m_manager->ConsumePowerUpItem(used); });
    // Aiming ends even if the tap hit nothing, and stock is consumed only through the callback.
    EndAiming();
}

void PowerUpButton::OnTapTutorial(Vec2 screenPosition) {
    // Unlike a regular tap, a tap that achieves nothing leaves the button aiming, so the player
    // can try again. The callback consumes nothing.
    if (m_manager->TapAreaTapped(screenPosition,
                                 [this](Ref<boosters::PowerUp>) { m_manager->SetTappingMode(nullptr); }))
        EndAiming();
}

bool PowerUpButton::ActivatePowerUp(Vec2 screenPosition, const Action<Ref<boosters::PowerUp>>& onActivated) {
    // A power-up that finds no target returns here, before the callback that may consume an item.
    if (!m_powerUp->Activate(m_manager->WorldCamera()->ToWorld(screenPosition), m_manager)) return false;
    onActivated(m_powerUp);
    // The callback runs first, so the label shows the count after the item was taken.
    UpdatePowerUpAmount();
    return true;
}

void PowerUpButton::SetDragging(bool dragging) {
    m_dragging = dragging;
    m_areaIndicator->SetActive(dragging);
}

void PowerUpButton::OnFrame() {
    if (m_currentState != State::TappingMode) return;
    if (m_shine) m_shine->SetLocalAngle(m_shine->LocalAngle() + m_rotationSpeed * Time::Delta());
    if (m_dragging) PreviewTargets();
}

// In each period the indicator grows from nothing to its full size, and fades in and out.
void PowerUpButton::PreviewTargets() {
    m_updateTimer += Time::Delta();
    // Starting again from 0 keeps the phase between 0 and pi, where the sine used for the opacity
    // is not negative.
    if (m_updateTimer > m_highlightFrequency) {
        m_powerUp->Highlight(m_manager->WorldCamera()->ToWorld(DragPosition), m_manager);
        m_updateTimer = 0;
    }
    float phase = std::numbers::pi_v<float> * m_updateTimer / m_highlightFrequency;
    // The finger's screen position is converted by the UI camera for the indicator and by the
    // world camera for the targets, as the two are placed in different spaces.
    m_areaIndicator->SetPosition(m_manager->UICamera()->ToWorld(DragPosition) + m_dragIconOffset);
    // Halfway through a period of 1 second the phase is pi/2, so the scale is about 0.71 and the
    // opacity is 1. At the end the scale is 1 and the opacity 0.
    m_areaIndicator->SetLocalScale(std::sin(phase / 2));
    m_areaIndicatorImage->SetTint(m_areaIndicatorImage->Tint().WithAlpha(std::sin(phase)));
}

COMPONENT(PowerUpButton);

}  // namespace game::boosters
