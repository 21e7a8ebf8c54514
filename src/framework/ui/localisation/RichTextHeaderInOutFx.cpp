#include "framework/ui/localisation/RichTextHeaderInOutFx.h"

#include <numeric>
#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "framework/ui/widgets/LooksDice.h"

namespace game::ui {

using Order = RichTextHeaderInOutFx::animType;

static Order Resolve(Order authored, Order last) {
    constexpr int ORDERS = 5;
    if (authored == Order::Any) return static_cast<Order>(LooksDice().Range(0, static_cast<int>(Order::Edges)));
    if (authored == Order::Cycle) return static_cast<Order>((static_cast<int>(last) + 1) % ORDERS);
    return authored;
}

void RichTextHeaderInOutFx::Describe(Fields& f) {
    f("m_radiusEnd", m_radiusEnd)("m_radiusStart", m_radiusStart);
    f("singleAnimDuration", m_singleAnimDuration)("singleFadeDuration", m_singleFadeDuration);
    f("m_animationFromStart", m_animationFromStart)("m_timeAnimation", m_timeAnimation);
    f("m_driver", m_driver)("m_fade", m_fade)("m_scale", m_scale);
    f("m_attenuation", m_attenuation)("m_freq", m_freq)("m_scaleMultiplier", m_scaleMultiplier);
    f("m_lineHeight", m_lineHeight)("animationType", m_animationType)("fadeType", m_fadeType);
    f("m_specialCharacters", m_specialCharacters);
}

void RichTextHeaderInOutFx::OnEnabled() {
    m_actualAnimType = Resolve(m_animationType, m_actualAnimType);
    m_actualFadeType = Resolve(m_fadeType, m_actualFadeType);
    m_text = Find<RichText>();
    m_text->SetTint(m_text->Tint().WithAlpha(1));
    Signals::Connect<TextChanged>(this, &RichTextHeaderInOutFx::OnTextChanged);
    m_text->Refresh();
}

void RichTextHeaderInOutFx::OnDisabled() {
    Signals::Disconnect<TextChanged>(this, &RichTextHeaderInOutFx::OnTextChanged);
    if (m_text) m_text->SetTint(m_text->Tint().WithAlpha(0));
}

void RichTextHeaderInOutFx::OnLateFrame() {
    if (m_animationFromStart) {
        m_driver = m_timeAnimation > 0 ? Clamp01(m_timeElapsed / m_timeAnimation) : 1;
        m_timeElapsed += Time::Delta();
    }
    UpdateMesh();
}

void RichTextHeaderInOutFx::OnTextChanged(TextChanged& changed) {
    if (changed.label != m_text) return;
    auto vertices = m_text->Vertices();
    m_restVertices.assign(vertices.begin(), vertices.end());
    SetupRnd(static_cast<int>(m_text->Characters().size()));
    UpdateMesh();
}

void RichTextHeaderInOutFx::SetupRnd(int count) {
    m_rnd.resize(static_cast<std::size_t>(count));
    std::iota(m_rnd.begin(), m_rnd.end(), 0);
    LooksDice().Shuffle(m_rnd);
}

int RichTextHeaderInOutFx::Rank(int index, int count, animType order) const {
    int last = count - 1, mirror = last - index;
    int edgeRank = 2 * index > last ? 2 * mirror + 1 : 2 * index;
    switch (order) {
        case Order::Left: return index;
        case Order::Right: return mirror;
        case Order::Center: return last - edgeRank;
        case Order::Edges: return edgeRank;
        case Order::Random: return m_rnd.at(static_cast<std::size_t>(index));
        default: throw ArgumentError("The order of the characters was not resolved.");
    }
}

float RichTextHeaderInOutFx::AnimT(float t, float duration, int index, int count, animType order) const {
    if (duration == 0) duration = 0.001f;
    float step = count > 1 ? (1 - duration) / static_cast<float>(count - 1) : 0;
    return Clamp01((t - step * static_cast<float>(Rank(index, count, order))) / duration);
}

Vec2 RichTextHeaderInOutFx::PivotOf(const TextCharacter& character) const {
    constexpr float APOSTROPHE_DROP = 25;
    Vec2 low = m_restVertices[character.firstVertex].at, high = m_restVertices[character.firstVertex + 2].at;
    Vec2 pivot((low.x + high.x) / 2, character.baseline);
    auto special = std::ranges::find_if(m_specialCharacters, [&](auto& entry) {
        std::size_t at = 0;
        return !entry.character.empty() && NextCodePoint(entry.character, at) == character.code;
    });
    if (special != m_specialCharacters.end()) pivot = special->position == CharacterCentrePosition::Top ? low : high;
    if (character.code == U'\'') pivot.y = Clamp(pivot.y, low.y, high.y) - APOSTROPHE_DROP;
    return pivot;
}

void RichTextHeaderInOutFx::UpdateMesh() {
    auto characters = m_text->Characters();
    auto vertices = m_text->Vertices();
    int count = static_cast<int>(characters.size());
    float lineOffset = m_lineHeight * static_cast<float>(m_text->LineCount() - 1) / 2;
    for (int i = 0; i < count; ++i) {
        auto& character = characters[static_cast<std::size_t>(i)];
        if (!character.visible) continue;
        float motion = AnimT(m_driver, m_singleAnimDuration, i, count, m_actualAnimType);
        float fade = AnimT(m_fade, m_singleFadeDuration, i, count, m_actualFadeType);
        float swing = std::exp(-m_attenuation * motion) * std::cos(motion * m_freq);
        float radius = Lerp(m_radiusEnd, m_radiusStart, swing);
        float stretch = std::pow(m_radiusEnd / radius, m_scaleMultiplier);
        Vec2 pivot = PivotOf(character);
        float angle = pivot.x / m_radiusEnd;
        float drop = m_radiusEnd + m_lineHeight * static_cast<float>(character.line) - lineOffset;
        auto place = Affine::Of({radius * std::sin(angle), radius * std::cos(angle) - drop}, -Degrees(angle),
                                {m_scale, m_scale * stretch});
        for (auto v = character.firstVertex; v < character.firstVertex + character.vertices; ++v) {
            vertices[v].at = place * (m_restVertices[v].at - pivot);
            vertices[v].SetAlpha(fade * Clamp01(5 * motion) * Clamp01(m_scale));
        }
    }
}

COMPONENT(RichTextHeaderInOutFx);

}  // namespace game::ui
