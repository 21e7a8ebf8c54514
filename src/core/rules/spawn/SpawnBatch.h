// What is to appear on the board next, in that order.
#pragma once
#include "core/level/format/SpawnRecords.h"

namespace game::objects {
class Spawnable;
}

namespace game::rules {

class SessionSpawnData;

struct SpawnUnit {  // one thing
    static inline const std::string MATCHABLE_GUID = "96c6a2791a9fa7c49bb1b5b005ea155e",
                                    LARGE_MATCHABLE_GUID = "5e9cf4ccb577fba43904414182afe5bd";
    bool Matchable = false;  // a bubble; else made from the template with the guid
    int Index = 0;           // its colour; of other things the variant
    std::string Guid;
    static constexpr int CHAINED_GEM = 10;  // added to the colour in the variant of a gem
    int AdditionalIndex = 0;                // of a bubble: 1 chained, 2 magic, 3 both; of other things the variant
    int Health = 1;                         // a large bubble has 2
    uint32_t ExtraData = 0;
    float SpawnOrder = 0;  // lower ones first
    int SpawnScreen = 0, SpawnPoint = 0;
    std::optional<level::SpawnInfoData> SpawnInfoData;  // what it holds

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
    std::vector<int> m_matchableIndeces;        // of all bubbles added by AddMatchUnit
    std::vector<std::string> m_otherTemplates;  // of all others added by AddSpawnUnit
};

// Orders the colours of a batch, when dynamic difficulty asks for it, by adding less than 1 to SpawnOrder.
class ISpawnSequenceModifier {
public:
    virtual ~ISpawnSequenceModifier() = default;
    virtual bool UpdateSpawnSequence(std::vector<SpawnUnit>& spawnUnits,
                                     const std::vector<Ref<objects::Spawnable>>& existingSpawnables) = 0;
};

}  // namespace game::rules
