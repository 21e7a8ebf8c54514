// Sweeps a band of light across the image on its object.
//   "ImageShine": { "m_shineMaterial": "materials/ImageShine", "m_animateOnStart": true }
#pragma once
#include "engine/ui/Graphic.h"

namespace game::ui {

class ImageShine : public Component {
public:
    ENUM_MEMBER(Mode, OneWayReset, OneWayResetWithWait, BackAndForth, SpinAndExpand, PlayOnce)

    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnStart() override;
    void OnFrame() override;

    void StartAnimation();
    void ResetValues();

    bool Reset = false;  // If it is set, the next frame resets the values.

private:
    Material* DrivenMaterial();
    void Advance();
    void Show();

    Ref<Material> m_shineMaterial, m_cachedMaterialRef;
    Mode m_shineMode = Mode::OneWayReset;
    float m_shineRotation = -0.5f, m_shineStrength = 1, m_shineSpeed = 1, m_shineWidth = 0.1f;
    float m_shineExpandSpeed = 1, m_waitBetweenShine = 1;
    bool m_animateOnStart = false, m_animationRunning = false;
    float m_shineLocation = 1;  // It runs from 1 at the left to -1 at the right.
    float m_currentShineWidth = 0, m_tempWaiting = 0;
};

// Sets the spot of each vertex to its place in the rectangle, from 0 at the lower left to 2 at the upper right.
class VertIndexAsUV1 : public Component, public IMeshModifier {
public:
    void OnEnabled() override;
    void ModifyMesh(GraphicMesh& mesh) override;
};

}  // namespace game::ui
