// A PlanterBox always starts with three lives, and its puppet shows how many are left.
#pragma once
#include "core/objects/elements/FragileBlock.h"

namespace game::objects {
class SkeletalAnimator;
}

namespace game::mechanics {

// Takes its damage rules from FragileBlock, and replaces the maximum health, the reaction to a hit
// and the way the look is updated.
class PlanterBox : public objects::FragileBlock, public objects::IMeshedInteractable {
public:
    void Describe(Fields& f) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;

    // LevelDataLoaded fills the health up to this value, and the animations in the source file are
    // chosen for counts up to it.
    int GetMaxHealth() override { return 3; }

    void TakeDamage(bool blast) override;
    void UpdateVisuals() override;
    void UpdateMaterial(bool highlight) override;
    Ref<Entity> SeparableVisuals() override;

    Ref<game::Renderer> Renderer() override { return m_meshVisuals; }

    void SetRenderer(const Ref<game::Renderer>& renderer) override { m_meshVisuals = renderer; }

private:
    Routine DelayedUpdateVisuals();

    Ref<objects::SkeletalAnimator> m_animator;
    // This may be unset, in which case UpdateMaterial does nothing.
    Ref<game::Renderer> m_meshVisuals;
};

}  // namespace game::mechanics
