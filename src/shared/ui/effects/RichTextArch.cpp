#include "shared/ui/effects/RichTextArch.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "framework/ui/localisation/Localizer.h"

namespace game::ui {

void RichTextComponentProcessor::OnAwake() { m_textComponent = Find<RichText>(); }

void RichTextArch::Describe(Fields& f) {
    f("m_localizer", m_localizer)("m_disableForLocalizations", m_disableForLocalizations);
    f("m_positionCurve", m_positionCurve)("m_playOnAwake", m_playOnAwake);
}

void RichTextArch::OnAwake() {
    RichTextComponentProcessor::OnAwake();
    if (m_playOnAwake) StartRoutine(BendTextSequence());
}

void RichTextArch::OnEnabled() {
    Signals::Connect<TextChanged>(this, &RichTextArch::OnTextChanged);
    ApplyArc();
}

void RichTextArch::OnDisabled() { Signals::Disconnect<TextChanged>(this, &RichTextArch::OnTextChanged); }

void RichTextArch::OnTextChanged(TextChanged& changed) {
    if (changed.label == m_textComponent) ApplyArc();
}

bool RichTextArch::DisableArch() const {
    if (m_disableForLocalizations.empty()) return false;
    auto localizer = m_localizer ? m_localizer : Localizer::Instance();
    return std::ranges::count(m_disableForLocalizations, localizer->CurrentLocale()) > 0;
}

float RichTextArch::GetCurveSpan(float textWidth) const {
    return OwnerPtr()->HasRect() ? std::max(textWidth, OwnerPtr()->Rect().Size().x) : textWidth;
}

Routine RichTextArch::BendTextSequence() {
    constexpr float INTERVAL = 0.025f;
    if (DisableArch()) co_return;
    for (;;) {
        ApplyArc();
        co_await Seconds(INTERVAL);
    }
}

void RichTextArch::ApplyArc() {
    if (m_isApplyingArc || !m_textComponent || DisableArch()) return;
    m_isApplyingArc = true;
    try {
        m_textComponent->Refresh();
        Bend();
    } catch (...) {
        m_isApplyingArc = false;
        throw;
    }
    m_isApplyingArc = false;
}

// The curve repeats beyond its ends.
float RichTextArch::HeightAt(float t) const {
    if (m_positionCurve.Empty()) return 0;
    float first = m_positionCurve.Keys().front().time, period = m_positionCurve.Length() - first;
    if (period > 0) t -= period * std::floor((t - first) / period);
    return m_positionCurve.Evaluate(t) * CURVE_SCALE;
}

void RichTextArch::Bend() {
    constexpr float SLOPE_STEP = 0.0001f;
    Area bounds = m_textComponent->TextBounds();
    float span = GetCurveSpan(bounds.Size().x);
    if (span <= 0) return;
    auto vertices = m_textComponent->Vertices();
    for (auto& character : m_textComponent->Characters()) {
        if (!character.visible) continue;
        auto own = vertices.subspan(character.firstVertex, character.vertices);
        Vec2 anchor((own[0].at.x + own[2].at.x) / 2, character.baseline);
        float t = (anchor.x - bounds.Center().x) / span + 0.5f, height = HeightAt(t);
        float angle = Vec2(span * SLOPE_STEP, HeightAt(t + SLOPE_STEP) - height).Angle();
        for (auto& vertex : own) vertex.at = anchor + Vec2(0, height) + (vertex.at - anchor).Turned(angle);
    }
}

COMPONENT(RichTextArch);

}  // namespace game::ui
