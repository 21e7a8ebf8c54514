// Mud is a soft obstacle that any match beside it clears.
#pragma once
#include <string>

#include "core/objects/Destroyable.h"
#include "core/objects/Highlighting.h"
#include "core/objects/LevelElement.h"

namespace game::mechanics {

// Adds to Destroyable a replaceable mesh, highlighting and a say in the camera's framing. Damage
// and removal stay with the base class.
class Mud : public objects::Destroyable,
            public objects::IMeshedInteractable,
            public objects::ICriticalCameraObject,
            public objects::IHighlightedWithSurroundings {
public:
    void Describe(Fields& f) override;
    Ref<game::Renderer> Renderer() override;

    // This fills the same field that Renderer() otherwise fills by its search.
    void SetRenderer(const Ref<game::Renderer>& renderer) override { m_meshVisuals = renderer; }

    Ref<Entity> SeparableVisuals() override;

    // Unlike Rock, which asks whether it is static, mud answers yes in every case.
    bool IsCriticalForCamera() override { return true; }

    void RaiseDestroyedEvent(const std::string& templateGuid, int deltaCount, bool cleanUp) override;
    using Destroyable::RaiseDestroyedEvent;

protected:
    void RegisterComponentTypes() override;

private:
    Ref<game::Renderer> m_meshVisuals;
};

}  // namespace game::mechanics
