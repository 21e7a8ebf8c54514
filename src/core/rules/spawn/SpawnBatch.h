// What is to appear on the board next, in that order.
#pragma once
#include "core/level/format/SpawnRecords.h"
#include "core/rules/spawn/BubbleKind.h"

namespace game::objects {
class Spawnable;
}

namespace game::rules {

class SessionSpawnData;

struct SpawnPlace {  // Lower orders come first. Screen 0 is the current one, and point 0 any of its points.
    int order = 0, screen = 0, point = 0;
    bool operator==(const SpawnPlace&) const = default;
};

struct BubbleToSpawn {
    int color = 0;
    bool isChained = false, isMagic = false, isLarge = false;
    SpawnPlace place;
};

struct ThingToSpawn {
    int variant = -1, health = 1;
    std::optional<level::SpawnInfoData> held;  // Without it, the unit holds what its template holds.
    uint32_t extraData = 0;
    SpawnPlace place;
};

struct SpawnUnit {  // One thing that spawns.
    static inline const std::string MATCHABLE_GUID = "96c6a2791a9fa7c49bb1b5b005ea155e",
                                    LARGE_MATCHABLE_GUID = "5e9cf4ccb577fba43904414182afe5bd";
    bool Matchable = false;  // If false, it is made from the template with the guid.
    int Index = 0;           // A bubble's colour, or the variant of something else.
    std::string Guid;
    static constexpr int CHAINED_GEM = 10;  // A gem's variant is this plus the colour.
    int AdditionalIndex = 0;  // For bubbles, 1 is chained, 2 magic, 3 both. For others, it is the variant.
    int Health = 1;           // A large bubble has 2.
    uint32_t ExtraData = 0;
    float SpawnOrder = 0;  // Lower ones come first.
    int SpawnScreen = 0, SpawnPoint = 0;
    std::optional<level::SpawnInfoData> SpawnInfoData;  // It describes what the unit holds.

    static SpawnUnit Bubble(const BubbleToSpawn& bubble);
    static SpawnUnit Bubble(int color, BubbleKind kind);
    static SpawnUnit Thing(const std::string& guid, const ThingToSpawn& thing = {});
};

class SpawnBatch {
public:
    std::vector<SpawnUnit> SpawnUnits;

    void Add(SpawnUnit unit) { SpawnUnits.push_back(std::move(unit)); }

    int TotalCount() const { return static_cast<int>(SpawnUnits.size()); }

    // Things that count as the same element are counted together where the level asks for that.
    int GetMatchableCount(int index, const SessionSpawnData& sessionSpawnData) const;
    int GetSpawnableCount(const std::string& guid, const SessionSpawnData& sessionSpawnData) const;

    void ShuffleSpawnUnits(const std::vector<Ref<objects::Spawnable>>& currentSpawnables);
    void SortSpawnUnitsByPriority();
};

// Orders the colours of a batch, when dynamic difficulty asks for it, by adding less than 1 to SpawnOrder.
class ISpawnSequenceModifier {
public:
    virtual ~ISpawnSequenceModifier() = default;
    virtual bool UpdateSpawnSequence(std::vector<SpawnUnit>& spawnUnits,
                                     const std::vector<Ref<objects::Spawnable>>& existingSpawnables) = 0;
};

}  // namespace game::rules
