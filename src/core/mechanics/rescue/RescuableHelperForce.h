// RescuableHelperForce nudges an egg, a duck or a key that physics would leave stuck on its way.
#pragma once
#include <optional>
#include <vector>

#include "engine/physics/Contact.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"
#include "shared/parameters/ParameterRecords.h"

namespace game::level {
class TevikLevel;
}

namespace game::mechanics {

class RescuableHelperForce : public runtime::SceneBehaviour {
public:
    ENUM_MEMBER(RescuableType, None, Egg, Key, Duck)

    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnPhysicsStep() override;

private:
    bool IsAllowed() const;
    const std::vector<Contact>& Contacts();
    void PushWhenHanging();
    void PushOffWalls();
    void PullTowardsTarget();
    void UpdateVacuumTarget();
    bool IsValidTarget(const Ref<Collider>& collider);
    bool IsPathClear(Vec2 way) const;

    float m_dropImpulseForce = 10;
    RescuableType m_rescuableType = RescuableType::None;
    Inject<parameters::GameParametersBase> m_gameParameters;

    std::optional<parameters::RescuableHelperForceConfig> m_config;  // It is empty while the feature is off.
    Ref<level::TevikLevel> m_level;
    Ref<Body> m_body;
    std::vector<Contact> m_contacts;
    float m_dropCheckTimer = 0, m_wallCheckTimer = 0, m_vacuumCheckTimer = 0;
    bool m_dropForceApplied = false;
    float m_previousWallPushYPosition = 0;
    int m_vacuumTargetConfidence = 0;  // This counts the checks in a row that found a target.
    Vec2 m_vacuumForceTarget;
};

}  // namespace game::mechanics
