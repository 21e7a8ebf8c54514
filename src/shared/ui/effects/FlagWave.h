// A banner that waves like a flag, together with the texts on it. The kit has it as ui/kit/Flag.
// The shader flag_wave bends the cloth, and UIFlagWaveText bends the letters by the same formula.
#pragma once
#include "engine/text/RichText.h"
#include "engine/ui/Graphic.h"

namespace game::ui {

// Replaces the single quad of the image on its object by a grid.
class UISubdividedQuad : public Component, public IMeshModifier {
public:
    void Describe(Fields& f) override { f("m_rows", m_rows)("m_columns", m_columns); }

    void OnEnabled() override;
    void OnDisabled() override;

    // Tells the shader the flag's size in the world, as "_FlagSize".
    void OnLateFrame() override;

    // The spot of each vertex runs from (0, 0) at the upper left to (1, 1) at the lower right.
    void ModifyMesh(GraphicMesh& mesh) override;

private:
    int m_rows = 40, m_columns = 14;
};

class UIFlagWaveText : public Component {
public:
    static constexpr float ReferenceHeight = 252;  // The wave's lengths are given for a flag of this height.

    struct WaveSettings {
        explicit WaveSettings(const MaterialValues& material);

        // Returns how far the cloth bulges at a spot, when the loop is at this angle in radians.
        float Depth(float u, float v, float angle) const;

        float Amplitude, Frequency, LoopTime, Harmonic, Diagonal, SideWind, Anchor, Swing, Lean, Gust, Sway,
            Perspective, Pitch;
    };

    void Describe(Fields& f) override { f("m_flag", m_flag)("m_texts", m_texts); }

    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateFrame() override;

private:
    void RefreshTexts();
    void OnTextChanged(TextChanged& changed);
    void Bend(std::size_t index, const WaveSettings& wave, float angle, Vec2 flagScale);

    Ref<Graphic> m_flag;
    std::vector<Ref<RichText>> m_texts;
    std::vector<std::vector<TextVertex>> m_restVertices;  // There is one list for each text.
};

}  // namespace game::ui
