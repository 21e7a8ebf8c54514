// Lets the letters of a title spring onto an arc and fade in or out, one after another.
// A clip drives it:  "values": { "RichTextHeaderInOutFx.m_driver": [ [ 0, 0 ], [ 1.2, 1, "Linear" ] ] }
#pragma once
#include "engine/text/RichText.h"

namespace game::ui {

class RichTextHeaderInOutFx : public Component {
public:
    ENUM_MEMBER(animType, Left, Center, Right, Random, Edges, Any = 100, Cycle = 200)
    ENUM_MEMBER(CharacterCentrePosition, Top, Bottom)

    // A character that turns about one of its corners instead of the middle of its baseline.
    struct SpecialCharHandling {
        std::string character;
        CharacterCentrePosition position = CharacterCentrePosition::Top;

        void Describe(Fields& f) { f("character", character)("position", position); }
    };

    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateFrame() override;

    void SetRadiusEnd(float radiusEnd) { m_radiusEnd = radiusEnd; }

    // Returns the progress, from 0 to 1, of one character when the whole text is at t.
    float AnimT(float t, float duration, int index, int count, animType order) const;

    float m_driver = 0, m_fade = 1, m_scale = 1;

private:
    void OnTextChanged(TextChanged& changed);
    void SetupRnd(int count);
    int Rank(int index, int count, animType order) const;
    Vec2 PivotOf(const TextCharacter& character) const;
    void UpdateMesh();

    float m_radiusEnd = 700, m_radiusStart = 100;
    float m_singleAnimDuration = 0.7f, m_singleFadeDuration = 0.3f;  // These are fractions of the driver's range.
    bool m_animationFromStart = false;                               // The component's own clock drives the motion.
    float m_timeAnimation = 700, m_timeElapsed = 0;
    float m_attenuation = 9, m_freq = 30, m_scaleMultiplier = 5, m_lineHeight = 60;
    animType m_animationType = animType::Left, m_fadeType = animType::Left;
    animType m_actualAnimType = animType::Left, m_actualFadeType = animType::Left;
    std::vector<SpecialCharHandling> m_specialCharacters;

    Ref<RichText> m_text;
    std::vector<int> m_rnd;
    std::vector<TextVertex> m_restVertices;
};

}  // namespace game::ui
