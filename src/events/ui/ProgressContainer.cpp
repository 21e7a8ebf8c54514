#include "events/ui/ProgressContainer.h"

#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"

namespace game::events {

void ProgressContainer::Describe(Fields& f) {
    STORED(m_progressCounter, m_progressFill, m_tierIndicator, m_bonusIcon, m_bonusTooltip, m_text, m_currencyImg,
           m_completionIcon, m_completionParticles);
}

float ProgressContainer::FillAmount() const { return m_progressFill->FillAmount(); }

void ProgressContainer::SetFillAmount(float amount) { m_progressFill->SetFillAmount(Clamp01(amount)); }

float ProgressContainer::FillHeight() const { return m_progressFill->Owner()->Rect().Size().y; }

void ProgressContainer::SetProgressToken(const Ref<Sprite>& token) {
    if (token && m_currencyImg) m_currencyImg->SetSprite(token);
}

void ProgressContainer::SetCompletionIcon(const Ref<Sprite>& sprite) {
    if (sprite && m_completionIcon) m_completionIcon->SetSprite(sprite);
}

// --- The bonus for moves that are left

void ProgressContainer::SetupProgressContainer(int movesLeftMax, const Ref<Sprite>& token) {
    SetProgressToken(token);
    if (!m_bonusIcon) return;
    m_bonusIcon->Owner()->SetActive(m_bonusTooltip && movesLeftMax > 0);
    if (!m_bonusTooltip) return;
    SetBonusContent(movesLeftMax);
    m_bonusTooltip->Owner()->SetActive(false);
    if (movesLeftMax <= 0) return;
    for (auto& button : {m_bonusIcon, m_bonusTooltip}) {
        button->OnClick().Clear();
        button->OnClick().Add(this, &ProgressContainer::ToggleTooltip);
    }
}

void ProgressContainer::SetBonusContent(int amount) {
    if (m_text) m_text->SetArgument("n", amount);
}

void ProgressContainer::ToggleTooltip() {
    m_bonusTooltip->Owner()->SetActive(!m_bonusTooltip->Owner()->IsActiveSelf());
}

void ProgressContainer::ShowTooltip() {
    Owner()->SetActive(true);
    if (m_bonusTooltip) StartRoutine(FadeTooltipIn());
}

Routine ProgressContainer::FadeTooltipIn() {
    constexpr float DELAY = 0.5f, DURATION = 0.25f;
    co_await Seconds(DELAY);
    m_bonusTooltip->Owner()->SetActive(true);
    auto group = m_bonusTooltip->Owner()->FindOrAdd<CanvasGroup>();
    for (float elapsed = 0; elapsed < DURATION; elapsed += Time::Delta()) {
        group->SetAlpha(elapsed / DURATION);
        co_await Frames();
    }
    group->SetAlpha(1);
}

// --- The bar

void ProgressContainer::SetProgressBar(float fill, int collected, int max, int tier) {
    SetFillAmount(fill);
    if (m_progressCounter)
        m_progressCounter->SetText(std::to_string(std::max(0, std::min(collected, max))) + "/" + std::to_string(max));
    if (m_tierIndicator && tier >= 0) m_tierIndicator->SetText(std::to_string(tier + 1));
}

void ProgressContainer::SetCounter(int value) {
    if (m_progressCounter) m_progressCounter->SetText(std::to_string(value));
}

Routine ProgressContainer::ProgressBarFill(int given, int score, int price) {
    constexpr float BARS_PER_SECOND = 3;
    int newScore = score - given, threshold = price - given;
    float target = threshold > 0 ? Clamp01(static_cast<float>(newScore) / static_cast<float>(threshold)) : 1;
    float fill = FillAmount() > target ? 0 : FillAmount();
    while (fill < target) {
        fill = std::min(target, fill + BARS_PER_SECOND * Time::Delta());
        auto collected = static_cast<int>(std::nearbyint(fill * static_cast<float>(threshold)));
        SetProgressBar(fill, std::min(newScore, collected), threshold, /*tier=*/-1);
        co_await Frames();
    }
    SetProgressBar(target, newScore, threshold, /*tier=*/-1);
    if (target < 1 || !m_completionParticles) co_return;
    m_completionParticles->SetActive(false);  // They must also play for the second tier of one replay.
    m_completionParticles->SetActive(true);
}

COMPONENT(ProgressContainer);

}  // namespace game::events
