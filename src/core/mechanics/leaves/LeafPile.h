// LeafPile hides and freezes everything under it until the lock mechanism on the same object opens.
#pragma once
#include "core/objects/LevelElement.h"
#include "core/objects/MechanicHooks.h"
#include "engine/physics/Body.h"
#include "engine/scene/InThisLife.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game {
class GroundMaterial;
}

namespace game::mechanics {

class LockMechanism;

class LeafPile : public runtime::SceneBehaviour,
                 public objects::ILevelReferencer,
                 public objects::IData<level::LeafPileData>,
                 public objects::IBirdProof,
                 public objects::IPreWarmable,
                 public objects::ICleanable,
                 public objects::ILeafPile {
public:
    // OnStart sets this as the local depth of the pile's object.
    static constexpr float Z_OFFSET = -2;

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnStart() override;
    void OnDestroyed() override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void SaveTo(level::LeafPileData& data) const override;
    void CleanUp() override;
    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) override;

    Ref<LockMechanism> GetLockMechanism() const;

    bool CanBlockExplosion() override { return false; }

    bool HasManualCleanUpRoutine() override { return false; }

    bool DestroyWhenOutOfView() override { return true; }

    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>&) override {}

    std::vector<Ref<Entity>> GetPrewarmedObjects() override { return {}; }

protected:
    void Apply(const level::LeafPileData& data) override;

private:
    // Keeps what Cover did to one object, so that Uncover can reverse just that.
    struct Covered {
        Ref<objects::LevelObject> object;
        // It tests false once the object has left the life in which it was covered. Uncover then
        // leaves it inactive and restores its saved body type instead of making it dynamic.
        InThisLife life;
        // It is set if the pile switched the whole object off, not just its body.
        bool isHidden = false;
        std::optional<BodyType> bodyType;  // It is set if the pile stopped the body.
    };

    void Cover(const Ref<objects::LevelObject>& object);
    void Uncover(const Covered& covered);
    void ReleaseAll();
    void FindPositionsForParticleDestroy();
    void OnLockOpened();
    Routine Scatter();

    Ref<Entity> m_lockBody;
    Ref<GroundMaterial> m_leafPileTerrainMaterial;
    Ref<ParticleSystem> m_leafPileDestroyParticleSystem;
    // This is the upper limit for the spacing of the burst points on each axis. Both values must
    // be above zero.
    Vec2 m_gapBetweenDestroyParticlePoints{0.3f, 0.3f};

    // It is filled while the level loads and emptied before the pieces are handed back.
    std::vector<Covered> m_covered;
    // OnStart works these points out from the outline, before the opening switches the collider
    // off.
    std::vector<Vec2> m_decoPositions;
    // OnLockOpened or CleanUp sets it, whichever comes first, and nothing clears it.
    bool m_isOpening = false;
};

}  // namespace game::mechanics
