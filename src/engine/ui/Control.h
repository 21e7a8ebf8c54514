// Control: the base of what can be pressed. It shows whether it is pressed or disabled by colour, sprite and size, in
// real time, so that buttons answer while the game stands still.
#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/Pointer.h"

namespace game {

ENUM(ControlState, Normal, Pressed, Disabled)

struct ControlColors {
    Color normal, pressed, disabled;
    float seconds = 0.1f;  // Seconds to fade from one colour to another.

    void Describe(Fields& f) { f("normal", normal)("pressed", pressed)("disabled", disabled)("seconds", seconds); }
};

class Control : public Component, public IPointerDown, public IPointerUp, public IPointerEnter, public IPointerExit {
public:
    // The fields are interactable, target, colors, pressedSprite, disabledSprite, pressedScale and disabledMaterial.
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnPointerDown(Pointer& pointer) override;
    void OnPointerUp(Pointer& pointer) override;
    void OnPointerEnter(Pointer& pointer) override;
    void OnPointerExit(Pointer& pointer) override;

    bool IsInteractable() const;  // True if the control and every CanvasGroup above it allow input.
    void SetInteractable(bool interactable);

    bool IsPressed() const { return m_state == ControlState::Pressed; }

    ControlState State() const { return m_state; }

    void RefreshState(bool instant = false);

    // Returns the graphic that shows the state: the one set, or else the one on the same object.
    Ref<Graphic> Target() const;

    void SetTarget(const Ref<Graphic>& target) { m_target = target; }

    const ControlColors& Colors() const { return m_colors; }

    void SetColors(const ControlColors& colors);

protected:
    virtual void ShowState(ControlState state, bool instant);

private:
    void ShowLater(ControlState state);
    void ShowSprite(ControlState state);
    void ShowMaterial(bool disabled);
    void ScaleTo(float scale, bool instant);
    Ref<Graphic> m_target;
    ControlColors m_colors;
    Ref<Sprite> m_pressedSprite, m_disabledSprite;
    Ref<Sprite> m_normalSprite;        // It is kept here while another sprite is shown.
    Ref<Material> m_disabledMaterial;  // It applies to everything drawn on and below the object.
    std::vector<std::pair<Ref<Renderer>, Ref<Material>>> m_usualMaterials;
    float m_pressedScale = 1;
    bool m_interactable = true, m_down = false, m_over = false;
    ControlState m_state = ControlState::Normal;
    Ref<Tween> m_scaling, m_waiting;
    std::optional<Vec2> m_restScale;  // It is kept here while the control is scaled.
};

}  // namespace game
