// LevelObjectStuckDetector helps a piece that rests where it should not: off the screen, at its top, or in a wall.
#pragma once
#include <deque>
#include <string>

#include "engine/Forward.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/parameters/ParameterRecords.h"

namespace game {
class PhysicsMaterial;
}  // namespace game

namespace game::level {
class TevikLevel;
}

namespace game::objects {

class LevelCamera;

class LevelObjectStuckDetector : public runtime::SceneBehaviour {
public:
    void Setup(const parameters::LevelStuckPreventionConfig& config, const Ref<Body>& body,
               const Ref<Collider>& collider, const Ref<LevelCamera>& levelCamera);
    // Call this when the piece is spawned again, because it may then be inside a wall.
    void StartSpawnedWallCheck();
    void OnLateFrame() override;
    void OnPhysicsStep() override;

    // Valid places are on the screen and beyond the edge that the level scrolls towards.
    static bool IsConsideredBeingInValidArea(Vec2 viewport, bool goingUp, float horizontalThreshold,
                                             float verticalThreshold);

private:
    bool CountDownTimers();
    void HelpIfStuck();
    void ApplyPushForce(bool goingUp);
    bool IsStuckInsideWallOrHoleInTheWall(bool forceWallCheck) const;
    bool IsInsideWall() const;
    bool IsTrappedInsideHole() const;
    void HandleStuckInWallObject();

    parameters::LevelStuckPreventionConfig m_config;
    Ref<Body> m_rigidBody;
    Ref<Collider> m_objectCollider;
    Ref<level::TevikLevel> m_tevikLevel;
    Ref<LevelCamera> m_levelCamera;
    Ref<PhysicsMaterial> m_defaultMaterial;
    std::string m_objectId;
    std::deque<Vec2> m_positionHistory;
    // The timers are in seconds.
    float m_reCheckOffScreenTimer = 0, m_positionCheckTimer = 0, m_swapMaterialTimer = 0;
    int m_reCheckOffScreenCounter = 0;  // This counts the pushes.
    bool m_isStuck = false, m_enablePositionStuckCheck = false, m_spawnObjectWallCheck = false, m_isPufferFish = false;
};

}  // namespace game::objects
