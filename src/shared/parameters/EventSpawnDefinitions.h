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
        std::string SpawnGuid;  // The template's guid.
        int MinTotalCount = 0;  // A level gets at least this many.
        int MaxTotalCount = 0;  // None is added while there are this many.
        int MaxBatchCount = 0;
        int CappedTotalCount = 0;  // A level gets at most this many.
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
