/*
 * Checks the records of a level as they are read, written and gathered from placed objects. Two
 * tests go through JSON, for the defaults of left-out values and for a round trip. The last one
 * builds a real entity, gives its elements their data and lets the level collect the records from
 * it.
 */
#include "Support.h"
#include "core/level/format/LevelData.h"
#include "core/objects/Destroyable.h"
#include "core/objects/LevelObject.h"

using namespace game;
using namespace game::level;

static BaseLevelData Read(std::string_view text) { return FromJson<BaseLevelData>(text, JsonForm::Plain); }

TEST(LevelRecords, WhatADocumentLeavesOutHasItsDefault) {
    auto level = Read(R"({"matchableDatas": [{"instanceId": 4}], "destroyableDatas": [{}], "m_beehiveDatas": [
        {"m_instanceId": 3, "instanceId": 9}]})");
    EXPECT_EQ(level.DataVersion, 3);
    EXPECT_TRUE(level.MatchableDatas[0].IsChained);
    EXPECT_EQ(level.DestroyableDatas[0].MatchIndex, -1);
    EXPECT_EQ(level.DestroyableDatas[0].Health, 1);
    // The beehive's own key is "m_instanceId"; the 9 under "instanceId" has to be ignored.
    EXPECT_EQ(level.BeehiveBlockDatas[0].InstanceId, 3);
    auto spawnable = FromJson<SpawnableDefinition>(R"({"spawnGuid": "a"})", JsonForm::Plain);
    EXPECT_TRUE(spawnable.ExcludePreplaced);
    EXPECT_EQ(spawnable.AdditionalIndex, -1);
    EXPECT_EQ(spawnable.SpawnCap, -1);
    EXPECT_EQ(spawnable.SpawnInfo.SpawnIndex, -1);
}

TEST(LevelRecords, ALevelWrittenAndReadAgainIsTheSame) {
    std::string_view text = R"({"levelVersion": "7", "levelObjectDatas": [{"templateGuid": "a", "instanceId": 2,
        "layer": 1, "position": {"x": 1.5, "y": -2, "z": 0.25}, "scale": {"x": 1, "y": 2}, "rotation": 30}],
        "terrainPathDatas": [{"instanceId": 2, "pathData": {"positionList": [{"x": 1, "y": 2}],
        "pointControlList": [{"controlNext": {"x": 0, "y": 1}, "type": 4}], "pointList": [{"scale": 2}]},
        "terrainData": {"colliderMode": 2}}], "objectLockDatas": [{"goalTarget": 2}]})";
    auto level = Read(text);
    // These numbers have exact binary forms, so comparing floats for equality is sound here.
    EXPECT_EQ(level.LevelObjectDatas[0].Position, Vec3(1.5f, -2, 0.25f));
    EXPECT_EQ(level.TerrainPathDatas[0].Terrain->ColliderMode, PathColliderMode::Edge2D);
    auto written = WriteJson(level, JsonForm::Plain);
    EXPECT_EQ(written["objectLockDatas"][0]["goalTarget"], Json(2));
    EXPECT_EQ(written["levelObjectDatas"][0]["scale"], Json::Parse(R"({"x": 1.0, "y": 2.0})"));
    // The second writing is compared with the first and not with the input, which leaves out
    // values that have defaults.
    EXPECT_EQ(ToJson(Read(written.Write()), false, JsonForm::Plain), written.Write());
}

struct PlacedRecords : GameTest {};

TEST_F(PlacedRecords, AnObjectIsSavedWithTheRecordsOfItsElements) {
    auto rock = Instantiate(Assets::Get<Entity>("core/blocks/Rock"));
    rock->Find<objects::LevelObject>()->SetData(
        {.TemplateGuid = "rock", .InstanceId = 12, .Position = {1, 2}, .Scale = {1, 1}});
    rock->Find<objects::Destroyable>()->SetData({.InstanceId = 4, .Health = 2});
    // Moves the entity after its record was set, so the saved position must come from the entity
    // and not from the stale (1, 2).
    rock->SetPosition({3, 4});
    BaseLevelData level;
    level.AddLevelObject(rock->Find<objects::LevelObject>());
    ASSERT_EQ(level.LevelObjectDatas.size(), 1u);
    EXPECT_EQ(level.LevelObjectDatas[0].Position, Vec3(3, 4));
    ASSERT_EQ(level.DestroyableDatas.size(), 1u);
    // The element was given 4, but its record has to carry the id of the object it belongs to, or
    // the two could not be matched on loading.
    EXPECT_EQ(level.DestroyableDatas[0].InstanceId, 12);
    EXPECT_EQ(level.DestroyableDatas[0].Health, 2);
    EXPECT_TRUE(level.MatchableDatas.empty());
}
