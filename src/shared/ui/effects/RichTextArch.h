// Bends the label on its object along a curve. The kit has it as ui/kit/ArchedTitle.
#pragma once
#include "engine/core/Curve.h"
#include "engine/text/RichText.h"

namespace game::ui {

class Localizer;

// The base of components that work on the letters of the label on their object.
class RichTextComponentProcessor : public Component {
public:
    void OnAwake() override;

protected:
    Ref<RichText> m_textComponent;
};

class RichTextArch : public RichTextComponentProcessor {
public:
    static constexpr float CURVE_SCALE = 1000;  // A curve value of 1 lifts a letter by this many design pixels.

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;
    void OnDisabled() override;

    bool DisableArch() const;
    float GetCurveSpan(float textWidth) const;
    Routine BendTextSequence();
    void ApplyArc();

private:
    void OnTextChanged(TextChanged& changed);
    float HeightAt(float t) const;
    void Bend();

    Ref<Localizer> m_localizer;
    std::vector<std::string> m_disableForLocalizations;
    Curve m_positionCurve = Curve::Linear(0, 0, 1, 0);
    bool m_playOnAwake = false, m_isApplyingArc = false;
};

}  // namespace game::ui
