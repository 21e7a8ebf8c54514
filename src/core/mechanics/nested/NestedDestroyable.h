// NestedDestroyable splits into smaller stages when it is destroyed. Goals count every stage as the first one.
#pragma once
#include "core/mechanics/ElementAnimation.h"
#include "core/objects/Destroyable.h"
#include "core/objects/MechanicHooks.h"

namespace game::mechanics {

class NestedDestroyable : public objects::Destroyable,
                          public objects::IMeshedInteractable,
                          public objects::IMagicTarget,
                          public rules::ISpawnerCountProvider,
                          public rules::INestedTarget {
public:
    static constexpr int TOTAL_SPAWN_COUNT = 7;  // A first stage yields this many pieces, itself included.

    void Describe(Fields& f) override;
    void OnEnabled() override;

    void OnMatchInNeighbor(const OnMatchInNeighborData&) override {}

    bool IsBlastedLater() override { return true; }

    bool IsLargePigBalloon() override { return m_original; }

    void SetRenderer(const Ref<game::Renderer>& renderer) override { m_meshVisuals = renderer; }

    Ref<game::Renderer> Renderer() override;
    Ref<Entity> SeparableVisuals() override;
    std::string CollectionGuid() override;  // Returns the guid of the family's first stage.
    void DestroySelf() override;
    void AnimateFromPosition(Vec2 position, const Ref<level::TevikLevel>& level);

    std::vector<Ref<Entity>> GetPrewarmedObjects() override;
    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) override;
    int GetRecursiveTargetAmount() override;
    int CalculateMissing(const rules::CountResult& result, int requiredAmount) override;
    OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) override;
    rules::CountResult OnSpawnerCount(const rules::ObjectScope& scope) override;

protected:
    virtual float SplitRadius() const { return 3; }

    void RegisterComponentTypes() override;

private:
    std::vector<Ref<NestedDestroyable>> Stages();  // The list begins with this one.
    Routine DelayedBeginAnimation();
    void SpawnNextStage();

    Ref<Entity> m_nextObjectTemplate;
    int m_nextObjectCount = 0;
    bool m_original = false;
    EntranceFlight m_flight{.tumbles = true};
    std::string m_parentTemplateGuid;  // It is empty for the first stage.
    Ref<objects::SkeletalAnimator> m_animator;
    Ref<game::Renderer> m_meshVisuals;
};

// A match of any colour beside this variant destroys it.
class FragileNestedDestroyable : public NestedDestroyable {
public:
    void OnMatchInNeighbor(const OnMatchInNeighborData&) override { DestroySelf(); }

    bool IsLargePigBalloon() override { return false; }

protected:
    float SplitRadius() const override { return 2; }
};

}  // namespace game::mechanics
