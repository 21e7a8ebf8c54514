/*
 * Checks that a playable level passes without a word and that single changes to it are refused
 * with the right reason. One small valid document serves as the base; each case replaces the value
 * at a dotted path, sends the document through the real deserializer and looks for a phrase in the
 * text that comes back. The base must stay free of problems, or the cases would prove nothing
 * about their own change.
 */
#include "Support.h"
#include "core/level/format/LevelCheck.h"
#include "core/level/format/LevelData.h"
#include "core/level/format/LevelJson.h"

namespace game::level {
namespace {

TEST(LevelCheck, RefusesWhatCannotBePlayedAndSaysWhy) {
    auto problems = [](const std::string& path, const std::string& value) {
        auto json = Json::Parse(R"({ "levelObjectDatas": [ { "templateGuid": "rock", "instanceId": 7 } ],
            "terrainPathDatas": [ { "pathData": { "positionList": [ { "x": 1 }, { "y": 1 }, { "x": -1 }, { "y": -1 } ],
                "pointControlList": [ {} ] } } ],
            "spawnDefinition": { "totalAmount": 60, "matchables": [ { "spawnWeight": 1 } ],
                "spawnPointSets": [ { "nodes": [ { "node": {} } ] } ], "spawnables": [ { "spawnGuid": "rock" } ] },
            "levelGoalData": { "movesAmount": 20, "goals": [ { "amount": 5 } ] } })");
        auto* at = &json;
        for (auto step : Split(path, '.')) {
            // A step that reads as a number is an index, another one is a key: in
            // "levelGoalData.goals.0" the first two give -1 and the last gives element 0.
            int64_t index = Json(step).AsInt(-1);
            auto& inner = index < 0 ? (*at)[step] : (*at)[static_cast<int>(index)];
            // The cast only allows writing into json, which is a local and not const itself.
            at = const_cast<Json*>(&inner);
        }
        if (!path.empty()) *at = Json::Parse(value);
        auto level = LevelJson::DeserializeLevelDataFromUncompressedJson(json.Write());
        // Only "rock" is a known object, so "moon" in a case stands for an unknown one.
        return FindLevelProblems(*level, [](auto& guid) { return guid == "rock"; });
    };
    EXPECT_EQ(problems("", ""), "");
    EXPECT_EQ(problems("levelGoalData.goals", "[]"), "");  // Such a level is played to its last move.
    // Makes 2001 objects in all, far above the limit of 100. The closing bracket is added where
    // the case is listed.
    std::string crowd = R"([ { "templateGuid": "rock" })";
    for (int i = 0; i < 2000; ++i) crowd += R"(, { "templateGuid": "rock" })";

    struct Case {
        std::string path, value, problem;
    };

    // In the case that crosses itself the last corner of the diamond moves to (2, 2). The side
    // from (-1, 0) to it then cuts the side from (1, 0) to (0, 1) at (0.2, 0.8).
    for (auto& c :
         {Case{"levelGoalData", "null", "no goals"},
          {"levelGoalData.goals.0", R"({ "targetId": 9 })", "the colour of a goal is 9"},
          {"levelObjectDatas", crowd + "]", "more than 100 objects"},
          {"terrainPathDatas", "[]", "no ground"},
          {"terrainPathDatas.0.pathData.positionList", "[{}, {}]", "the number of points"},
          {"terrainPathDatas.0.pathData.positionList.3", R"({ "x": 2, "y": 2 })", "crosses itself"},
          {"terrainPathDatas.0.pathData.pointControlList.0", R"({ "controlNext": { "x": 900 } })", "a handle"},
          {"spawnDefinition.totalAmount", "0", "no pieces"},
          {"spawnDefinition.matchables", "[]", "no colour"},
          {"spawnDefinition.matchables.0.spawnWeight", "0", "no colour"},
          {"spawnDefinition.matchables.0.spawnWeight", "-1", "a spawn weight is -1"},
          {"spawnDefinition.matchables.0.spawnWeight", "2000000000", "a spawn weight"},
          {"spawnDefinition.spawnPointSets.0.nodes.0.node", R"({ "tangent0": { "x": 1e300 } })", "a tangent"},
          {"levelGoalData.movesAmount", "-3", "the number of moves is -3"},
          {"levelGoalData.movesAmount", "2000000000", "the number of moves"},
          {"levelGoalData.goals.0", R"({ "goalTarget": 1, "targetGuid": "moon" })", "\"moon\" of a goal"},
          {"levelObjectDatas.0.templateGuid", "\"moon\"", "\"moon\" of placed object 7 is unknown"},
          {"terrainPathDatas.0.pathData.positionList.0.x", "1e30", "a point of ground"},
          {"spawnDefinition", "null", "what is spawned"},
          {"spawnDefinition.totalAmount", "1000000", "the number of pieces on the board"},
          {"spawnDefinition.spawnables.0.spawnGuid", "\"moon\"", "what is spawned is unknown"}}) {
        // The phrase may stand anywhere in the answer, so a case still passes if its change causes
        // further problems.
        auto found = problems(c.path, c.value);
        EXPECT_NE(found.find(c.problem), std::string::npos) << c.path << found;
    }
}

}  // namespace
}  // namespace game::level
