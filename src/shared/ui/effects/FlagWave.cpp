#include "shared/ui/effects/FlagWave.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "engine/ui/Canvas.h"
#include "framework/ui/widgets/Images.h"

namespace game::ui {

void UISubdividedQuad::OnEnabled() { Find<Graphic>()->MarkDirty(); }

void UISubdividedQuad::OnDisabled() {
    if (auto graphic = Find<Graphic>()) graphic->MarkDirty();
}

void UISubdividedQuad::OnLateFrame() {
    Vec2 size = OwnerPtr()->Rect().Size() * OwnerPtr()->WorldScale();
    Find<Graphic>()->Overrides().vectors["_FlagSize"] = {size.x, size.y};
}

void UISubdividedQuad::ModifyMesh(GraphicMesh& mesh) {
    constexpr int MOST_CELLS = 255;  // Indices have 16 bits.
    if (!IsActiveAndEnabled() || mesh.vertices.size() != 4) return;
    auto [low, high] = std::ranges::minmax(mesh.vertices, {}, [](auto& v) { return v.at.x + v.at.y; });
    int rows = Clamp(m_rows, 1, MOST_CELLS), columns = Clamp(m_columns, 1, MOST_CELLS);
    mesh.vertices.clear();
    mesh.indices.clear();
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column) {
            Vec2 part(static_cast<float>(column) / static_cast<float>(columns),
                      static_cast<float>(row) / static_cast<float>(rows));
            auto& vertex = mesh.vertices.emplace_back(low);
            vertex.at += (high.at - low.at) * part;
            vertex.uv += (high.uv - low.uv) * part;
            vertex.spot = {part.x, 1 - part.y};
        }
    AddGridTriangles(mesh, columns, rows);
}

COMPONENT(UISubdividedQuad);

UIFlagWaveText::WaveSettings::WaveSettings(const MaterialValues& material) {
    const std::pair<float&, const char*> fields[] = {
        {Amplitude, "_Amplitude"}, {Frequency, "_Frequency"}, {LoopTime, "_LoopTime"}, {Harmonic, "_Harmonic"},
        {Diagonal, "_Diagonal"},   {SideWind, "_SideWind"},   {Anchor, "_Anchor"},     {Swing, "_Swing"},
        {Lean, "_Lean"},           {Gust, "_Gust"},           {Sway, "_Sway"},         {Perspective, "_Perspective"},
        {Pitch, "_Pitch"}};
    for (auto& [field, name] : fields) {
        auto found = material.floats.find(name);
        field = found == material.floats.end() ? 0 : found->second;
    }
}

// Keep this in step with content/shaders/flag_wave.glsl.
float UIFlagWaveText::WaveSettings::Depth(float u, float v, float angle) const {
    float side = u - 0.5f, sine = std::sin(angle);
    float gust = 1 + Gust * sine * std::sin(2 * angle + 0.8f);
    float phase = 2 * PI * (Frequency * v + side * Diagonal + sine * side * SideWind);
    float wave = std::sin(phase - 2 * angle) + Harmonic * std::sin(2.3f * phase + 1.7f - 5 * angle);
    float swing = Lean + Swing * sine + 0.3f * Swing * std::sin(2 * angle + 1);
    return gust * std::pow(v, Anchor) * (swing + (1 + 0.6f * side * SideWind) * Amplitude * wave);
}

void UIFlagWaveText::OnEnabled() {
    Signals::Connect<TextChanged>(this, &UIFlagWaveText::OnTextChanged);
    m_restVertices.assign(m_texts.size(), {});
    RefreshTexts();
}

void UIFlagWaveText::OnDisabled() {
    Signals::Disconnect<TextChanged>(this, &UIFlagWaveText::OnTextChanged);
    RefreshTexts();
}

void UIFlagWaveText::RefreshTexts() {
    for (auto& text : m_texts)
        if (text && !text->Owner()->IsDestroying()) text->Refresh();
}

void UIFlagWaveText::OnTextChanged(TextChanged& changed) {
    for (std::size_t i = 0; i < m_texts.size(); ++i) {
        if (m_texts[i] != changed.label) continue;
        auto vertices = changed.label->Vertices();
        m_restVertices[i].assign(vertices.begin(), vertices.end());
    }
}

void UIFlagWaveText::OnLateFrame() {
    auto canvas = m_flag && m_flag->SharedMaterial() ? Canvas::Of(*m_flag->Owner()) : nullptr;
    if (!canvas || m_flag->Owner()->Rect().Size().y <= 0) return;
    WaveSettings wave(m_flag->SharedMaterial()->values);
    float loop = std::max(wave.LoopTime, 0.01f);
    auto time = static_cast<float>(std::fmod(Time::Unscaled(), loop));
    Material::SetGlobal("_FlagWaveTime", time);
    for (std::size_t i = 0; i < m_texts.size(); ++i)
        if (m_texts[i]) Bend(i, wave, time / loop * 2 * PI, m_flag->Owner()->WorldScale());
}

void UIFlagWaveText::Bend(std::size_t index, const WaveSettings& wave, float angle, Vec2 flagScale) {
    auto& label = *m_texts[index]->OwnerPtr();
    auto& flag = *m_flag->OwnerPtr();
    Vec2 toLabel(flagScale.x / label.WorldScale().x, flagScale.y / label.WorldScale().y);
    auto vertices = m_texts[index]->Vertices();
    auto& rest = m_restVertices[index];
    if (!toLabel.IsFinite() || rest.size() != vertices.size()) return;

    Affine toFlag = flag.World().Inverse() * label.World();
    Area rect = flag.Rect().Local();
    float scale = rect.Size().y / ReferenceHeight, sway = wave.Sway * std::sin(angle);
    for (std::size_t i = 0; i < rest.size(); ++i) {
        Vec2 onFlag = toFlag * rest[i].at;
        float u = Clamp01((onFlag.x - rect.min.x) / rect.Size().x),
              v = Clamp01((rect.max.y - onFlag.y) / rect.Size().y);
        float depth = wave.Depth(u, v, angle), distance = wave.Perspective - depth;
        float widening = std::abs(distance) > 1e-6f ? wave.Perspective / distance - 1 : 0;
        Vec2 shift(scale * sway * v * v + (onFlag.x - rect.Center().x) * widening, scale * wave.Pitch * depth);
        vertices[i].at = rest[i].at + toLabel * shift;
    }
}

COMPONENT(UIFlagWaveText);

}  // namespace game::ui
