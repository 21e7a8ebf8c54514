#include "shared/ui/effects/ImageShine.h"

#include "engine/core/Game.h"
#include "engine/ui/Image.h"

namespace game::ui {

void ImageShine::Describe(Fields& f) {
    f("m_animateOnStart", m_animateOnStart)("m_shineMaterial", m_shineMaterial)("m_shineMode", m_shineMode);
    f("m_shineRotation", m_shineRotation)("m_shineStrength", m_shineStrength)("m_shineSpeed", m_shineSpeed);
    f("m_shineWidth", m_shineWidth)("m_shineExpandSpeed", m_shineExpandSpeed);
    f("m_waitBetweenShine", m_waitBetweenShine)("Reset", Reset);
    f.Operation("StartAnimation", this, &ImageShine::StartAnimation);
}

void ImageShine::OnEnabled() { OwnerPtr()->FindOrAdd<VertIndexAsUV1>(); }

void ImageShine::OnStart() {
    ResetValues();
    if (m_animateOnStart) StartAnimation();
}

Material* ImageShine::DrivenMaterial() {
    if (!m_cachedMaterialRef && m_shineMaterial) {
        m_cachedMaterialRef = m_shineMaterial->Copy();
        Find<Image>()->SetMaterial(m_cachedMaterialRef);
    }
    return m_cachedMaterialRef.Get();
}

void ImageShine::StartAnimation() {
    ResetValues();
    m_animationRunning = true;
}

void ImageShine::ResetValues() {
    auto* material = DrivenMaterial();
    if (!material) return;
    material->values.floats["_ShineRotation"] = m_shineRotation;
    material->values.floats["_ShineStrength"] = m_shineStrength;
    m_shineLocation = 1;
    m_currentShineWidth = m_shineWidth;
    Show();
}

void ImageShine::OnFrame() {
    if (!DrivenMaterial()) return;
    if (m_tempWaiting > 0) {
        m_tempWaiting -= Time::Delta();
        return;
    }
    if (std::exchange(Reset, false)) ResetValues();
    if (!m_animationRunning) return;
    Advance();
    Show();
}

void ImageShine::Advance() {
    constexpr float WIDEST = 4;
    m_shineLocation -= m_shineSpeed * Time::Delta();
    switch (m_shineMode) {
        case Mode::OneWayReset:
        case Mode::OneWayResetWithWait:
            if (m_shineLocation >= -1) break;
            m_shineLocation = 1;
            if (m_shineMode == Mode::OneWayResetWithWait) m_tempWaiting = m_waitBetweenShine;
            break;
        case Mode::BackAndForth:
            m_shineLocation = static_cast<float>(std::sin(Time::Now() * m_shineSpeed)) * 1.2f;
            m_currentShineWidth = m_shineWidth;
            break;
        case Mode::SpinAndExpand:
            if (m_shineLocation < -2) {
                m_shineLocation = 1;
                m_currentShineWidth = 0;
            }
            m_currentShineWidth = std::min(m_currentShineWidth + m_shineExpandSpeed * Time::Delta(), WIDEST);
            break;
        case Mode::PlayOnce: m_animationRunning = m_shineLocation > -1; break;
    }
}

void ImageShine::Show() {
    m_cachedMaterialRef->values.floats["_ShineLocation"] = m_shineLocation;
    m_cachedMaterialRef->values.floats["_ShineWidth"] = m_currentShineWidth;
}

COMPONENT(ImageShine);

void VertIndexAsUV1::OnEnabled() {
    if (auto graphic = Find<Graphic>()) graphic->MarkDirty();
}

void VertIndexAsUV1::ModifyMesh(GraphicMesh& mesh) {
    Area rect = OwnerPtr()->Rect().Local();
    Vec2 size = rect.Size();
    if (!IsActiveAndEnabled() || size.x == 0 || size.y == 0) return;
    for (auto& vertex : mesh.vertices) vertex.spot = (vertex.at - rect.min) * Vec2(2 / size.x, 2 / size.y);
}

COMPONENT(VertIndexAsUV1);

}  // namespace game::ui
