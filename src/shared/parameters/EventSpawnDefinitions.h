// What a live event spawns into levels.
#pragma once
#include "engine/scene/Assets.h"
#include "shared/contracts/ISkins.h"

namespace game::parameters {

class EventSpawnDefinitions : public ConfigAsset, public contracts::IEventSpawnDefinitions {
public:
    struct SpawnableDefinition {
        Ref<Entity> Template;
        int SpawnIndex = 0;
        std::string SpawnGuid;  // of the template
        int MinTotalCount = 0;  // that a level gets
        int MaxTotalCount = 0;  // none is added while so many are there
        int MaxBatchCount = 0;
        int CappedTotalCount = 0;  // the most that a level gets
        int SpawnWeight = 0;
        int AdditionalIndex = 0;
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override { f("m_spawnables", m_spawnables); }

    const std::vector<SpawnableDefinition>& Spawnables() const { return m_spawnables; }

private:
    std::vector<SpawnableDefinition> m_spawnables;
};

}  // namespace game::parameters
