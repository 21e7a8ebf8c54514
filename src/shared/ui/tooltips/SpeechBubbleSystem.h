// Shows one of a character's authored speech bubbles at a time. A bubble's template is ui/kit/SpeechBubble.
//   StartRoutine(m_speech->Show(2));
#pragma once
#include "engine/Forward.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

class AnimatedTextBubble : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;

    Ref<Entity> BubbleObject;
    Ref<ClipPlayer> Animation;
    std::string AppearAnimation, DisappearAnimation;  // These name clips, and either may be empty.
};

class SpeechBubbleSystem : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;

    Routine Show(int index);
    Routine ShowText(int index);
    Routine HideText(int index);

private:
    Ref<AnimatedTextBubble> BubbleAt(int index) const;

    float m_duration = 2;  // The unit is a second of real time.
    std::vector<Ref<AnimatedTextBubble>> m_animatedTexts;
    RoutineHandle m_showRoutine;
    int m_currentIndex = -1;
};

}  // namespace game::ui
