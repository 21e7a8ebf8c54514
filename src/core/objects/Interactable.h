// Interactable: reacts when a group is removed beside it, and can be lit up as a target.
#pragma once
#include "core/objects/CoreSceneObject.h"
#include "core/objects/LevelElement.h"
#include "engine/Forward.h"

namespace game::objects {

class Interactable : public CoreSceneObject, public INeighborMatchListener {
public:
    static constexpr float highlightPulseDuration = 0.4f;  // In seconds. Half of it is for fading in.

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnStart() override;
    void OnDisabled() override;

    void OnMatchInNeighbor(const OnMatchInNeighborData&) override {}

    virtual void UpdateMaterial(bool highlight);
    void PulseHighlight();

    bool HighlightDisabled() const { return m_highlightDisabled; }

    void SetHighlightDisabled(bool disabled) { m_highlightDisabled = disabled; }

    static const Ref<Material>& SharedHintMaterial();  // All share it, so that they pulse together.

protected:
    void RegisterComponentTypes() override;
    Ref<SpriteRenderer> m_highlightRenderer;  // It covers the element.
    Ref<SpriteRenderer> m_visuals;
    Ref<Material> m_baseMaterial, m_hintMaterial;

private:
    Routine Pulse();
    bool m_highlightDisabled = false;
};

}  // namespace game::objects
