/*
 * Drives a gauge from the charge count held by the manager and fires the power-up once that count
 * reaches the configured maximum. UpdatePowerUpAmount reads the count and gives SetFill a target,
 * and OnFrame moves the gauge towards it and asks for the automatic launch on arrival. If the
 * board is not ready at that moment, the signals subscribed in OnEnabled ask again later. A launch
 * by hand and an automatic one both end in OnPointerClick, which skips the aiming state of the
 * base class.
 */
#include "core/boosters/powerups/ChargedBoosterPowerUpButton.h"

#include "core/boosters/powerups/PowerUpManager.h"
#include "core/hud/popups/ChargedBoosterTutorialPopup.h"
#include "core/level/root/TevikLevel.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/parameters/ParameterRecords.h"

namespace game::boosters {

using namespace contracts;

static void Burst(const Ref<ParticleSystem>& particles) {
    particles->Owner()->SetActive(true);
    particles->Play();
}

void ChargedBoosterPowerUpButton::Describe(Fields& f) {
    PowerUpButton::Describe(f);
    f("m_chargesFillIndicator", m_chargesFillIndicator)("m_fillProgressIndicator", m_fillProgressIndicator);
    f("m_fullChargeIndicator", m_fullChargeIndicator)("m_fillDuration", m_fillDuration);
    f("m_collectParticles", m_collectParticles)("m_activationParticles", m_activationParticles);
    f("m_fullChargeParticles", m_fullChargeParticles);
}

void ChargedBoosterPowerUpButton::OnEnabled() {
    // The configuration must be read before the base OnEnabled, because that calls
    // UpdatePowerUpAmount, which lands in the override here and returns early without it. With no
    // configuration the whole slot is switched off and nothing is subscribed.
    m_chargedBoosterConfig = m_manager ? m_manager->GetActiveChargedBoosterConfig() : nullptr;
    if (!m_chargedBoosterConfig) {
        if (auto slot = Owner()->Parent()) slot->SetActive(false);
        return;
    }
    PowerUpButton::OnEnabled();
    m_subscriptions.Add(Signals::Connect<MoveCountEvent>([this](MoveCountEvent& e) {
        if (e.Type == records::MoveEventType::Add) TriggerAutomaticActivation();
    }));
    m_subscriptions.Add(Signals::Connect<CameraMovementEvent>([this](CameraMovementEvent& e) {
        if (!e.IsMoving) TriggerAutomaticActivation();
    }));
    m_subscriptions.Add(Signals::Connect<BoosterExplosionSequenceEnded>([this] { TriggerAutomaticActivation(); }));
}

bool ChargedBoosterPowerUpButton::HasPowerUps(PowerUpItemID) {
    // The argument is ignored: a charged booster counts as owned only when full, whatever the
    // inventory holds.
    return m_manager->GetChargedBoosterAmount() >= m_chargedBoosterConfig->maxCharges;
}

void ChargedBoosterPowerUpButton::UpdatePowerUpAmount() {
    if (!Owner()->IsActive() || !m_chargedBoosterConfig) return;
    if (TutorialMode) SetLockedState(/*locked=*/false, /*showFree=*/true);
    int charge = m_manager->GetChargedBoosterAmount(), most = m_chargedBoosterConfig->maxCharges;
    m_infiniteIcon->SetActive(TutorialMode);
    m_purchaseIcon->SetActive(false);
    if (m_amount) m_amount->SetText(std::to_string(charge) + "/" + std::to_string(most));
    // A charge of 3 out of 12 gives 0.25. A maximum of 0 counts as full and avoids the division.
    SetFill(most == 0 ? 1 : std::clamp(static_cast<float>(charge) / static_cast<float>(most), 0.0f, 1.0f));
    // A loss of charge hides the full look at once. Reaching the maximum later does not show it
    // here, since OnFrame does that when the gauge has visibly filled up. Only the first count may
    // show it directly.
    if (charge < most || !m_initialized) ShowFullCharge(charge >= most);
    // This is set last, so that SetFill still sees the first count as such and lets the gauge jump
    // there without particles.
    m_initialized = true;
}

void ChargedBoosterPowerUpButton::SetFill(float fill) {
    if (TutorialMode || !m_initialized) m_chargesFillIndicator->SetFillAmount(TutorialMode ? 1 : fill);
    if (m_initialized && fill > m_chargesFillIndicator->FillAmount() && m_manager->TevikLevel()->IsLevelRunning())
        Burst(m_collectParticles);
    m_targetFill = fill;
}

void ChargedBoosterPowerUpButton::ShowFullCharge(bool show) {
    m_fullChargeIndicator->SetActive(show);
    m_fullChargeParticles->Owner()->SetActive(show);
}

// The gauge rises slowly, and falls at once.
void ChargedBoosterPowerUpButton::OnFrame() {
    float fill = m_chargesFillIndicator->FillAmount();
    if (fill != m_targetFill) {
        // The smaller value wins, so a target below the gauge is taken at once. With a duration of
        // 1 second, going from 0.25 to 0.5 takes a quarter of a second. A duration of 0 jumps.
        fill = m_fillDuration > 0 ? std::min(m_targetFill, fill + Time::Delta() / m_fillDuration) : m_targetFill;
        m_chargesFillIndicator->SetFillAmount(fill);
        // The exact comparison works because the minimum returns the target itself on arrival.
        // This runs only in the frame that arrives, and a button that has just clicked itself does
        // not get the full look.
        if (fill == 1 && !TriggerAutomaticActivation()) ShowFullCharge(true);
    }
    m_fillProgressIndicator->SetLocalAngle(-360 * fill);
    m_fillProgressIndicator->SetActive(fill > 0 && fill < 1);
}

bool ChargedBoosterPowerUpButton::TriggerAutomaticActivation() {
    // The order matters: m_initialized is set only after a configuration was found, and the tests
    // after it read that configuration.
    if (!m_initialized || !HasPowerUps(Kind()) || !m_chargedBoosterConfig->launchWhenCharged ||
        !m_manager->TevikLevel()->CanMakeMove())
        return false;
    Pointer click;
    click.position = m_manager->UICamera()->ToScreen(Owner()->Position());
    OnPointerClick(click);
    return true;
}

void ChargedBoosterPowerUpButton::OnPointerClick(Pointer&) {
    if (IsLocked() || !m_manager->CanUsePowerUp()) return;
    // The tutorial fires without a full gauge. Otherwise a click on a partly filled button
    // explains the booster instead.
    if (!TutorialMode && !HasPowerUps(Kind())) {
        ui::PopupHost::Show<hud::ChargedBoosterTutorialPopup>();
        return;
    }
    if (m_manager->HasSelectedPowerUp()) m_manager->CancelAll();  // The other button must not stay in its aiming state.
    Burst(m_activationParticles);
    m_manager->SetSelected(this);
    if (TutorialMode)
        OnTapTutorial({});
    else
        OnTapRegular({});
}

COMPONENT(ChargedBoosterPowerUpButton);

}  // namespace game::boosters
