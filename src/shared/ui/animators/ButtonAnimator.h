// Press effects for buttons that need more than the pressedScale of a Button.
#pragma once
#include "engine/Forward.h"
#include "engine/ui/Button.h"

namespace game::ui {

class ButtonAnimator : public Component, public IPointerDown, public IPointerUp {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnPointerDown(Pointer& pointer) override;
    void OnPointerUp(Pointer& pointer) override;
    void OnDisabled() override;

    void SetInitialScale(Vec2 scale) { m_initialScale = scale; }

    void SetCustomButtonTypeArg(int type) { m_buttonSoundTypeArg = type; }

private:
    void AnimateTo(Vec2 scale);

    Ref<Entity> m_targetGraphic;  // The default is the animator's own object.
    Vec2 m_scaleTo{0.95f, 0.95f}, m_initialScale{1, 1};
    float m_scaleTime = 0.1f;
    bool m_bounceOnClick = true, m_vibrateOnClick = false, m_updateInitialScaleOnClick = false;
    bool m_playAudioOnClick = false;
    int m_buttonSoundTypeArg = 0;
    Ref<Tween> m_scaleTween;
};

// Stops the button's idle animations while it is held.
class ButtonWithAnimationAnimator : public ButtonAnimator {
public:
    void Describe(Fields& f) override;
    void OnPointerDown(Pointer& pointer) override;
    void OnPointerUp(Pointer& pointer) override;

private:
    Ref<ClipPlayer> m_animation, m_animator;
};

class ButtonAnimated : public Button {
public:
    void Describe(Fields& f) override;

    const Ref<ClipPlayer>& Controller() const { return m_controller; }

private:
    Ref<ClipPlayer> m_controller;
};

}  // namespace game::ui
