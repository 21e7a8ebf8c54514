// BeePig is a bee that lies among the bubbles. When it is hit, it flies to the strongest honey block and destroys it.
#pragma once
#include "core/mechanics/ElementAnimation.h"
#include "core/objects/Destroyable.h"
#include "engine/Forward.h"
#include "engine/scene/InThisLife.h"

namespace game::mechanics {

class HoneyBlock;

class BeePig : public objects::Destroyable {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnLevelLoaded(const Ref<level::TevikLevel>& level) override;
    void TakeDamage(bool blast) override;
    Ref<Entity> SeparableVisuals() override;
    OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) override;

    const Ref<Entity>& Flier() const { return m_emergeFlight.flyer; }

    void GetCollected() { DestroySelf(); }

    void SetIdle();
    void OnSpawn();
    void StartSpawnAnimation(Vec2 position, const Ref<level::TevikLevel>& level);

    // The bee leaves the physics and flies to where the target is now.
    void SetFlightPath(const Ref<Entity>& target, Action<> onComplete);

protected:
    void RegisterComponentTypes() override;

private:
    void SetSolid(bool solid);
    Ref<HoneyBlock> PickTarget() const;
    Routine Fly(Vec2 destination, Action<> onComplete);
    Routine TakeOff();
    Routine Sting(InThisLife block);

    bool m_isDestroyingSelf = false;
    EntranceFlight m_emergeFlight{.startScale = 0.6f};
    float m_beeFlightDuration = 0;  // In seconds.
    Ref<objects::SkeletalAnimator> m_skeletalAnimator;
    Ref<Entity> m_trail;
};

}  // namespace game::mechanics
