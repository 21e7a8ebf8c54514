// What a level spawns while it is played, and where.
#pragma once
#include "core/level/format/PlacementRecords.h"

namespace game::level {

struct SpawnInfoData {  // An object holds this and releases it when it breaks.
    int InstanceId = 0;
    std::string SpawnGuid;  // Without one, bubbles come.
    int SpawnIndex = -1;    // Their colour.
    int SpawnHealthOrState = 0;
    int SpawnAmount = 0;
    uint32_t ExtraData = 0;  // Its meaning depends on the kind.

    void Describe(Fields& f) {
        f("instanceId", InstanceId)("spawnGuid", SpawnGuid)("spawnIndex", SpawnIndex);
        f("spawnHealthOrState", SpawnHealthOrState)("spawnAmount", SpawnAmount)("extraData", ExtraData);
    }
};

// Spawn screens and points are counted from 1; 0 stands for all of them.
struct MatchableDefinition {  // One kind of bubble.
    int MatchIndex = 0;       // Its colour. A negative one means a colour that no other definition of the level uses.
    int MinTotalCount = 0;    // The board is filled up to it before weights decide.
    int MaxTotalCount = 0;    // It covers the board and the batch. 0 means no maximum.
    int MaxBatchCount = 0;    // 0: no limit
    bool ExcludePreplaced = false;
    int SpawnWeight = 0;
    int SpawnOrder = 0;  // Lower ones come first.
    int SpawnScreen = 0, SpawnPoint = 0;
    bool Chained = false, Magic = false, Large = false;
    void Describe(Fields& f);
};

struct SpawnableDefinition {  // One kind of anything else.
    int SpawnIndex = 0;
    std::string SpawnGuid;  // The template's guid.
    int MinTotalCount = 0, MaxTotalCount = 0, MaxBatchCount = 0;
    bool ExcludePreplaced = true;
    int SpawnWeight = 0;
    int SpawnScreen = 0, SpawnPoint = 0;
    int AdditionalIndex = -1;  // The variant. -1 counts any.
    uint32_t ExtraData = 0;
    int Health = 1;
    int SpawnOrder = 0;
    int SpawnCap = -1;  // The level spawns at most this many in all. Without a positive number, there is no cap.
    SpawnInfoData SpawnInfo;
    void Describe(Fields& f);
};

struct SpawnPoint {
    int PointId = 0;  // Several points with one id form a group.
    BezierNode Node;  // Things appear at its position and are pushed along its first tangent.

    void Describe(Fields& f) { f("pointId", PointId)("node", Node); }
};

struct SpawnPointSet {
    int ScreenId = 0;
    std::vector<SpawnPoint> Nodes;

    void Describe(Fields& f) { f("screenId", ScreenId)("nodes", Nodes); }
};

struct SpawnDefinitionData {
    int SpawnDataVersion = 3;               // The document's version. It is not stored here.
    int TotalAmount = 0;                    // The level keeps this amount on the board.
    std::vector<int> TotalAmountPerScreen;  // The index is the screen. 0 means TotalAmount.
    bool ExcludeNonVisibleFromCount = false;
    bool MaxAmountPerScreenEnabled = false;  // The amounts per screen count.
    bool UseElementEquality = true;          // Templates of one group count as one element.
    std::vector<MatchableDefinition> Matchables;
    std::vector<SpawnableDefinition> Spawnables;
    std::optional<Bezier> SpawnBezier;  // Things appear along this line.
    std::vector<SpawnPointSet> SpawnPointSets;
    void Describe(Fields& f);

    int GetTotalAmount(int screenIndex) const;  // The first screen is 0.
    int GetTotalMatchableWeight() const;
    int GetTotalSpawnableWeight() const;

    int GetTotalWeight() const { return GetTotalMatchableWeight() + GetTotalSpawnableWeight(); }
};

}  // namespace game::level
