#include "shared/ui/effects/LevelComplite_RichTextAnimator.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "shared/ui/effects/RichTextArch.h"

namespace game::ui {

void LevelComplite_RichTextAnimator::Describe(Fields& f) {
    f("m_text", m_text)("m_arch", m_arch)("m_doAnim", m_doAnim);
    f("m_matTotalOffsetTime", m_matTotalOffsetTime)("m_matOffsetStep", m_matOffsetStep);
    f("m_matStartOffset", m_matStartOffset)("m_matFinishOffset", m_matFinishOffset);
    f.Operation("Iterate", this, &LevelComplite_RichTextAnimator::Iterate);
}

void LevelComplite_RichTextAnimator::OnAwake() {
    m_doAnim = true;
    if (!m_text) m_text = Find<RichText>();
    m_mat = m_text->OwnMaterial();
}

void LevelComplite_RichTextAnimator::OnLateFrame() {
    if (!std::exchange(m_textAnimStarted, true)) StartArch();
}

// The bending never ends, so a second run would only repeat the work of the first.
void LevelComplite_RichTextAnimator::StartArch() {
    if (m_arch && !m_bending) m_bending = StartRoutine(m_arch->BendTextSequence());
}

Routine LevelComplite_RichTextAnimator::IterateAnimationSequence() {
    StartArch();
    if (!m_doAnim) co_return;
    auto& face = m_mat->values.vectors["_FaceTex"];
    float offset = face.empty() ? 0 : face.front();
    if (offset > m_matFinishOffset) {
        co_await Seconds(std::max(0.0f, m_matTotalOffsetTime * m_matOffsetStep));
        SetOffsets(offset + m_matOffsetStep);
    } else {
        m_doAnim = false;
        SetOffsets(m_matStartOffset);
    }
}

void LevelComplite_RichTextAnimator::SetOffsets(float x) {
    m_mat->values.vectors["_FaceTex"] = {x, -0.07f};
    m_mat->values.vectors["_OutlineTex"] = {x, 0};
}

COMPONENT(LevelComplite_RichTextAnimator);

}  // namespace game::ui
