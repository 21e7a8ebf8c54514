// HoneyBlock is a block of one to three hits. A bee may rest on it, and comes out when the block is destroyed.
#pragma once
#include "core/objects/Destroyable.h"
#include "engine/scene/InThisLife.h"

namespace game::objects {
class SkeletalAnimator;
}

namespace game::mechanics {

class BeePig;

// Loading chooses between the first two values. WithBee makes the final hit release a bee, and
// TakeDamage sets Destroyed when that release begins.
enum class HoneyBlockState { WithBee, WithoutBee, Broken, Destroyed };

class HoneyBlock : public objects::Destroyable,
                   public objects::ICriticalCameraObject,
                   public rules::ISpawnerCountProvider {
public:
    void Describe(Fields& f) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void TakeDamage(bool blast) override;
    void OnDamaged() override;
    void UpdateVisuals() override;
    void CleanUp() override;
    std::vector<Ref<Entity>> GetPrewarmedObjects() override;
    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) override;
    OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) override;
    rules::CountResult OnSpawnerCount(const rules::ObjectScope& scope) override;

    bool IsCriticalForCamera() override { return true; }

    bool IsBroken() const { return m_honeyBlockState == HoneyBlockState::Broken; }

    bool IsDestroyed() const { return m_honeyBlockState == HoneyBlockState::Destroyed; }

    // This stores the value and nothing more. The bee's picture and m_holdsBee do not follow it,
    // so a caller must keep them in agreement.
    void SetState(HoneyBlockState state) { m_honeyBlockState = state; }

    // This is the answer settled at loading, not the template's default in m_hasBee.
    bool HasBee() const { return m_holdsBee; }

    // True from the start of ReleaseBee until the bee has been spawned.
    bool IsSpawningBee() const { return m_spawningBee; }

    // The claim is set by SetBeeTargeting and cleared by Kill and by the next loading.
    bool IsBeingTargetedByBee() const { return static_cast<bool>(m_beeThatIsTargetingThisBlock); }

    bool CanBeTargeted() const;
    void SetBeeTargeting(const Ref<BeePig>& bee);
    void Kill();  // Destroys the block whatever its health.

protected:
    void RegisterComponentTypes() override;

    Ref<SpriteRenderer> m_beeHealthVisualHp2Addon, m_beeHealthVisualHp3Addon;
    // HoneyBlockColor exchanges these for the effects of its colour, and TakeDamage then picks one
    // by health.
    Ref<ParticleSystem> m_hp2DamageParticleSystem, m_hp3DamageParticleSystem;

private:
    void ReadBeeFromRecord();
    // The flag chooses how the block ends after the release: by the base class's CleanUp or by
    // DestroySelf.
    Routine ReleaseBee(bool cleanUp);

    HoneyBlockState m_honeyBlockState = HoneyBlockState::WithBee;
    InThisLife m_beeThatIsTargetingThisBlock;
    bool m_hasBee = false;  // This is the template's default. The level's record may replace it.
    bool m_holdsBee = false, m_spawningBee = false;
    Ref<objects::SkeletalAnimator> m_beeSkeletalAnimator;
    // The container may be left unset. Loading then takes the parent of the animator's owner.
    Ref<Entity> m_beePigTemplate, m_beeContainer;
};

}  // namespace game::mechanics
