// What the popups of the expert mode play around their path: the message of a lost run, the flag with the streak, the
// celebration before the chest, and the storm that a bought retry drives away.
#pragma once
#include "engine/core/Curve.h"
#include "engine/tween/Tween.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::events::expert {

inline Curve OutBack(float overshoot) { return Curve({{0, 0, 0, overshoot + 3}, {1, 1, 0, 0}}); }

class ExpertModeFailedMessage : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;

    void SetEventEnded(bool hasEnded);
    void SetVisible(bool visible);
    void SlideIn();  // It comes from below the screen.

private:
    Ref<Entity> m_screen;
    std::vector<Ref<ui::LocalizedRichText>> m_texts;
    Ref<Tween> m_slide;
};

class ExpertModeStreakFlag : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;

    void SetDays(int days);
    void Show(int days, bool animate);

private:
    void SnapToRest();
    void PlayIntro();

    Ref<Entity> m_screen, m_pole, m_flag;
    Ref<RichText> m_daysLabel;
    std::optional<Vec2> m_poleRestPosition;
    Ref<TweenSequence> m_intro;
};

class ExpertModeCelebrationOverlay : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;

    Task<bool> PlayAsync(CancelToken ct);  // Returns false if it was interrupted.

private:
    float m_duration = 2;  // In seconds.
};

class ExpertModeMoodFx : public runtime::SceneBehaviour {  // It begins as a stormy night, and ends as a day.
public:
    struct Layer {
        Ref<Graphic> Target;
        Color NightColor, DayColor;  // The day's is the one in the template.
        void Describe(Fields& f);
    };

    struct Cloud {
        Ref<Entity> Target;
        Vec2 ExitOffset;
        float Delay = 0;
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void OnAwake() override;

    void FadeOut();  // It does nothing if the storm has gone.

private:
    void Apply(float progress);

    std::vector<Layer> m_layers;
    std::vector<Ref<Entity>> m_effects;  // Their particles end with the storm.
    std::vector<Cloud> m_stormClouds;
    Ref<Image> m_rainbow;
    float m_fadeDuration = 0.5f, m_cloudDuration = 0.9f, m_rainbowDelay = 0.1f, m_rainbowDuration = 0.8f;
    Ref<TweenSequence> m_fade;
};

}  // namespace game::events::expert
