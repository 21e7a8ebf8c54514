// A bar that runs smoothly to each new value. For bars with a label or a score, see shared/ui/controls/ProgressBar.h.
#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"

namespace game {

class SmoothBar : public Component {
public:
    void Describe(Fields& f) override { f("fill", m_fill)("value", m_value)("seconds", m_seconds); }

    void OnEnabled() override;
    void OnDisabled() override;

    float Value() const { return m_value; }

    void SetValue(float value);  // Takes 0 to 1. The bar moves there smoothly.
    void SetAtOnce(float value);

    float Shown() const { return m_shown; }

    void SetFill(const Ref<Entity>& fill);

private:
    void Show(float value);
    Ref<Entity> m_fill;  // A filled image changes its fill amount. Any other object spans that part of its parent.
    float m_value = 0, m_shown = 0, m_seconds = 0.4f;
    Ref<Tween> m_running;
};

}  // namespace game
