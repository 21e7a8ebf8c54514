// BoosterSkinSetter dresses a new bird for the season and for the live events that run.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::contracts {
class IFlockRushEventManager;
}  // namespace game::contracts

namespace game::skins {
class SuperBombConfigs;
}  // namespace game::skins

namespace game::boosters {

class BoosterBall;

class BoosterSkinSetter : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void SetupSuperBomb(const Ref<skins::SuperBombConfigs>& boosterConfig, const Ref<BoosterBall>& booster);

private:
    Ref<skins::EventSkin> SkinOf(const Ref<contracts::IEvent>& event) const;
    void ApplyFlockRushSkins();

    Ref<Puppet> m_twoWayAnimator, m_fourWayAnimator, m_bombAnimator;
    Inject<contracts::IEventConfigurationProvider> m_eventConfigurationProvider;
    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<contracts::IFlockRushEventManager> m_flockRushEventManager;
};

}  // namespace game::boosters
