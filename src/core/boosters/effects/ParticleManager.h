// ParticleManager: plays the many short effects of a level. One instance serves all requests for an effect.
//   m_level->ParticleManagerRef()->EmitParticles(m_destroyParticles, position, 0);
#pragma once
#include "engine/Forward.h"
#include "engine/core/Math.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::contracts {
class IDevicePerformanceProvider;
}

namespace game::boosters {

class ParticleManager : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;
    void OnUpdate() override;
    void OnLateUpdate() override;

    // Nothing for no template. Delays are in seconds.
    void EmitParticles(const Ref<ParticleSystem>& particles, Vec2 worldPosition, float delay);
    void EmitParticles(const Ref<ParticleSystem>& particles, Vec2 worldPosition, float angle, float delay);
    // An instance of its own, which the caller may move; null for no template.
    Ref<ParticleSystem> InstantiateParticles(const Ref<ParticleSystem>& particles, Vec2 worldPosition, bool pooled);

    Ref<ParticleSystem> GetPooledParticleSystem(const std::string& name) const;

private:
    struct ParticleQueueItem {
        int TemplateId;
        Vec2 ParticlePosition;
        float ParticleRotation = 0, Delay = 0;
    };

    static constexpr float checkFrequency = 1;  // The seconds between two searches for ended effects.
    static bool IsNeverShared(const std::string& name);
    static void EmitBursts(const Ref<ParticleSystem>& particles);
    static void OptimizeParticleSystem(const Ref<ParticleSystem>& particles, const Ref<ParticleSystem>& original);
    Routine SafeDisposeParticleAfterDuration(Ref<ParticleSystem> particles);

    Inject<contracts::IDevicePerformanceProvider> m_performanceProvider;
    Ref<Entity> m_particleRoot;
    int m_boosterPoolCapacity = 5;    // The first use of a blast makes so many instances.
    OrderedSet<int> m_preparedPools;  // They are ids of templates.
    float m_timer = 0;
    std::vector<Ref<ParticleSystem>> m_liveParticles;
    OrderedMap<int, Ref<ParticleSystem>> m_shared;  // By the id of the template, because names repeat.
    std::vector<ParticleQueueItem> m_particleEmitQueue;
};

}  // namespace game::boosters
