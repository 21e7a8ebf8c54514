// PlusMovesBlock gives the player extra moves when it is destroyed. Every neighbouring match or blast takes one life.
#pragma once
#include "core/mechanics/chains/Chain.h"
#include "core/objects/Destroyable.h"
#include "engine/Forward.h"
#include "framework/runtime/Config.h"

namespace game::level {
struct PlusMovesTotal;
}

namespace game::objects {
class SkeletalAnimator;
}

namespace game::mechanics {

class PlusMovesBlock : public objects::Interactable,
                       public objects::IData<level::PlusMovesBlockData>,
                       public objects::IBlastable,
                       public objects::ICleanable,
                       public objects::IHealth,
                       public objects::ILevelReferencer,
                       public objects::IMeshedInteractable,
                       public objects::IBlastTargetable,
                       public objects::IPortalAccessible,
                       public IChainAnchor,
                       public contracts::IAudioCollisionSource,
                       public contracts::IAudioGameplayObject,
                       public ICollisionListener {
public:
    static constexpr int EDITOR_MAX_HEALTH = 5;

    void Describe(Fields& f) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void SaveTo(level::PlusMovesBlockData& data) const override;
    void OnCollisionEnter(const Contact& contact) override;
    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>& level) override;
    void EditorSetHealth(int health) override;
    int GetMaxHealth() override;
    bool AllowTargeting() override;

    void OnMatchInNeighbor(const OnMatchInNeighborData&) override { TakeDamage(); }

    void OnBlast(const OnBlastData&) override { TakeDamage(); }

    int GetHealth() override { return m_health.health; }

    int MoveRewards() const { return m_moveRewards; }

    bool HasManualCleanUpRoutine() override { return false; }

    bool DestroyWhenOutOfView() override { return false; }

    void CleanUp() override {}

    bool CanEnterPortal() override { return true; }

    void OnExitPortal() override {}

    Ref<game::Renderer> Renderer() override { return m_meshVisuals; }

    void SetRenderer(const Ref<game::Renderer>& renderer) override { m_meshVisuals = renderer; }

    Ref<ConfigAsset> AudioData() const override { return m_audioData; }

    Actions<>& ReleasesChains() override { return onDestroyed; }

    // It is called once and then emptied.
    Actions<> onDestroyed;

protected:
    void RegisterComponentTypes() override;
    void Apply(const level::PlusMovesBlockData& data) override;

private:
    void OnReset();
    void TakeDamage();
    void DestroySelf();
    void FlyReward(Vec2 from);
    void GrantMoves(int moves);
    void UpdateVisuals(bool damaged);
    void EmitParticles(const Ref<ParticleSystem>& particles);
    void PostAudio(records::AudioGameplayTrigger trigger, const std::string& key = "");
    std::string AnimationSkinName() const;

    Inject<contracts::IAudioGameplaySystem> m_audioGameplaySystem;
    Inject<contracts::IAudioCollisionHandler> m_audioCollisionHandler;
    Inject<level::PlusMovesTotal> m_total;
    Ref<runtime::SceneObjectVariable> m_flyingGoalObjectManagerVariable;
    Ref<Entity> m_collectionFloater;
    Ref<ParticleSystem> m_damageParticles;
    Ref<RichText> m_numberText;
    Ref<objects::SkeletalAnimator> m_animator;
    Ref<game::Renderer> m_meshVisuals;
    Ref<ConfigAsset> m_audioData;
    objects::Health m_health;

    bool m_unlinkHealthFromRewards = false, m_destroyed = false;
    int m_moveRewards = 1, m_startingHealth = 1;
    static inline int s_flyerCounter = 0;
};

}  // namespace game::mechanics
