#include "events/kinds/flowercoop/FlowerCoopSpinButtons.h"

#include "engine/particles/ParticleSystem.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/hub/EventManager.h"
#include "events/kinds/flowercoop/FlowerCoopAudio.h"
#include "events/kinds/flowercoop/FlowerCoopEvent.h"
#include "events/kinds/flowercoop/FlowerCoopWheel.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/widgets/FloatingTextManager.h"
#include "framework/ui/widgets/StateSwitcher.h"

namespace game::events::flowercoop {

// --- The bars

void FlowerCoopHoldableButtonBase::Describe(Fields& f) {
    HoldableButtonBase::Describe(f);
    STORED(m_holdVisibilityDelay, m_fillImages);
}

void FlowerCoopHoldableButtonBase::OnAwake() { ResetState(); }

Task<> FlowerCoopHoldableButtonBase::HoldCheckAsync(CancelToken token) {
    if (!CanPlayerClick()) co_return;
    FlowerCoopAudioStatics::OnSpinButtonClicked();
    FillBarsAsync(token).Forget();
    co_await HoldableButtonBase::HoldCheckAsync(token);
}

Task<> FlowerCoopHoldableButtonBase::FillBarsAsync(CancelToken token) {
    for (float elapsed = 0; elapsed < m_holdDuration; co_await NextFrame(token)) {
        elapsed += Time::Delta();
        float filled = (elapsed - m_holdVisibilityDelay) / (m_holdDuration - m_holdVisibilityDelay);
        for (auto& image : m_fillImages) image->SetFillAmount(Clamp01(filled));
    }
}

void FlowerCoopHoldableButtonBase::ResetState() {
    HoldableButtonBase::ResetState();
    for (auto& image : m_fillImages) image->SetFillAmount(0);
}

// --- The spin button

void FlowerCoopEventSpinWheelButton::Describe(Fields& f) {
    FlowerCoopHoldableButtonBase::Describe(f);
    STORED(m_spinButton, m_stateSwitcher, m_spinButtonText, m_normalSpinKey, m_superSpinKey, m_stopAutoSpinKey);
    STORED(m_offlineNotificationKey, m_offlineNotificationDelay, m_buttonCircleStars);
}

void FlowerCoopEventSpinWheelButton::Setup(const Ref<FlowerCoopEventWheel>& wheel) {
    m_wheel = wheel;
    m_wheel->IsAutoSpinActivated = false;
}

void FlowerCoopEventSpinWheelButton::SetEnabledForPlayer(bool enabled) {
    m_isEnabled = enabled;
    m_spinButton->SetInteractable(enabled);
}

void FlowerCoopEventSpinWheelButton::RefreshButtonUI(bool isSuperSpin, bool hasEnoughTokens) {
    bool canSpin = isSuperSpin || hasEnoughTokens, isAutoSpin = canSpin && m_wheel->IsAutoSpinActivated;
    std::string look = isSuperSpin ? "SuperSpin" : "Regular";
    m_stateSwitcher->ChangeState(!canSpin ? "NoTokens" : isAutoSpin ? look + "AutoSpin" : look);
    m_spinButtonText->SetKey(isAutoSpin ? m_stopAutoSpinKey : isSuperSpin ? m_superSpinKey : m_normalSpinKey);
    bool wasSuperSpin = std::exchange(m_isSuperSpin, isSuperSpin);
    if (isSuperSpin)
        m_buttonCircleStars->Play();
    else if (wasSuperSpin)
        FlowerCoopAudioStatics::OnSpinButtonSwitched();
}

bool FlowerCoopEventSpinWheelButton::CanPlayerClick() {
    if (!m_isEnabled) return false;
    if (!m_wheel->HasEnoughTokens()) {
        m_wheel->IsAutoSpinActivated = false;
        m_wheel->ShowNoSpinsNotification();
        return false;
    }
    if (!m_eventManager->IsOffline(m_wheel->EventReference())) return true;
    m_offlineNotice.Show(m_offlineNotificationKey, m_offlineNotificationDelay);
    return false;
}

// A tap that stops the automatic spins starts none.
void FlowerCoopEventSpinWheelButton::OnClickAction() {
    bool isAllowed = CanPlayerClick();
    if (std::exchange(m_wheel->IsAutoSpinActivated, false))
        RefreshButtonUI(m_isSuperSpin, m_wheel->HasEnoughTokens());
    else if (isAllowed)
        m_wheel->SpinButtonClicked({});
}

void FlowerCoopEventSpinWheelButton::OnHoldAction() {
    if (m_wheel->IsAutoSpinActivated || !CanPlayerClick()) return;  // Two chains of spins would disturb each other.
    m_wheel->IsAutoSpinActivated = m_wheel->Visit.AutoSpinUsed = true;
    m_wheel->AutoSpin();
    RefreshButtonUI(m_isSuperSpin, /*hasEnoughTokens=*/true);
}

void FlowerCoopEventSpinWheelButton::ForceAutoSpin() {
    OnHoldAction();
    ResetState();
}

COMPONENT(FlowerCoopEventSpinWheelButton);
COMPONENT(FlowerCoopEventAutoSpinTutorialButton);

}  // namespace game::events::flowercoop
