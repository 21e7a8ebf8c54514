// AnimatedDestroyable: an obstacle of two hits that a puppet draws, with an idle loop for each state of its health.
#pragma once
#include "core/objects/Destroyable.h"
#include "core/objects/elements/SkeletalAnimator.h"

namespace game::objects {

class AnimatedDestroyable : public Destroyable, public IMeshedInteractable {
public:
    struct Animations {
        using Animation = SkeletalAnimator::Animation;
        Animation idleHP2{"2HP", true, 1, {{"2HPActivity1", false, 0.5f}, {"2HPActivity2", false, 0.5f}}};
        Animation idleHP1{
            "1HP",
            true,
            1,
            {{"1HPActivity1", false, 0.5f}, {"1HPActivity2", false, 0.5f}, {"1HPActivity3", false, 0.5f}}};
        Animation hitHP2{"2HPHit"};
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void OnEnabled() override;

    Ref<Entity> SeparableVisuals() override;

    int GetMaxHealth() override { return m_maxHealth; }

    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;  // It always starts with full health.
    void UpdateVisuals() override;
    void TakeDamage(bool blast) override;
    void UpdateMaterial(bool highlight) override;

    Ref<game::Renderer> Renderer() override { return m_meshVisuals; }

    void SetRenderer(const Ref<game::Renderer>& renderer) override { m_meshVisuals = renderer; }

private:
    Routine DelayedUpdateVisuals();  // It waits until the animator can play.

    Ref<SkeletalAnimator> m_animator;
    Animations m_animations;
    int m_maxHealth = 2;
    Ref<game::Renderer> m_meshVisuals;
    bool m_delayVisualsUpdatingUntilActive = false;  // They changed while it was inactive.
};

}  // namespace game::objects
