// These two components keep their object upright while its parent turns.
#pragma once
#include "core/objects/LevelElement.h"
#include "engine/scene/Component.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::level {
class TevikLevel;
}

namespace game::objects {

// This one works only in a level, and only does work every frame when a body can turn it.
class InLevelRotationLock : public runtime::SceneBehaviour, public ILevelLoadedListener {
public:
    void OnLevelLoaded(const Ref<level::TevikLevel>& level) override;

    void OnUpdate() override { Owner()->SetAngle(0); }

    void OnDisabled() override { UnregisterUpdate(); }
};

class OrientationMaintainer : public Component {
public:
    void OnLateFrame() override { Owner()->SetAngle(0); }
};

}  // namespace game::objects
