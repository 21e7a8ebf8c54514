#include "Compare.h"
#include "core/level/format/LevelData.h"
#include "core/level/format/LevelJson.h"

using namespace game;
using namespace game::level;

namespace {

// A full level: bubbles that the designer has placed, blocks, and a ground of many points.
const std::string& StoredLevel() {
    static const std::string text = [] {
        LevelData level;
        for (int i = 0; i < 200; ++i) {
            auto place = static_cast<float>(i) * 0.137f;
            level.LevelObjectDatas.push_back({.TemplateGuid = "8ccbdccaafeddbb438f1f0aab28c6a5f",
                                              .InstanceId = i,
                                              .Layer = 2,
                                              .Position = {place, -place},
                                              .Scale = {1, 1},
                                              .Rotation = place * 10});
            if (i % 4 > 0) level.MatchableDatas.push_back({.InstanceId = i, .MatchableId = i % 5, .IsChained = false});
            if (i % 4 == 0) level.DestroyableDatas.push_back({.InstanceId = i, .Health = 2});
        }
        auto& ground = level.TerrainPathDatas.emplace_back(TerrainPathData{.InstanceId = 7});
        ground.Path.emplace();
        for (int i = 0; i < 60; ++i) {
            ground.Path->PositionList.emplace_back(static_cast<float>(i) * 0.21f, 1.0f);
            ground.Path->PointControlList.emplace_back();
            ground.Path->PointList.emplace_back();
        }
        ground.Terrain.emplace();
        return LevelJson::CompressJson(ToJson(level, false, JsonForm::Plain));
    }();
    return text;
}

void ReadLevel(benchmark::State& s) {
    for (auto _ : s) benchmark::DoNotOptimize(LevelJson::DeserializeLevelDataFromJson(StoredLevel()));
}

void ParseText(benchmark::State& s) {
    for (auto _ : s) benchmark::DoNotOptimize(Json::Parse(StoredLevel()));
}

const Compare s_level("a level's document to its record", &ReadLevel, "parsing its text", &ParseText);

}  // namespace
