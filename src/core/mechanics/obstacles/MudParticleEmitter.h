// MudParticleEmitter makes the level's mud bubble. The less mud is left, the less often it does.
#pragma once
#include <vector>

#include "engine/Forward.h"
#include "engine/scene/InThisLife.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::mechanics {

class MudParticleEmitter : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;
    void OnUpdate() override;

private:
    void OnCoreLevelLoaded();

    Ref<ParticleSystem> m_mudParticleSystemTemplate, m_mudParticleSystem;
    std::vector<InThisLife> m_activeMuds;
    std::size_t m_mudCountAtLoad = 0;
    double m_nextParticleBatchTime = 0;
    Random m_random{1};  // Looks must not change how a recorded level plays.
};

}  // namespace game::mechanics
