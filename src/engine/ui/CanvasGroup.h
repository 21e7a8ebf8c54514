// CanvasGroup: fades everything below its object together, and switches its controls and touches off.
#pragma once
#include "engine/render/Renderer.h"

namespace game {

class CanvasGroup : public FadeGroup {
public:
    void Describe(Fields& f) override;  // The fields are alpha, interactable and blocksTouches.

    bool IsInteractable() const { return m_interactable; }

    void SetInteractable(bool interactable);  // When off, the controls below are drawn disabled and do nothing.

    bool BlocksTouches() const { return m_blocksTouches; }

    // When off, touches pass through to what is behind.
    void SetBlocksTouches(bool blocks) { m_blocksTouches = blocks; }

    // These combine all groups at and above an object.
    static bool AllowsControls(const Entity& entity);
    static bool AllowsTouches(const Entity& entity);

private:
    bool m_interactable = true, m_blocksTouches = true;
};

}  // namespace game
