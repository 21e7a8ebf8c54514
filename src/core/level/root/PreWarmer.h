// PreWarmer fills the pools and plays every effect once before a level starts, so that its first moves do not stutter.
#pragma once
#include <vector>

#include "core/level/format/SpawnRecords.h"
#include "engine/Forward.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::level {

class TevikLevel;

class PreWarmer : public runtime::SceneBehaviour {
public:
    // The amounts come from the level's document, so they are capped.
    static constexpr int MOST_OF_A_KIND = 150;

    struct Prewarmables {
        std::vector<Ref<Entity>> objects;  // A template is listed once for each instance.
        std::vector<Ref<ParticleSystem>> particles;

        void Add(const std::vector<Ref<Entity>>& templates, int times);
        void Add(const std::vector<Ref<ParticleSystem>>& effects);
    };

    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    Prewarmables FindDynamicPrewarmables() const;

private:
    void OnLevelStart() { StartRoutine(CreatePrewarmed(FindDynamicPrewarmables())); }

    void AddSpawned(const SpawnDefinitionData& spawning, Prewarmables& found) const;
    Routine CreatePrewarmed(Prewarmables wanted);

    Ref<TevikLevel> m_level;
    std::vector<Ref<Entity>> m_staticPreWarmObjects;
    std::vector<Ref<ParticleSystem>> m_staticPreWarmParticles;
};

}  // namespace game::level
