// What is to appear on the board next, in that order.
#pragma once
#include "core/level/format/SpawnRecords.h"

namespace game::objects {
class Spawnable;
}

namespace game::rules {

class SessionSpawnData;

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

    static SpawnUnit ForMatchable(int matchableIndex, bool isChained, bool isMagic, bool large, int spawnOrder,
                                  int spawnScreen, int spawnPoint, uint32_t extraData = 0);
    static SpawnUnit ForTemplate(const std::string& guid, int additionalIndex, int health, int spawnOrder,
                                 int spawnScreen, int spawnPoint,
                                 const std::optional<level::SpawnInfoData>& spawnInfo = {}, uint32_t extraData = 0);
};

class SpawnBatch {
public:
    std::vector<SpawnUnit> SpawnUnits;

    void AddMatchUnit(int matchableIndex, bool isChained, bool isMagic, bool large, int spawnOrder, int spawnScreen,
                      int spawnPoint);
    void AddSpawnUnit(const std::string& guid, int additionalIndex, int health, int spawnOrder, int spawnScreen,
                      int spawnPoint, const std::optional<level::SpawnInfoData>& spawnInfo, uint32_t extraData);

    int TotalCount() const { return static_cast<int>(m_matchableIndeces.size() + m_otherTemplates.size()); }

    // Things that count as the same element are counted together where the level asks for that.
    int GetMatchableCount(int index, const SessionSpawnData& sessionSpawnData) const;
    int GetSpawnableCount(const std::string& guid, const SessionSpawnData& sessionSpawnData) const;

    void ShuffleSpawnUnits(const std::vector<Ref<objects::Spawnable>>& currentSpawnables);
    void SortSpawnUnitsByPriority();

private:
    std::vector<int> m_matchableIndeces;        // They belong to all bubbles that AddMatchUnit has added.
    std::vector<std::string> m_otherTemplates;  // They belong to all others that AddSpawnUnit has added.
};

// Orders the colours of a batch, when dynamic difficulty asks for it, by adding less than 1 to SpawnOrder.
class ISpawnSequenceModifier {
public:
    virtual ~ISpawnSequenceModifier() = default;
    virtual bool UpdateSpawnSequence(std::vector<SpawnUnit>& spawnUnits,
                                     const std::vector<Ref<objects::Spawnable>>& existingSpawnables) = 0;
};

}  // namespace game::rules
