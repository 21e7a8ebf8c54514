#include "shared/ui/animators/LeaderboardButtonAnimator.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/Fade.h"
#include "engine/ui/Image.h"

namespace game::ui {

void LeaderboardButtonAnimator::Describe(Fields& f) {
    f("arrowUp", m_arrowUp)("arrowDown", m_arrowDown)("button", m_button)("text", m_text);
    f("m_upArrowGlow", m_upArrowGlow)("m_downArrowGlow", m_downArrowGlow)("moveDistance", m_moveDistance);
    f.Operation("MoveUp", this, &LeaderboardButtonAnimator::MoveUp);
    f.Operation("MoveDown", this, &LeaderboardButtonAnimator::MoveDown);
}

void LeaderboardButtonAnimator::OnAwake() {
    m_arrowUpInitPos = m_arrowUp->LocalPosition();
    m_arrowDownInitPos = m_arrowDown->LocalPosition();
}

Ref<TweenSequence> LeaderboardButtonAnimator::AddSequence() {
    return Sequences.emplace_back(TweenSequence::Make(Owner()));
}

void LeaderboardButtonAnimator::AnimatePositionChange(bool moveUp, int newNumber) {
    m_arrowUp->SetActive(false);
    m_arrowDown->SetActive(false);
    AnimateNumber(newNumber, moveUp);
}

void LeaderboardButtonAnimator::AnimateNumber(int newNumber, bool moveUp) {
    std::erase_if(Sequences, [](auto& old) { return !old->IsRunning(); });
    auto label = m_text->Owner();
    auto sequence = AddSequence();
    sequence->AppendWait(2)->Append(ScaleTo(label, 0.95f, 0.1f));
    sequence->Append(ColorTo(m_text, m_text->Tint().WithAlpha(0.2f), 0.4f))->Join(ScaleTo(label, 3, 0.4f));
    sequence->AppendCall([this, newNumber, moveUp] {
        m_text->SetTint(m_text->Tint().WithAlpha(1));
        m_text->SetText(std::to_string(newNumber));
        AnimateArrow(moveUp);
        PulseButton();
    });
    sequence->Append(ScaleTo(label, 1, 0.2f));
}

void LeaderboardButtonAnimator::PulseButton() {
    AddSequence()->Append(ScaleTo(m_button, 0.85f, 0.3f))->Append(ScaleTo(m_button, 1, 0.15f));
}

void LeaderboardButtonAnimator::AnimateArrow(bool moveUp) {
    constexpr float SECONDS = 0.6f;
    auto& arrow = moveUp ? m_arrowUp : m_arrowDown;
    auto& glow = moveUp ? m_upArrowGlow : m_downArrowGlow;
    Vec2 start = moveUp ? m_arrowUpInitPos : m_arrowDownInitPos;
    auto sequence = GetSequence();
    glow->SetTint(glow->Tint().WithAlpha(0.7f));
    arrow->SetLocalScale(1.1f);
    arrow->SetLocalPosition(start);
    arrow->SetActive(true);
    sequence->Append(LocalMoveTo(arrow, start + Vec2(0, moveUp ? m_moveDistance : -m_moveDistance), SECONDS));
    sequence->Join(ScaleTo(arrow, 1, SECONDS))->Append(ColorTo(glow, glow->Tint().WithAlpha(0), SECONDS));
}

COMPONENT(LeaderboardButtonAnimator);

}  // namespace game::ui
