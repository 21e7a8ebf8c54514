#include "events/ui/MultiplierBar.h"

#include "engine/text/RichText.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"

namespace game::events {

void MultiplierBar::Describe(Fields& f) {
    STORED(m_multipliers, m_selectedMultiplier, m_emptyMultiplier, m_lossAversionMultiplier);
    STORED(m_selectedTextMultiplier, m_emptyTextMultiplier, m_ColorAnimationDuration);
    STORED(m_multiplierAnimationDelay, m_multiplierPreAnimationDelay, m_multiplierIncreaseAnimationDelay);
}

int MultiplierBar::TierOf(int winStreak) const {
    return std::max(std::min(winStreak, static_cast<int>(m_multipliers.size()) - 1), 0);
}

void MultiplierBar::Paint(int tier, const Look& look) {
    auto& block = m_multipliers.at(static_cast<std::size_t>(tier));
    block->Find<Image>()->SetTint(look.block);
    block->FindInChildren<RichText>(Include::Inactive)->SetTint(look.text);
}

void MultiplierBar::Setup(int winStreak, const std::vector<int>& multipliers) {
    for (std::size_t i = 0; i < std::min(m_multipliers.size(), multipliers.size()); ++i) {
        int tier = static_cast<int>(i);
        Paint(tier, tier == TierOf(winStreak) ? Selected() : Empty());
        m_multipliers[i]->FindInChildren<RichText>(Include::Inactive)->SetText("x" + std::to_string(multipliers[i]));
    }
}

void MultiplierBar::AnimateLossAversion(int winStreak, const std::vector<int>& multipliers) {
    Setup(winStreak, multipliers);
    AnimateAsync(TierOf(winStreak)).Forget();
}

void MultiplierBar::AnimateMultiplierIncrease(int oldWinStreak, int newWinStreak, const std::vector<int>& multipliers) {
    Setup(oldWinStreak, multipliers);
    AnimateIncreaseAsync(TierOf(oldWinStreak), TierOf(newWinStreak)).Forget();
}

Task<> MultiplierBar::Wait(int milliseconds) { return Delay(static_cast<float>(milliseconds) / 1000, DestroyToken()); }

Task<> MultiplierBar::AnimateAsync(int tier) {
    co_await Wait(m_multiplierPreAnimationDelay);
    for (int i = tier; i >= 0; --i) {
        Paint(i, {i == tier ? m_selectedMultiplier : m_lossAversionMultiplier, m_selectedTextMultiplier});
        co_await Wait(m_multiplierAnimationDelay + (i == 0 ? m_multiplierPreAnimationDelay : 0));
        Paint(i, Empty());
    }
}

Task<> MultiplierBar::AnimateIncreaseAsync(int oldTier, int newTier) {
    if (oldTier == newTier) co_return;  // A streak that grows beyond the last block keeps that block lit.
    co_await Wait(m_multiplierPreAnimationDelay);
    AnimateBlockColor(oldTier, Selected(), Empty());
    for (int i = oldTier + 1; i <= newTier; ++i) {
        AnimateBlockColor(i, Empty(), Selected());
        PunchScale(m_multipliers[static_cast<std::size_t>(i)], {0.2f, 0.2f}, /*duration=*/0.3f, /*swings=*/2);
        co_await Wait(m_multiplierIncreaseAnimationDelay);
        if (i < newTier) AnimateBlockColor(i, Selected(), Empty());
    }
}

void MultiplierBar::AnimateBlockColor(int tier, const Look& from, const Look& to) {
    auto blend = [=, this](float t) { Paint(tier, {Lerp(from.block, to.block, t), Lerp(from.text, to.text, t)}); };
    blend(0);
    float seconds = static_cast<float>(m_ColorAnimationDuration) / 1000;
    TweenFloat(0, 1, seconds, blend, Owner())->SetEase(Ease::Linear)->SetUnscaled();
}

COMPONENT(MultiplierBar);

}  // namespace game::events
