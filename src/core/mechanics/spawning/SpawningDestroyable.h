// SpawningDestroyable is the base of elements that replace nearby bubbles by other objects when they are hit.
#pragma once
#include "core/objects/Destroyable.h"

namespace game::objects {
class Matchable;
class SkeletalAnimator;
}  // namespace game::objects

namespace game::mechanics {

class SpawningDestroyable : public objects::Destroyable, public rules::ISpawnerCountProvider {
public:
    static constexpr float MaxRadius = 3;  // Bubbles are replaced within this distance.

    void Describe(Fields& f) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void OnReset() override;
    void TakeDamage(bool blast) override;
    void OnDamaged() override;
    void DestroySelf() override;
    void CleanUp() override;
    Ref<Entity> SeparableVisuals() override;
    std::vector<Ref<Entity>> GetPrewarmedObjects() override;
    OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) override;
    rules::CountResult OnSpawnerCount(const rules::ObjectScope& scope) override;

    // Returns the hits that are left. An infinite element stays at 0.
    int GetHealth() override { return m_currentHealth; }

    Ref<Entity> GetOverrideCollectableTemplate() override { return m_spawnObjectTemplate; }

    int RemainingSpawnCount() const;
    void Kill();

protected:
    virtual float MaxSpawnAndDestroyDelay() const { return 0; }

    virtual int SpawnIntervalByHealth() const { return 1; }

    virtual void FlyAndReplace(const Ref<objects::Matchable>& matchable);  // The bubble may be null.

    virtual void OnSpawned(const Ref<Entity>& /*spawnee*/) {}

    virtual void PlayInfiniteEffect(bool playAudio) = 0;
    virtual void UpdateStateAndAnimations(bool wasDamaged) = 0;
    virtual void PlayKillAudioAndAnimation() = 0;
    virtual void PlaySpawnAudio() = 0;

    void RegisterComponentTypes() override;
    void ReadRecord(const level::SpawningDestroyableData& data);
    void WriteRecord(level::SpawningDestroyableData& data) const;
    Vec2 FlightStart() const;
    Action<> ReplacementOf(const Ref<objects::Matchable>& matchable);  // Call the result when the flight has arrived.

    Ref<Entity> m_spawnObjectTemplate;
    Ref<objects::SkeletalAnimator> m_skeletalAnimation;
    int m_currentHealth = 0;
    bool m_isInfinite = false, m_jumpToEndOfDelay = false;

private:
    bool ShouldSpawnAtHealth(int health) const { return health % SpawnIntervalByHealth() == 0; }

    void ReleaseStep();
    Routine ReleaseAfterDelay();
    Routine Die();
    Routine Spill();

    Ref<Entity> m_customSpawnPoint;
    Ref<ParticleSystem> m_flightParticleTemplate;
    float m_pathSpeed = 0;  // A flight takes this many seconds.
    int m_spawnCount = 0;   // This is the number of releases. With 0 they never end.
    int m_spawnAmount = 2;
    int m_justSpawningCount = 0;  // These objects were released since the last count.
    bool m_isDead = false, m_cleanUpSpillHandled = false;
};

// Connects a spawning destroyable to its list in the level document.
template <class Record> class SpawningDestroyableWith : public SpawningDestroyable, public objects::IData<Record> {
public:
    using objects::IData<Record>::Data;
    using SpawningDestroyable::SaveTo;

    void SaveTo(Record& data) const override { WriteRecord(data); }

protected:
    using SpawningDestroyable::Apply;

    void Apply(const Record& data) override { ReadRecord(data); }
};

}  // namespace game::mechanics
