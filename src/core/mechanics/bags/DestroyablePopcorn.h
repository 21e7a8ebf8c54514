// DestroyablePopcorn glows for a moment before it takes a hit. When it pops, it sets off the popcorn around it.
#pragma once
#include "core/objects/Destroyable.h"

namespace game::mechanics {

class DestroyablePopcorn : public objects::Destroyable {
public:
    static constexpr int EDITOR_MAX_HEALTH = 3;
    static constexpr const char* ColorStrength = "_ColorStrength";

    void Describe(Fields& f) override;
    void TakeDamage(bool blast) override;
    void DestroySelf() override;
    void UpdateVisuals() override;
    void OnReset() override;
    void CleanUp() override;

    bool CanEnterPortal() override { return !m_triggered && Destroyable::CanEnterPortal(); }

protected:
    void RegisterComponentTypes() override;

private:
    void StartPulse(bool blast);
    Routine DelayedPop(bool blast);
    void ShowGlow(float strength);
    void EndGlow();
    void PushNeighbours();

    Ref<Material> m_glowMaterial;
    float m_pushForce = 1, m_pushRadius = 1, m_chainReactionRadius = 1;
    bool m_chainReactionForAll = false;      // Templates store it, but it does not limit the chain reaction.
    float m_chainReactionDelay = 0.5f;       // The pulse takes this many seconds.
    float m_chainReactionPulseScale = 0.1f;  // The sprite grows by this much.
    bool m_triggered = false;
    Ref<SpriteRenderer> m_glowing;
    Vec2 m_restingScale;
};

}  // namespace game::mechanics
