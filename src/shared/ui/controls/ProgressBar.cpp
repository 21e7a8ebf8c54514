#include "shared/ui/controls/ProgressBar.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"
#include "framework/runtime/AsyncTaskExtensions.h"

namespace game::ui {

void ProgressBar::Describe(Fields& f) {
    f("m_animationSpeed", m_animationSpeed)("m_progressFill", m_progressFill)("m_progressText", m_progressText);
}

float ProgressBar::FillAmount() const { return m_progressFill ? m_progressFill->FillAmount() : 0; }

void ProgressBar::SetFillAmount(float amount) {
    if (m_progressFill) m_progressFill->SetFillAmount(amount);
    m_onFillUpdated(amount);
}

void ProgressBar::CalculateAndSetFillAmount(int score) {
    if (Model()) SetFillAmount(Model()->CalculateFillAmount(score));
}

void ProgressBar::SetProgressText(const std::string& text) {
    if (m_progressText) m_progressText->SetText(text);
}

void ProgressBar::ShowCount(int count, int total) {
    SetFillAmount(total < 1 ? 0 : static_cast<float>(count) / static_cast<float>(total));
    SetProgressText(std::to_string(count) + "/" + std::to_string(total));
}

Task<> ProgressBar::AnimateFillAsync(float startFill, float endFill, CancelToken ct, float speedMultiplier) {
    constexpr float SLOWEST = 0.01f;
    float distance = std::abs(endFill - startFill);
    if (distance <= 1e-6f * std::max(std::abs(startFill), std::abs(endFill))) co_return;

    float seconds = distance / std::max(m_animationSpeed * speedMultiplier, SLOWEST);
    Ref<Tween> tween = TweenFloat(startFill, endFill, seconds, {this, &ProgressBar::SetFillAmount}, Owner());
    tween->SetEase(Ease::Linear);
    if (auto replaced = std::exchange(m_fillTween, tween)) replaced->Kill();

    co_await runtime::EndOf(tween, std::move(ct));
    if (m_fillTween == tween) SetFillAmount(endFill);
}

Task<> ProgressBar::CalculateAndAnimateFillAsync(int fromScore, int toScore, CancelToken ct) {
    if (!Model()) co_return;
    co_await AnimateFillAsync(Model()->CalculateFillAmount(fromScore), Model()->CalculateFillAmount(toScore), ct);
}

Vec2 ProgressBar::GetFillEndPosition() const {
    if (!m_progressFill) return OwnerPtr()->Position();
    auto from = m_progressFill->Shape().from;
    float part = from == FillFrom::Right || from == FillFrom::Top ? 1 - FillAmount() : FillAmount();
    Area rect = m_progressFill->Owner()->Rect().Local();
    Vec2 edge = Lerp(rect.min, rect.max, Clamp01(part));
    return m_progressFill->Owner()->ToWorld(rect.Size().x >= rect.Size().y ? Vec2(edge.x, 0) : Vec2(0, edge.y));
}

COMPONENT(ProgressBar);

}  // namespace game::ui
