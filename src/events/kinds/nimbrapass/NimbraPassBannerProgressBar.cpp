#include "events/kinds/nimbrapass/NimbraPassBannerProgressBar.h"

#include "audio/radio/RadioChannel.h"
#include "engine/core/Time.h"
#include "engine/text/RichText.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "shared/sound/sessions/NimbraPassRadioSession.h"

namespace game::events::nimbrapass {

using OnBannerFill = audio::RadioChannel<sound::NimbraPassRadioSession::OnBannerFill>;

void NimbraPassBannerProgressBar::Describe(Fields& f) { STORED(m_progressFill, m_progressText, m_tierIndicator); }

NimbraPassBannerProgressBar::Segment NimbraPassBannerProgressBar::GetSegment(const std::vector<int>& prices,
                                                                             float score) {
    if (prices.empty()) return {};
    auto next = std::ranges::find_if(prices, [=](int price) { return static_cast<float>(price) > score; });
    if (next == prices.end()) --next;
    int start = next == prices.begin() ? 0 : *std::prev(next);
    int needed = *next - start;
    float collected = std::min(score - static_cast<float>(start), static_cast<float>(needed));
    return {.tier = static_cast<int>(next - prices.begin()),
            .collected = static_cast<int>(collected),
            .needed = needed,
            .fill = needed > 0 ? collected / static_cast<float>(needed) : 1};
}

void NimbraPassBannerProgressBar::Setup(std::vector<int> prices, int score, Action<> onArrived) {
    Arrive();
    m_prices = std::move(prices);
    m_onArrived = std::move(onArrived);
    m_target = Within(score);
    m_score = static_cast<float>(m_target);
    Show();
}

void NimbraPassBannerProgressBar::AnimateTo(int score, bool isFinal, bool isCovered) {
    m_target = Within(score);
    m_isFinal = isFinal;
    if (m_isAnimating) return;
    m_isAnimating = true;
    m_isCovered = isCovered;
    if (!Owner()->IsActive()) return CompleteAnimation();
    OnBannerFill::Send({.IsFilling = true});
    m_animation = StartRoutine(Animate());
}

Routine NimbraPassBannerProgressBar::Animate() {
    constexpr float TIER_SECONDS = 1.2f, LONGEST_SECONDS = 2, SLIDE_SECONDS = 0.35f, SLIDE_WAY = 104;
    if (m_isCovered) co_await AnchoredYTo(Owner(), -SLIDE_WAY, SLIDE_SECONDS)->SetEase(Ease::OutBack)->Done();
    auto target = [this] { return static_cast<float>(m_target); };
    while (m_score < target() || !m_isFinal) {
        co_await Frames(1);
        // A way through many tiers is faster.
        auto tier = static_cast<float>(GetSegment(m_prices, m_score).needed);
        float speed = std::max(tier / TIER_SECONDS, (target() - m_score) / LONGEST_SECONDS);
        m_score = std::min(target(), m_score + speed * Time::Delta());
        Show();
    }
    if (m_isCovered) co_await AnchoredYTo(Owner(), 0, SLIDE_SECONDS)->SetEase(Ease::InBack)->Done();
    CompleteAnimation();
}

void NimbraPassBannerProgressBar::CompleteAnimation() {
    if (Arrive()) m_onArrived();
}

bool NimbraPassBannerProgressBar::Arrive() {
    if (!std::exchange(m_isAnimating, false)) return false;
    std::exchange(m_animation, {}).Stop();
    Tween::KillAll(Owner());
    Owner()->Rect().SetAnchoredPosition({Owner()->Rect().AnchoredPosition().x, 0});
    m_score = static_cast<float>(m_target);
    m_isFinal = true;
    Show();
    OnBannerFill::Send({.IsFilling = false});
    return true;
}

void NimbraPassBannerProgressBar::Show() {
    auto segment = GetSegment(m_prices, m_score);
    m_progressFill->SetFillAmount(segment.fill);
    m_progressText->SetText(std::to_string(segment.collected) + "/" + std::to_string(segment.needed));
    m_tierIndicator->SetText(std::to_string(segment.tier + 1));
}

COMPONENT(NimbraPassBannerProgressBar);

}  // namespace game::events::nimbrapass
