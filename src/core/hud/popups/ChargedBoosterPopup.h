// ChargedBoosterPopup: the overlay in which the charged orb bursts, and its birds fly onto the board.
#pragma once
#include "core/hud/popups/PowerUpPopups.h"
#include "engine/Forward.h"
#include "foundation/records/Levels.h"

namespace game::boosters {
class PowerUpManager;
}

namespace game::hud {

class ChargedBoosterFloater;

class ChargedBoosterPopup : public PowerUpPopup {
public:
    void Describe(Fields& f) override;
    void Invoke(const Ref<boosters::PowerUpManager>& manager, Action<> activationPhaseCallback, Action<> endCallback);

protected:
    void StartAnimation() override { Play(m_animation); }

private:
    Routine ChargedBoosterRoutine();
    void OnBoostersIn();
    Routine FloaterRoutine();
    void Launch(const records::PreLevelBoosterDefinition& booster, Vec2 appearAt, Vec2 spawnPosition);

    Animation m_animation{"BoostersCharged"};
    Ref<Entity> m_spawnedBoostersContainer, m_trailParticlesParent;
    std::vector<Ref<Entity>> m_chargedBoosterFloaterPositions;
    Ref<ChargedBoosterFloater> m_chargedBoosterFloaterTemplate;
    Ref<ParticleSystem> m_burstParticles;
    float m_activationDelay = 0;  // Real seconds.

    Ref<boosters::PowerUpManager> m_powerUpManager;
    int m_floatersInFlight = 0;
    bool m_allLanded = false;
};

}  // namespace game::hud
