// SceneBehaviour: the base of nearly every component of the game. It takes part in the update manager's passes when it
// registers, and only then: a registered one is called even while it is disabled or inactive.
#pragma once
#include "engine/scene/Component.h"

namespace game::runtime {

class SceneBehaviour : public Component {
public:
    void OnDestroyed() override;  // Overrides call it, since it ends both registrations.

    virtual void OnUpdate() {}

    virtual void OnLateUpdate() {}

    void RegisterUpdate();              // Repeated calls do nothing.
    void RegisterHighPriorityUpdate();  // It is then updated before all others.
    void UnregisterUpdate();
    void RegisterLateUpdate();
    void RegisterHighPriorityLateUpdate();
    void UnregisterLateUpdate();

private:
    bool m_updateRegistered = false;
    bool m_lateUpdateRegistered = false;
};

}  // namespace game::runtime
