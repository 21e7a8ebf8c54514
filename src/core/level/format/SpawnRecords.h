// What a level spawns while it is played, and where.
#pragma once
#include "core/level/format/PlacementRecords.h"

namespace game::level {

struct SpawnInfoData {  // what an object holds and releases when it breaks
    int InstanceId = 0;
    std::string SpawnGuid;  // empty: bubbles
    int SpawnIndex = -1;    // their colour
    int SpawnHealthOrState = 0;
    int SpawnAmount = 0;
    uint32_t ExtraData = 0;  // means something else for each kind

    void Describe(Fields& f) {
        f("instanceId", InstanceId)("spawnGuid", SpawnGuid)("spawnIndex", SpawnIndex);
        f("spawnHealthOrState", SpawnHealthOrState)("spawnAmount", SpawnAmount)("extraData", ExtraData);
    }
};

// Spawn screens and points are counted from 1; 0 stands for all of them.
struct MatchableDefinition {  // one kind of bubble
    int MatchIndex = 0;       // its colour; negative: one that no other definition of the level uses
    int MinTotalCount = 0;    // the board is filled up to it before anything is chosen by weight
    int MaxTotalCount = 0;    // on the board and in the batch; 0: no maximum
    int MaxBatchCount = 0;    // 0: no limit
    bool ExcludePreplaced = false;
    int SpawnWeight = 0;
    int SpawnOrder = 0;  // lower ones first
    int SpawnScreen = 0, SpawnPoint = 0;
    bool Chained = false, Magic = false, Large = false;
    void Describe(Fields& f);
};

struct SpawnableDefinition {  // one kind of anything else
    int SpawnIndex = 0;
    std::string SpawnGuid;  // of the template
    int MinTotalCount = 0, MaxTotalCount = 0, MaxBatchCount = 0;
    bool ExcludePreplaced = true;
    int SpawnWeight = 0;
    int SpawnScreen = 0, SpawnPoint = 0;
    int AdditionalIndex = -1;  // the variant; -1 counts any
    uint32_t ExtraData = 0;
    int Health = 1;
    int SpawnOrder = 0;
    int SpawnCap = -1;  // the most that the level may spawn in all; 0 or less: no cap
    SpawnInfoData SpawnInfo;
    void Describe(Fields& f);
};

struct SpawnPoint {
    int PointId = 0;  // several points with one id form a group
    BezierNode Node;  // things appear at its position and are pushed along its first tangent

    void Describe(Fields& f) { f("pointId", PointId)("node", Node); }
};

struct SpawnPointSet {
    int ScreenId = 0;
    std::vector<SpawnPoint> Nodes;

    void Describe(Fields& f) { f("screenId", ScreenId)("nodes", Nodes); }
};

struct SpawnDefinitionData {
    int SpawnDataVersion = 3;               // of the document; not stored here
    int TotalAmount = 0;                    // that the level keeps on the board
    std::vector<int> TotalAmountPerScreen;  // by screen, from 0; an entry of 0 means TotalAmount
    bool ExcludeNonVisibleFromCount = false;
    bool MaxAmountPerScreenEnabled = false;  // whether the amounts per screen count
    bool UseElementEquality = true;          // templates of one group count as one element
    std::vector<MatchableDefinition> Matchables;
    std::vector<SpawnableDefinition> Spawnables;
    std::optional<Bezier> SpawnBezier;  // the line along which things appear
    std::vector<SpawnPointSet> SpawnPointSets;
    void Describe(Fields& f);

    int GetTotalAmount(int screenIndex) const;  // the first screen is 0
    int GetTotalMatchableWeight() const;
    int GetTotalSpawnableWeight() const;

    int GetTotalWeight() const { return GetTotalMatchableWeight() + GetTotalSpawnableWeight(); }
};

}  // namespace game::level
