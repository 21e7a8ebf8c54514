// JumboBlock is a large block that shrinks with every hit and releases two small objects towards the hit.
#pragma once
#include "core/objects/Destroyable.h"
#include "shared/Forward.h"

namespace game::mechanics {

class JumboBlock : public objects::Destroyable, public rules::ISpawnerCountProvider {
public:
    static constexpr int EDITOR_MAX_HEALTH = 8;
    static constexpr int RELEASED_PER_HIT = 2;

    struct JumboBlockData {
        Ref<Entity> SpawnObject;
        float SpawnScale = 0;  // This is the distance between the two release points.
        Ref<ParticleSystem> PathParticleSystem;
        float PathSpeed = 0;  // A trail flies for this many seconds.
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnReset() override;
    void UpdateVisuals() override;
    void TakeDamage(bool blast) override;
    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override;
    void OnBlast(const OnBlastData& data) override;
    void DestroySelf() override;
    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>& level) override;

    // The pictures carry the colliders, so they must stay below the body.
    Ref<Entity> SeparableVisuals() override { return nullptr; }

    Ref<Entity> GetOverrideCollectableTemplate() override { return m_jumboBlockData.SpawnObject; }

    OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) override;
    rules::CountResult OnSpawnerCount(const rules::ObjectScope& scope) override;

    Vec2 GetSpawnPoint(Vec2 towards);
    std::array<Vec2, RELEASED_PER_HIT> GetSpawnPositions(Vec2 spawnPoint) const;
    bool CanSpawnFrom(Vec2 towards);  // Returns false when a chain is in the way.

protected:
    virtual Ref<Entity> GetLastBody();
    virtual Ref<CircleCollider> NextJumboCollider();  // Returns the body that is left after a hit.
    virtual void OnObjectSpawn(const Ref<Entity>& spawned);

    bool IsStanding() const { return CurrentHealth() >= 1 && !Destroyed(); }

    void SpawnOnPointDirection(Vec2 point) { SpawnAt(GetSpawnPoint(point)); }

    JumboBlockData m_jumboBlockData;

private:
    Ref<ParticleSystem> GetCurrentDamageParticle() const;
    void Fall();
    Routine Remove();
    void SpawnTowardsHit(Vec2 hit);
    void SpawnOnActiveSpawnPointDirection();
    void SpawnAt(Vec2 spawnPoint);
    void SpawnObject(Vec2 position);

    int ReleasesLeft(int health) const { return health + (m_trailsInFlight > 0 ? 1 : 0); }

    Inject<parameters::GameParametersBase> m_gameParameters;
    Ref<Entity> m_highlightTransform;
    std::vector<Ref<ParticleSystem>> m_damageParticlesState;     // The first is for a health of 1.
    std::vector<Ref<CircleCollider>> m_subJumboCircleColliders;  // The first is for a health of 1.
    int m_trailsInFlight = 0;
};

}  // namespace game::mechanics
