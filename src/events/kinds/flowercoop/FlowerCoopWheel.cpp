#include "events/kinds/flowercoop/FlowerCoopWheel.h"

#include "engine/particles/ParticleSystem.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "events/kinds/flowercoop/FlowerCoopAudio.h"
#include "events/kinds/flowercoop/FlowerCoopEvent.h"
#include "events/kinds/flowercoop/FlowerCoopScreens.h"
#include "events/kinds/flowercoop/FlowerCoopSpinButtons.h"
#include "events/kinds/flowercoop/FlowerCoopTapAnimator.h"
#include "events/kinds/flowercoop/FlowerCoopWheelParts.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "shared/contracts/signals/HapticsSignals.h"

namespace game::events::flowercoop {
namespace {

constexpr float SECTOR_ANGLE = 360.0f / SECTORS;
constexpr float NO_SPINS_SECONDS = 1, SUPER_SPIN_WARNING_SECONDS = 2.5f, OFFER_SECONDS = 3, RESULT_SECONDS = 0.5f;

void Vibrate(float amplitude, float duration) {
    Signals::Send(contracts::HapticsSignals::FlowerCoopCustomHapticFeedback{amplitude, duration});
}

void Fade(const Ref<CanvasGroup>& group, float from, float to, float seconds) {
    TweenFloat(from, to, seconds, [group](float alpha) { group->SetAlpha(alpha); }, group->Owner());
}

}  // namespace

void FlowerCoopEventWheel::Describe(Fields& f) {
    STORED(m_tutorialHandler, m_wheelStateSwitcher, m_wheelTransform, m_wheelImageTransform, m_hoseStartTransform);
    STORED(m_wheelSectors, m_spinConfigs, m_blurred, m_sharpPegs, m_noSpinsWarning, m_multiplierOnSuperSpinWarning);
    STORED(m_superSpinChangeAnimation, m_multiplierTooltip, m_tokenCount, m_freeSpinLabel, m_multiplierText);
    STORED(m_multiplierButton, m_multiplierLooks, m_multiplierButtonParticles, m_scaleNumbersParticles);
    STORED(m_multiplierTooltipTriggerAmount, m_timeBetweenAutoSpins, m_spinButton);
    f.Operation("OnMultiplierTapped", this, &FlowerCoopEventWheel::OnMultiplierTapped);
}

void FlowerCoopEventWheel::OnDisabled() {
    std::exchange(m_cts, {}).Cancel();
    if (m_nextAutoSpin) m_nextAutoSpin->Kill();
    m_isSpinning = false;
}

// --- What the event says

Ref<FlowerCoopEvent> FlowerCoopEventWheel::EventReference() const { return m_playArea->EventReference(); }

int FlowerCoopEventWheel::Multiplier() const {
    return m_flowerManager->GetMultiplier(*EventReference(), m_multiplierIndex);
}

bool FlowerCoopEventWheel::IsSuperSpin() const {
    return m_flowerManager->IsSuperSpinEnabled(*EventReference(), m_playArea->SlotIndex());
}

bool FlowerCoopEventWheel::IsInTutorial() const { return m_tutorialHandler && m_tutorialHandler->TutorialActive(); }

bool FlowerCoopEventWheel::HasTokensFor(int multiplier) const {
    return m_flowerManager->GetTokenCount(*EventReference()) >= multiplier;
}

bool FlowerCoopEventWheel::HasEnoughTokens() const { return IsSuperSpin() || HasTokensFor(Multiplier()); }

int FlowerCoopEventWheel::BestMultiplierIndex() const {
    auto multipliers = EventReference()->multipliers;
    int best = static_cast<int>(multipliers.size()) - 1;
    while (best > 0 && !HasTokensFor(multipliers[best])) --best;
    return best;
}

// --- Opening a flower

void FlowerCoopEventWheel::Setup(const Ref<IFlowerCoopPlayArea>& playArea) {
    m_playArea = playArea;
    m_noSpinsWarning->Owner()->SetActive(false);
    m_multiplierOnSuperSpinWarning->Owner()->SetActive(false);
    m_multiplierTooltip->Owner()->SetActive(false);
    LoadMultiplier();
    m_spinButton->Setup(Ref(this));
    m_isSpinning = m_isAutoSpinning = false;
    Visit = {};

    auto ev = EventReference();
    auto superSpin = std::ranges::find_if(ev->spinnerRewards, &SpinnerSector::IsSuperSpin);
    m_wheelImageTransform->SetLocalAngle(SECTOR_ANGLE * static_cast<float>(superSpin - ev->spinnerRewards.begin()));
    m_blurred->SetAlpha(0);
    m_sharpPegs->SetAlpha(1);
    for (auto& sector : m_wheelSectors) sector->FadeEffect(1, 1, /*duration=*/0);

    bool isCompleted = m_flowerManager->IsSlotCompletedShown(*ev, m_playArea->SlotIndex());
    if (isCompleted) {
        m_wheelStateSwitcher->ChangeState("Completed");
        return ShowTokens(/*isSuperSpin=*/false);
    }
    UpdateWheelUI();
    OfferMultiplierAsync().Forget();
}

void FlowerCoopEventWheel::LoadMultiplier() {
    auto ev = EventReference();
    int slot = m_playArea->SlotIndex();
    if (m_multiplierIndex < 0) {
        m_multiplierIndex = m_flowerManager->GetMultiplierIndex(*ev, slot);
        m_superSpinMultipliers = m_flowerManager->GetSuperSpinMultiplierIndexes(*ev);
    } else if (IsSuperSpin()) {
        m_multiplierIndex = m_superSpinMultipliers[slot];
    }
}

void FlowerCoopEventWheel::SaveLocalMultiplier() {
    m_superSpinMultipliers[m_playArea->SlotIndex()] = m_multiplierIndex;
}

// --- How the wheel looks

void FlowerCoopEventWheel::UpdateWheelUI() {
    bool isSuperSpin = IsSuperSpin();
    m_wheelStateSwitcher->ChangeState(isSuperSpin ? "SuperWheel" : "RegularWheel");
    m_spinButton->SetEnabledForPlayer(true);
    m_multiplierButton->SetInteractable(true);
    ShowTokens(isSuperSpin);
    ShowMultiplier();
    if (isSuperSpin) TurnIntoSuperWheel();
}

void FlowerCoopEventWheel::ShowTokens(bool isSuperSpin) {
    m_tokenCount->SetText(std::to_string(m_flowerManager->GetTokenCount(*EventReference())));
    m_tokenCount->Owner()->SetActive(!isSuperSpin);
    m_freeSpinLabel->SetActive(isSuperSpin);
}

void FlowerCoopEventWheel::ShowMultiplier() {
    bool isSuperSpin = IsSuperSpin(), isAffordable = HasTokensFor(Multiplier());
    bool isBest = m_multiplierIndex >= BestMultiplierIndex();
    m_multiplierText->SetArgument("multiplier", Multiplier());
    m_multiplierLooks->ChangeState(isSuperSpin || !isAffordable ? "Disabled" : isBest ? "Highest" : "Usual");
    m_spinButton->RefreshButtonUI(isSuperSpin, isAffordable);
    auto ev = EventReference();
    auto& table = isSuperSpin ? ev->superSpinnerRewards : ev->spinnerRewards;
    for (int index = 0; index < std::ssize(m_wheelSectors); ++index)
        m_wheelSectors[index]->SetScoreValue(table[index].value, Multiplier(), isSuperSpin);
}

void FlowerCoopEventWheel::TurnIntoSuperWheel() {
    ChangeToSuperWheelAsync().Forget();
    Vibrate(0.7f, 0.3f);
    FlowerCoopAudioStatics::OnWheelTransition(/*isSuper=*/true);
}

Task<> FlowerCoopEventWheel::ChangeToSuperWheelAsync() {
    m_spinButton->SetEnabledForPlayer(false);
    m_superSpinChangeAnimation->Play();
    co_await Settled(Delay(m_superSpinChangeAnimation->Length(), m_cts.Token()));
    if (m_spinButton && (!m_isSpinning || m_isAutoSpinning)) m_spinButton->SetEnabledForPlayer(true);
}

Task<> FlowerCoopEventWheel::ShowNoticeAsync(Ref<ClipPlayer> notice, float seconds) {
    if (notice->Owner()->IsActive()) co_return;
    notice->Owner()->SetActive(true);
    notice->Play();
    co_await Settled(Delay(seconds, m_cts.Token()));
    if (notice) notice->Owner()->SetActive(false);
}

void FlowerCoopEventWheel::ShowNoSpinsNotification() { ShowNoticeAsync(m_noSpinsWarning, NO_SPINS_SECONDS).Forget(); }

// --- The multiplier

void FlowerCoopEventWheel::OnMultiplierTapped() {
    if (IsSuperSpin())
        ShowNoticeAsync(m_multiplierOnSuperSpinWarning, SUPER_SPIN_WARNING_SECONDS).Forget();
    else
        NextMultiplierClicked();
}

void FlowerCoopEventWheel::NextMultiplierClicked() {
    m_multiplierIndex = (m_multiplierIndex + 1) % static_cast<int>(EventReference()->multipliers.size());
    FlowerCoopAudioStatics::OnMultiplierButtonClicked(Multiplier());
    ShowMultiplier();
    for (auto& sector : m_wheelSectors) sector->GrowEffect();
    m_scaleNumbersParticles->Play();
    if (m_multiplierIndex == BestMultiplierIndex() && m_multiplierIndex > 0) m_multiplierButtonParticles->Play();
}

Task<> FlowerCoopEventWheel::OfferMultiplierAsync() {
    bool isBusy = m_tutorialHandler && m_tutorialHandler->AutoSpinTutorialActive();
    if (m_multiplierTooltipShown || isBusy || !HasTokensFor(m_multiplierTooltipTriggerAmount) ||
        m_multiplierIndex >= BestMultiplierIndex())
        co_return;
    auto token = m_cts.Token();
    co_await Delay(0.3f, token);
    m_multiplierTooltipShown = true;
    ShowNoticeAsync(m_multiplierTooltip, OFFER_SECONDS).Forget();
    co_await Delay(0.4f, token);
    m_multiplierButtonParticles->Play();
}

// --- One spin

void FlowerCoopEventWheel::SpinButtonClicked(Action<> onEndCallback) {
    if (m_isSpinning || (m_tutorialHandler && m_tutorialHandler->SpinBlockedByTutorial())) return;
    if (!HasEnoughTokens()) return ShowNoSpinsNotification();
    if (m_nextAutoSpin) m_nextAutoSpin->Kill();
    m_isAutoSpinning = IsAutoSpinActivated;
    int multiplier = Multiplier();
    bool wasSuperSpin = IsSuperSpin();
    int sectorIndex =
        m_flowerManager->SpinWheel(*EventReference(), m_playArea->SlotIndex(), multiplier, IsInTutorial());
    if (sectorIndex < 0) {  // The partner may have completed the flower, or the event may have gone.
        StopAutoSpin();
        return UpdateWheelUI();
    }
    m_playArea->SetCloseButtonState(false);
    Visit.MaxMultiplierUsed = std::max(Visit.MaxMultiplierUsed, multiplier);
    Visit.TokensUsed += wasSuperSpin ? 0 : multiplier;
    ++Visit.SpinsUsed;
    if (!IsSuperSpin()) m_multiplierIndex = std::min(m_multiplierIndex, BestMultiplierIndex());
    if (!m_isAutoSpinning) m_spinButton->SetEnabledForPlayer(false);
    m_multiplierButton->SetInteractable(false);
    m_multiplierLooks->ChangeState("Disabled");
    ShowTokens(wasSuperSpin);
    SpinAsync(sectorIndex, wasSuperSpin, std::move(onEndCallback)).Forget();
}

Task<> FlowerCoopEventWheel::SpinAsync(int sectorIndex, bool wasSuperSpin, Action<> onEndCallback) {
    m_isSpinning = true;
    auto spin = PlaySpinAsync(sectorIndex, wasSuperSpin);
    co_await Settled(spin);
    if (!Owner()) co_return;
    m_isSpinning = false;
    if (spin.Status() != TaskStatus::Succeeded) {
        if (m_turning) m_turning->Complete();
        StopAutoSpin();
        m_playArea->UpdateUI();
        if (spin.Status() == TaskStatus::Failed) UpdateWheelUI();
        co_return spin.Result();
    }
    if (!m_isAutoSpinning) m_playArea->SetCloseButtonState(true);
    m_playArea->AnimateFlowerReactionAsync().Forget();
    if (onEndCallback) onEndCallback();
}

Task<> FlowerCoopEventWheel::PlaySpinAsync(int sectorIndex, bool wasSuperSpin) {
    auto token = m_cts.Token();
    if (auto flower = m_playArea->FlowerTapAnimator()) flower->SetTapState(false);
    auto config = DrawSpinConfig();
    auto& offsets = config->PossibleFinalPositions;
    int offset = offsets.empty() ? 0 : offsets[Random::Shared().Range(0, static_cast<int>(offsets.size()))];
    float target = SECTOR_ANGLE * static_cast<float>(sectorIndex) + static_cast<float>(offset + 360 * config->Spins);
    m_wheelTransform->SetLocalAngle(std::fmod(m_wheelTransform->LocalAngle(), 360.0f));
    m_turning = config->GetSequence(m_wheelTransform, -target);
    Vibrate(config->SpinVibrationAmplitude, config->SpinVibrationDuration);
    BlurAsync(config).Forget();
    FlowerCoopAudioStatics::OnWheelSpin();
    co_await Delay(config->GetDuration(), token);

    auto& sector = m_wheelSectors[sectorIndex];
    auto ev = EventReference();
    bool winsSuperSpin = !wasSuperSpin && ev->spinnerRewards[sectorIndex].IsSuperSpin();
    if (winsSuperSpin)
        sector->GrowEffect();
    else
        sector->AbsorbEffect(m_hoseStartTransform->Position());
    FlowerCoopAudioStatics::OnWheelStop();
    co_await Delay(RESULT_SECONDS, token);
    m_playArea->UpdateUI();
    UpdateWheelUI();
}

Ref<FlowerCoopSpinAnimationConfig> FlowerCoopEventWheel::DrawSpinConfig() const {
    float total = 0;
    for (auto& config : m_spinConfigs) total += config->ProbabilityToUseThisConfig;
    float drawn = Random::Shared().Unit() * total;
    for (auto& config : m_spinConfigs) {
        if (drawn < config->ProbabilityToUseThisConfig) return config;
        drawn -= config->ProbabilityToUseThisConfig;
    }
    return m_spinConfigs.at(0);
}

Task<> FlowerCoopEventWheel::BlurAsync(Ref<FlowerCoopSpinAnimationConfig> config) {
    auto token = m_cts.Token();
    co_await Delay(config->TimeToActivateBlur, token);
    Fade(m_blurred, 1, 0, config->TimeToDisableBlur);
    Fade(m_sharpPegs, 0, 1, config->TimeToDisableBlur);
    for (auto& sector : m_wheelSectors) sector->FadeEffect(0, 0, /*duration=*/0);
    co_await Delay(config->TimeToActivateSectorsBlur, token);
    for (auto& sector : m_wheelSectors) sector->FadeEffect(0, 1, config->TimeToDisableSectorsBlur);
}

// --- Automatic spins

void FlowerCoopEventWheel::StopAutoSpin() {
    m_isAutoSpinning = IsAutoSpinActivated = false;
    m_playArea->SetCloseButtonState(true);
    ShowMultiplier();
}

void FlowerCoopEventWheel::AutoSpin() {
    if (m_tutorialHandler) m_tutorialHandler->SetAutoSpinTutorialAsSeen();
    if (m_isSpinning) return;  // The next spin follows this one.
    if (!IsAutoSpinActivated || m_flowerManager->IsSlotCompleted(*EventReference(), m_playArea->SlotIndex()))
        return StopAutoSpin();
    if (!HasEnoughTokens()) {
        ShowNoSpinsNotification();
        return StopAutoSpin();
    }
    SpinButtonClicked([self = Ref(this)] {
        self->m_nextAutoSpin =
            CallAfter(self->m_timeBetweenAutoSpins, {self, &FlowerCoopEventWheel::AutoSpin}, self->Owner());
    });
}

COMPONENT(FlowerCoopEventWheel);

}  // namespace game::events::flowercoop
