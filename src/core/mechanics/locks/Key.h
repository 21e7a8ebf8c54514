// Key opens a key lock that it touches. It comes back from the top when it falls out of the level.
#pragma once
#include "core/objects/LevelElement.h"
#include "core/objects/MechanicHooks.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::mechanics {

class Key : public runtime::SceneBehaviour,
            public objects::IKey,
            public objects::ICleanable,
            public objects::IPortalAccessible {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateUpdate() override;
    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>& level) override;

    bool HasManualCleanUpRoutine() override { return false; }

    bool DestroyWhenOutOfView() override { return false; }

    void CleanUp() override {}

    bool CanEnterPortal() override { return true; }

    void OnExitPortal() override {}

private:
    Ref<level::TevikLevel> m_level;
    float m_checkFrequency = 1;  // The first check waits this many seconds.
    float m_timer = 0;
};

}  // namespace game::mechanics
