/*
 * Emits small batches of particles at randomly picked muds. The list of muds is rebuilt on each
 * CoreLevelLoaded signal, and OnUpdate thins it as they disappear. The share that is left sets the
 * pause between batches.
 */
#include "core/mechanics/obstacles/MudParticleEmitter.h"

#include "core/mechanics/obstacles/Mud.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/scene/Scene.h"
#include "framework/data/ListExt.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::mechanics {

void MudParticleEmitter::Describe(Fields& f) { f("m_mudParticleSystemTemplate", m_mudParticleSystemTemplate); }

void MudParticleEmitter::OnAwake() {
    Signals::Connect<contracts::CoreLevelLoaded>(this, &MudParticleEmitter::OnCoreLevelLoaded);
    if (!m_mudParticleSystemTemplate) return;
    m_mudParticleSystem = Instantiate(m_mudParticleSystemTemplate, Owner());
    // Updates are requested only once the particle system exists, so OnUpdate may use it
    // unchecked.
    RegisterUpdate();
}

void MudParticleEmitter::OnDestroyed() {
    Signals::Disconnect<contracts::CoreLevelLoaded>(this, &MudParticleEmitter::OnCoreLevelLoaded);
    SceneBehaviour::OnDestroyed();
}

void MudParticleEmitter::OnCoreLevelLoaded() {
    m_activeMuds.clear();
    for (auto& mud : Scenes::FindAll<Mud>()) m_activeMuds.emplace_back(mud->Owner());
    m_mudCountAtLoad = m_activeMuds.size();
}

void MudParticleEmitter::OnUpdate() {
    constexpr int FEW_PARTICLES = 4, BATCH = 2;
    constexpr double SHORTEST_PAUSE = 0.15;
    // The pause is cut short when four particles or fewer are left alive.
    if (Time::Now() < m_nextParticleBatchTime && m_mudParticleSystem->Count() > FEW_PARTICLES) return;
    std::erase_if(m_activeMuds, [](auto& mud) { return !mud; });
    int left = static_cast<int>(m_activeMuds.size());
    // This also covers the time before a level is loaded, and keeps the division below from
    // dividing by zero.
    if (left == 0) return;
    // With 10 muds at load, the pause is 0.15 s while all remain and 0.75 s when 2 are left.
    m_nextParticleBatchTime = Time::Now() + SHORTEST_PAUSE * static_cast<double>(m_mudCountAtLoad) / left;
    m_mudParticleSystem->Owner()->SetPosition(data::ListExt::At(m_activeMuds, m_random.Range(0, left))->Position());
    m_mudParticleSystem->Emit(BATCH);
}

COMPONENT(MudParticleEmitter);

}  // namespace game::mechanics
