// Drives the arch of the level-complete title and steps the gloss on its letters (materials/TitleGloss).
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Component.h"

namespace game::ui {

class RichTextArch;

class LevelComplite_RichTextAnimator : public Component {
public:
    void Describe(Fields& f) override;  // It also offers the operation Iterate, which clips call.
    void OnAwake() override;
    void OnLateFrame() override;

    // Each run moves the gloss by one step, or resets it at the end.
    Routine IterateAnimationSequence();

private:
    void Iterate() { StartRoutine(IterateAnimationSequence()); }

    void StartArch();
    void SetOffsets(float x);

    Ref<RichText> m_text;
    Ref<RichTextArch> m_arch;
    float m_matTotalOffsetTime = 1, m_matOffsetStep = -0.05f, m_matStartOffset = 0, m_matFinishOffset = -1;
    bool m_doAnim = true, m_textAnimStarted = false;
    Ref<Material> m_mat;
    RoutineHandle m_bending;
};

}  // namespace game::ui
