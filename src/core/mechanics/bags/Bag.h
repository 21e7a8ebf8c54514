// A Bag releases a number of pieces when it breaks. Goals count those pieces through it.
#pragma once
#include <vector>

#include "core/objects/Destroyable.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "shared/Forward.h"

namespace game::mechanics {

class Bag : public objects::Destroyable, public rules::ISpawnerCountProvider {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void OnLevelLoaded(const Ref<level::TevikLevel>& level) override;

    bool Spawned() const { return m_spawned; }

    void Spawn();
    void TakeDamage(bool blast) override;
    void CleanUp() override;
    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>& level) override;

    Ref<Entity> SeparableVisuals() override;
    Ref<Entity> GetOverrideCollectableTemplate() override;
    std::vector<Ref<Entity>> GetPrewarmedObjects() override;
    OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) override;
    rules::CountResult OnSpawnerCount(const rules::ObjectScope& scope) override;

protected:
    void RegisterComponentTypes() override;
    virtual void Kill();  // This is called when the last life is gone.
    void SetAnim(const objects::SkeletalAnimator::Animation& animation);
    void PushAnim(const objects::SkeletalAnimator::Animation& animation);

    bool m_spawning = false;  // The release has started, and further damage is ignored.
    Ref<objects::SkeletalAnimator> m_skeletalAnimator;

private:
    void Refill();
    bool HoldsWhatGoalAsksFor(const CountOverrideData& data);

    int m_spawnQuantity = 0;
    Ref<objects::Spawnable> m_popcornTemplateRef;
    bool m_spawned = false;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

}  // namespace game::mechanics
