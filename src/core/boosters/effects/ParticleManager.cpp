/*
 * Plays particle effects in two ways. Most requests go through a queue to one shared instance per
 * template, which OnLateUpdate moves to the requested place and makes emit once the delay is over.
 * Blasts, known by the beginning of their names, get an instance each from a pool, and a routine
 * returns it when its particles are gone. Other instances made with pooled false are kept in a
 * list that OnUpdate searches for ended ones. OnDestroyed destroys the shared and the listed
 * instances.
 */
#include "core/boosters/effects/ParticleManager.h"

#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/scene/InThisLife.h"
#include "engine/scene/Pool.h"
#include "shared/contracts/IPerformance.h"

namespace game::boosters {

void ParticleManager::Describe(Fields& f) {
    f("particleRoot", m_particleRoot)("boosterPoolCapacity", m_boosterPoolCapacity);
}

void ParticleManager::OnAwake() {
    SceneBehaviour::OnAwake();
    if (m_particleRoot) m_particleRoot->SetPosition({});
    RegisterUpdate();
    RegisterLateUpdate();
}

void ParticleManager::OnDestroyed() {
    SceneBehaviour::OnDestroyed();
    for (auto& particles : m_liveParticles)
        if (particles) Destroy(particles->Owner());
    for (auto& [id, particles] : m_shared)
        if (particles) Destroy(particles->Owner());
    m_liveParticles.clear();
    m_shared.Clear();
    m_particleEmitQueue.clear();
}

// --- shared instances

Ref<ParticleSystem> ParticleManager::GetPooledParticleSystem(const std::string& name) const {
    for (auto& [id, particles] : m_shared)
        if (particles && particles->Owner()->Name() == name) return particles;
    return nullptr;
}

void ParticleManager::EmitParticles(const Ref<ParticleSystem>& particles, Vec2 worldPosition, float delay) {
    EmitParticles(particles, worldPosition, 0, delay);
}

void ParticleManager::EmitParticles(const Ref<ParticleSystem>& particles, Vec2 worldPosition, float angle,
                                    float delay) {
    if (!particles) return;
    int id = particles->Owner()->Id();
    // Blasts skip the queue and start at once, because one shared instance could not be in two
    // places.
    if (IsNeverShared(particles->Owner()->Name())) {
        InstantiateParticles(particles, worldPosition, /*pooled=*/true);
        return;
    }
    if (!m_shared.Get(id)) {
        auto instance = InstantiateParticles(particles, worldPosition, /*pooled=*/true);
        if (!instance) return;
        instance->Stop();  // Whatever starts by itself would show before the delay.
        m_shared.Set(id, instance);
    }
    m_particleEmitQueue.push_back({id, worldPosition, angle, delay});
}

// Going from the back keeps the indexes still to be visited valid after an erase.
void ParticleManager::OnLateUpdate() {
    for (std::size_t i = m_particleEmitQueue.size(); i-- > 0;) {
        auto& item = m_particleEmitQueue[i];
        // A delay of 0.05 at 0.02 per frame leaves 0.03, then 0.01, and emits on the third pass; a
        // delay of 0 emits on the first.
        if (item.Delay > 0 && (item.Delay -= Time::Delta()) > 0) continue;
        if (auto shared = m_shared.Get(item.TemplateId)) {
            shared->Owner()->SetPositionAndAngle(item.ParticlePosition, item.ParticleRotation);
            EmitBursts(shared);
        }
        m_particleEmitQueue.erase(m_particleEmitQueue.begin() + static_cast<std::ptrdiff_t>(i));
    }
}

void ParticleManager::EmitBursts(const Ref<ParticleSystem>& particles) {
    particles->EmitBursts();  // The main one emits twice, since it carries the effect.
    for (auto& system : particles->Owner()->FindAllInChildren<ParticleSystem>()) system->EmitBursts();
}

// --- instances of their own

// Blasts run at the same time, each on its own way.
bool ParticleManager::IsNeverShared(const std::string& name) {
    for (auto* blast : {"RuskLine", "QuilloLine", "GuskBlast"})  // Their larger forms have the same beginning.
        if (name.starts_with(blast)) return true;
    return false;
}

Ref<ParticleSystem> ParticleManager::InstantiateParticles(const Ref<ParticleSystem>& particles, Vec2 worldPosition,
                                                          bool pooled) {
    if (!particles) return nullptr;
    auto original = particles->Owner();
    bool isBlast = IsNeverShared(original->Name());
    // Add is true only for a new id, so the pool of a template is filled once.
    if (isBlast && m_preparedPools.Add(original->Id())) Pool::Prepare(original, m_boosterPoolCapacity);
    auto instance = isBlast ? Pool::Take(original, m_particleRoot) : Instantiate(original, m_particleRoot);
    instance->SetPositionAndAngle(worldPosition, original->Angle());
    // An instance from the pool may still have the scale of its last use.
    instance->SetLocalScale(original->LocalScale());
    auto effect = instance->Find<ParticleSystem>();
    // A blast returns to its pool by itself. Of the rest, only those with pooled false go into the
    // list; EmitParticles keeps its shared ones in m_shared, where the search of OnUpdate must not
    // find and destroy them between two bursts.
    if (isBlast) {
        if (m_performanceProvider && m_performanceProvider->ShouldOptimizeParticles())
            OptimizeParticleSystem(effect, particles);
        StartRoutine(SafeDisposeParticleAfterDuration(effect));
    } else if (!pooled) {
        m_liveParticles.push_back(effect);
    }
    return effect;
}

// From the template's values: an instance from the pool has been made lighter before.
void ParticleManager::OptimizeParticleSystem(const Ref<ParticleSystem>& particles,
                                             const Ref<ParticleSystem>& original) {
    auto& settings = particles->Settings();
    settings = original->Settings();
    settings.most /= 2;
    settings.life *= 0.5f;
    // Half the rate and half the life together leave a quarter of the particles: 40 per second for
    // 2 seconds keep 80 alive, 20 for 1 second keep 20.
    settings.rate *= 0.5f;
    for (auto& burst : settings.bursts) burst.count *= 0.5f;
    settings.trail.time = 0;
}

Routine ParticleManager::SafeDisposeParticleAfterDuration(Ref<ParticleSystem> particles) {
    // The instance may be gone or in use again after a wait; the check keeps this routine from
    // stopping or returning it in another life.
    InThisLife alive(particles->Owner());
    co_await Seconds(particles->Settings().duration);
    if (!alive) co_return;
    // Stopping ends the emission first, and the loop then lets the remaining particles die before
    // the instance goes back.
    particles->Stop();
    while (alive && particles->IsAlive()) co_await Frames(1);
    Pool::Return(alive.Get());
}

void ParticleManager::OnUpdate() {
    m_timer += Time::Delta();
    if (m_timer <= checkFrequency) return;
    m_timer = 0;
    // Entries whose system has already been destroyed elsewhere are dropped as well.
    std::erase_if(m_liveParticles, [](auto& particles) {
        if (particles && particles->IsAlive()) return false;
        if (particles) Destroy(particles->Owner());
        return true;
    });
}

COMPONENT(ParticleManager);

}  // namespace game::boosters
