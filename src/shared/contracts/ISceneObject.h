// A component that others know only by a contract, and want to find or place in the scene.
//   Ref<Entity> SceneObject() const override { return Owner(); }
#pragma once
#include "engine/Forward.h"
#include "engine/core/Ref.h"

namespace game::contracts {

class ISceneObject {
public:
    virtual ~ISceneObject() = default;
    virtual Ref<Entity> SceneObject() const = 0;
};

}  // namespace game::contracts
