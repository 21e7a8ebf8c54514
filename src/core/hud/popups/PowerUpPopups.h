// The overlays that play a power-up's animation over the board. Each calls back once when the effect is due and once
// when it is over, and then closes itself.
//   PopupHost::Show<HammerPopup>()->Invoke(target->Position(), onHit, onEnd);
#pragma once
#include "engine/Forward.h"
#include "framework/ui/popups/Popup.h"
#include "shared/contracts/IGameplayAudio.h"
#include "shared/ui/animators/SkeletalGraphicAnimator.h"

namespace game::hud {

class PowerUpPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void OnDestroyed() override;

    void BackButtonPress() override {}  // The effect is already paid for.

    void FadeIn(float duration) { Fade(0, m_maxAlpha, duration); }

    void FadeOut(float duration) { Fade(m_maxAlpha, 0, duration); }

protected:
    using Animation = ui::SkeletalGraphicAnimator::Animation;

    struct Sound {
        records::AudioBoosterType type = records::AudioBoosterType::None;
        bool isAlternative = false, startsBlast = false, endsBlast = false;
    };

    static constexpr float LONGEST_ANIMATION = 5;  // Seconds. After that the overlay goes on without its event.

    virtual void StartAnimation() = 0;
    void Play(const Animation& animation);
    void Begin(const Sound& sound, Action<> onActivation, Action<> onEnd);
    Routine ActivationRoutine();
    Routine WaitAtMost(float seconds, Func<bool> isDone);
    void Activate();  // These two run their callback only once.
    void End();
    Ref<Camera> CanvasCamera() const;
    Vec2 PlaceAnimationAt(Vec2 targetWorldPos);  // Returns the place in screen pixels.

    Ref<ui::SkeletalGraphicAnimator> m_animator;
    Ref<Entity> m_animationRoot;

private:
    void Fade(float from, float to, float duration);

    Ref<Image> m_background;
    Ref<Entity> m_hitEffect;  // It is switched on with the activation.
    float m_maxAlpha = 0.5f;
    Inject<contracts::IAudioEventSystem> m_audioEventSystem;
    Action<> m_onActivation, m_onEnd;
    bool m_endsBlast = false;
};

class ShootingStarPopup : public PowerUpPopup {
public:
    void Invoke(Vec2 targetWorldPos, Action<> activationPhaseCallback, Action<> endCallback);

protected:
    void StartAnimation() override { Play(m_animation); }

private:
    Animation m_animation{"Explosion"};
};

class HammerPopup : public PowerUpPopup {
public:
    void Describe(Fields& f) override;
    void Invoke(Vec2 targetWorldPos, Action<> activationPhaseCallback, Action<> endCallback);

protected:
    void StartAnimation() override { Play(m_isAlternative ? m_animation2 : m_animation1); }

private:
    Animation m_animation1{"Hit1"}, m_animation2{"Hit2"};
    float m_alternativeAnimationChance = 0;
    bool m_isAlternative = false;
};

class ShufflePopup : public PowerUpPopup {
public:
    void Invoke(Vec2 targetWorldPos, Action<> activationPhaseCallback, Action<> endCallback);

protected:
    void StartAnimation() override { Play(m_animation); }

private:
    Animation m_animation{"Start"};
};

}  // namespace game::hud
