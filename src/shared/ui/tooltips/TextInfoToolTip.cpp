/*
 * Holds one text, optionally pops up, and can narrow itself to that text or close after a delay.
 */
#include "shared/ui/tooltips/TextInfoToolTip.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/Tween.h"
#include "engine/ui/LayoutGroup.h"
#include "framework/ui/localisation/Localizer.h"

namespace game::ui {

void TextInfoToolTip::Describe(Fields& f) {
    ToolTip::Describe(f);
    f("m_text", m_text)("m_minWidth", m_minWidth);
}

// The width is kept before ShrinkToText changes it, so later texts are still measured against the
// authored one.
void TextInfoToolTip::OnAwake() { m_authoredWidth = OwnerPtr()->HasRect() ? OwnerPtr()->Rect().Size().x : m_minWidth; }

void TextInfoToolTip::SetText(const std::string& text, bool animated) {
    m_text->SetText(text);
    if (!animated) return;
    Tween::KillAll(Owner());
    // With a tip the tooltip unfolds only in height; without one it grows in both directions.
    ScaleTo(Owner(), 1, ShowAnimationDuration)->SetFrom({HasTip() ? 1.0f : 0.0f, 0})->SetEase(Ease::OutBack);
}

void TextInfoToolTip::ShrinkToText() {
    auto group = m_text->Owner()->FindInParents<LineLayout>();
    if (!group || !OwnerPtr()->HasRect()) return;
    float padding = group->Padding().min.x + group->Padding().max.x;
    float preferred = m_text->PreferredSize(m_authoredWidth - padding).x;
    auto& rect = OwnerPtr()->Rect();
    // With a padding of 40 and an authored width of 600, a text of 300 gives 340, while one of 100
    // gives 140 and is raised to the default minimum of 250.
    rect.SetSize({Clamp(preferred + padding, m_minWidth, m_authoredWidth), rect.Size().y});
}

COMPONENT(TextInfoToolTip);
COMPONENT(CenteredTextInfoTooltip);

void SpeechBubbleTooltip::ShowTooltip(const std::string& key) {
    constexpr float SECONDS_SHOWN = 2;
    SetText(Localizer::Localize(key));
    CallAfter(SECONDS_SHOWN, Action<>(this, &ToolTip::Close), Owner());
}

COMPONENT(SpeechBubbleTooltip);

}  // namespace game::ui
