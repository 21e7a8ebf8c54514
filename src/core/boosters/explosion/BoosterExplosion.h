// BoosterExplosion: finds what a blast reaches, blasts it, the nearest first, pushes what lies around, and lets the
// boosters that were hit go off next.
#pragma once
#include "core/boosters/explosion/ExplodedBy.h"
#include "core/objects/LevelElement.h"
#include "engine/physics/Physics.h"
#include "engine/scene/InThisLife.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/contracts/IGameplayAudio.h"
#include "shared/contracts/IMatchable.h"

namespace game::contracts {
struct MatchablesBlastedEvent;
}

namespace game::objects {
class Matchable;
}

namespace game::runtime {
class AnimationCurveVariable;
}

namespace game::boosters {

class BoosterManager;
class ExplosionForceEffect;

struct ExplodingObject {  // An object near a blast.
    Ref<Entity> Object;
    Ref<Entity> ExplodedBy;  // The booster. It is null for blasts without one.
    bool Exploded = false;   // The blast itself has hit it, not only the wider ring that pushes.
    bool Processed = false;
    float Distance = 0;  // The distance from the middle.
    Ref<objects::IBlastTargetable> BlastTargetable;
    friend bool operator==(const ExplodingObject&, const ExplodingObject&) = default;
};

struct CachedObjectData {  // It was found on the object or its parents.
    Ref<objects::Matchable> Matchable;
    Ref<objects::IBlastable> Blastable;
    Ref<ExplosionForceEffect> ForceEffect;
    InThisLife Piece;  // The piece that it belongs to.
};

class BoosterExplosion : public runtime::SceneBehaviour {
public:
    // Colliders in the order in which they were found, each once.
    using Colliders = std::vector<Ref<Collider>>;
    using BlastedObjects = std::vector<std::vector<Ref<contracts::IMatchable>>>;  // The index is the colour.

    void Describe(Fields& f) override;
    void Init(const Ref<level::TevikLevel>& level, const Ref<BoosterManager>& boosterManager);

    // --- what a blast reaches; highlight: only to show it
    std::vector<ExplodingObject> FindBlastAreaColliders(const Ref<Booster>& booster, bool highlight);
    void FindCollidersForBoosterType(const Ref<Booster>& booster, Colliders& colliders, float sizeMultiplier);
    void FindBlastAreaColliders(Vec2 position, records::BlastFlag flag, Vec2 blastSize, Colliders& colliders);
    static void CleanColliderResultsBehindBirdProofBarriers(const Ref<Entity>& blastSource, bool noBirdProofEffect,
                                                            Colliders& colliders);

    // As something in the blast: for those who found it by other means.
    static ExplodingObject Target(const Ref<Collider>& collider, Vec2 center, bool exploded);

    // --- blasting
    Task<> ExplosionSequenceAsync(Ref<Booster> booster, bool activateFoundBoosters);
    Routine HandleBlastedObjects(std::vector<ExplodingObject> explodingObjects, Vec2 position, float blastSizeMagnitude,
                                 Ref<Booster> booster, ExplodedBy overrideExplodedByFlag, bool activateFoundBoosters);
    void HandleBlastedBoosters(Vec2 position, std::vector<ExplodingObject>& explodingObjects);
    std::vector<Ref<Booster>> GetBoostersSortedByDistance(Vec2 position, std::vector<ExplodingObject>& explodedObjects);
    std::vector<Ref<Booster>> GetBoosters(std::vector<ExplodingObject>& explodedObjects);
    // Whether the object is done with. Stages 0 to 2: magic bubbles come last. Bubbles join the event.
    bool BlastLevelObjectWithCache(ExplodedBy explodedBy, contracts::MatchablesBlastedEvent& blasted,
                                   const Ref<Booster>& booster, int blastStage, const CachedObjectData& cached);
    Task<> WaitForBlastedObjectsAsync(CancelToken ct);
    void CleanUpCancelledExplosion(const Ref<Booster>& booster);
    void ResetExplosionState();
    static CachedObjectData CacheObjectComponents(const Ref<Entity>& object);

    bool ExplosionActive() const { return m_explosionActive; }

    int BlastingObjectsCount() const { return m_blastingObjectsCount; }

private:
    Task<> Explode(Ref<Booster> booster, bool activateFoundBoosters, CancelToken ct);
    void TakeAway(const Ref<Booster>& booster);  // It is called after its blast.

    Ref<ParticleSystem> m_triggerParticles;
    Ref<runtime::AnimationCurveVariable> m_explosionForce, m_explosionDelay;  // They depend on the distance.
    float m_maxDistance = 10;  // Whatever is farther away does not wait for its delay.
    Inject<contracts::IAudioEventSystem> m_audioEventSystem;
    Ref<level::TevikLevel> m_tevikLevel;
    Ref<BoosterManager> m_boosterManager;
    PhysicsFilter m_blastAreaFilter;
    Physics::Found m_resultColliderBuffer;
    int m_blastingObjectsCount = 0;
    bool m_explosionActive = false;
};

}  // namespace game::boosters
