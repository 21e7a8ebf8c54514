// Orders in which the colours of a batch drop in. Dynamic difficulty installs one for the levels to come; without one
// colours come at random.
//   SpawnDefinitions::SetSequenceModifier(MakeSpawnSequence(SpawnDefinitionsAdjustType::Grouped));
#pragma once
#include "core/rules/spawn/SpawnBatch.h"
#include "foundation/records/enums/LevelEnums.h"

namespace game::rules {

Ref<ISpawnSequenceModifier> MakeSpawnSequence(records::SpawnDefinitionsAdjustType type);  // Returns null for Reset.

class SpawnSequenceBase : public ISpawnSequenceModifier {
public:
    using Units = std::vector<SpawnUnit>;
    using Spawnables = std::vector<Ref<objects::Spawnable>>;

protected:
    static std::vector<int> GetTypesOfEveryMatchable(const Units& units);  // Returns the colours in order.
    // The keys are colours.
    static OrderedMap<int, int> CountMatchablesPerType(const std::vector<int>& typesOfMatchables);
    static float RandomPlace();  // It is for things other than bubbles.
};

// Colour by colour, that first of which the batch and the top of the board have most.
class SpawnSequenceGrouped : public SpawnSequenceBase {
public:
    bool UpdateSpawnSequence(Units& spawnUnits, const Spawnables& existingSpawnables) override;
    bool Flip = true;  // If false, the rarest come first.
};

// The same, but for the first batch after it was installed. The older way to fill batches also knows it.
class SpawnSequenceWithSmallGroups : public SpawnSequenceGrouped {
public:
    bool UpdateSpawnSequence(Units& spawnUnits, const Spawnables& existingSpawnables) override;

private:
    bool m_startSkipCompleted = false;
};

// Each colour is spread evenly over the batch.
class SpawnSequenceMixed : public SpawnSequenceBase {
public:
    bool UpdateSpawnSequence(Units& spawnUnits, const Spawnables& existingSpawnables) override;
};

}  // namespace game::rules
