// LevelObjectStuckDetector: helps a piece that lies where no match can reach it.
#pragma once
#include "framework/runtime/SceneBehaviour.h"

namespace game {
class Body;
class Collider;
}  // namespace game

namespace game::parameters {
struct LevelStuckPreventionConfig;
}

namespace game::objects {

class LevelCamera;

class LevelObjectStuckDetector : public runtime::SceneBehaviour {
public:
    virtual void Setup(const parameters::LevelStuckPreventionConfig& config, const Ref<Body>& body,
                       const Ref<Collider>& collider, const Ref<LevelCamera>& levelCamera) = 0;
    virtual void StartSpawnedWallCheck() = 0;  // it was spawned again, and may be inside a wall
};

}  // namespace game::objects
