/*
 * Covers the way of a level from stored text to records and back, and what is computed from the
 * records. Stored text has short keys and shortened decimals; it is expanded, read into LevelData
 * and can be written and compressed again. Further tests count the objects of a level for its
 * summary and follow the moves and goals that a running level derives from its document.
 */
#include "Support.h"
#include "core/level/format/LevelData.h"
#include "core/level/format/LevelGoalsDataRuntime.h"
#include "core/level/format/LevelJson.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::level {
namespace {

TEST(LevelJson, LongKeysStandInThePlaceOfShortOnesAndBack) {
    // The input lacks its closing brace, so this works on text and not on parsed JSON. A whole
    // quoted word is replaced even where it is a value, as "p" is here, while "pg " with its blank
    // is left alone.
    EXPECT_EQ(
        LevelJson::DecompressJson(R"({"lod":[{"pg":"a","x":1}],"portalDatas":[],"m":"p","q":"pg ","r":"")"),
        R"({"levelObjectDatas":[{"templateGuid":"a","x":1}],"portalDatas":[],"m":"position","q":"pg ","rotation":"")");
    std::string longest = R"({"spawnDefinition": {"totalAmount": 2}, "goals": [""]})";
    EXPECT_EQ(LevelJson::CompressJson(longest), R"({"sd": {"ta": 2}, "goals": [""]})");
    EXPECT_EQ(LevelJson::DecompressJson(LevelJson::CompressJson(longest)), longest);
}

TEST(LevelJson, PlacesAreCutToThreeDecimals) {
    auto cut = [](std::string_view text) { return LevelJson::RoundValues(text, "\"x\"", 3); };
    EXPECT_EQ(cut(R"({"x": 12.34567, "y": 0.99999})"), R"({"x": 12.345, "y": 0.99999})");
    // Digits are dropped and not rounded, and what surrounds them stays: -0.0009 keeps its sign as
    // -0.000, and 1.00009e5 keeps its exponent, which turns 100009 into 100000.
    EXPECT_EQ(cut(R"([{"x":-0.0009},{"x":0.5},{"x":1.00009e5}])"), R"([{"x":-0.000},{"x":0.5},{"x":1.000e5}])");
    EXPECT_EQ(cut(R"({"x": 3, "force": 0.123456})"), R"({"x": 3, "force": 0.123456})") << "a whole number has none";
    EXPECT_EQ(LevelJson::CompressJson(R"({"rotation": 45.12345, "bezierPrecision": 0.12345})"),
              R"({"r": 45.123, "bp": 0.12345})");
}

// Mixes short keys with long ones such as "triggerDepth", which the reader has to accept side by
// side.
static std::string StoredLevel() {
    return R"({"dv": 2, "lod": [{"pg": "rock", "id": 3, "lr": 2, "p": {"x": 1, "y": 2, "z": 0}, "s": {"x": 1, "y": 1}}],
        "lcd": {"wp": [{"depth": -6, "triggerDepth": 2.5}]}, "sd": {"ta": 60, "ma": [{"mi": 1, "sw": 2}], "spb": {"nodes":
        [{"p": {"x": 0, "y": 4}, "tp0": 2}]}}, "lgd": {"mov": 25, "dfl": 1, "goals": [{"gty": 1, "gta": 1, "am": 12, "tgid": "g"}]},
        "tld": {"tst": [{"tsp": 1, "ti": 4, "tit": {"Value": "TUTORIAL/match"}, "tpt": {"top": "HUD/Goals"}}]}})";
}

TEST(LevelJson, AStoredLevelIsReadWithItsSections) {
    auto level = LevelJson::DeserializeLevelDataFromJson(StoredLevel());
    EXPECT_EQ(level->DataVersion, 2);
    EXPECT_EQ(level->LevelObjectDatas[0].Layer, 2);
    EXPECT_EQ(level->LevelCameraData()->Waypoints[0].triggerDepth, 2.5f);
    EXPECT_EQ(level->SpawnDefinition()->Matchables[0].SpawnWeight, 2);
    EXPECT_EQ(level->SpawnDefinition()->SpawnBezier->Nodes[0].Position.y, 4);
    auto& goals = *level->LevelGoalData();
    EXPECT_EQ(goals.DifficultyLabel, records::DifficultyLabelType::Hard);
    EXPECT_EQ(goals.Goals[0].Target, records::LevelGoalsData::GoalTarget::Spawnable);
    // The stored goal names its target by "tgid" and gives no number, so the default is expected.
    EXPECT_EQ(goals.Goals[0].TargetId, -1);
    auto& step = level->TutorialData()->TutorialSteps[0];
    EXPECT_EQ(step.StepType, records::TutorialStepType::MakeMatch);
    EXPECT_EQ(step.InfoTextLocalizationKey.Value, "TUTORIAL/match");
}

TEST(LevelJson, ALevelWrittenIsReadTheSame) {
    auto level = LevelJson::DeserializeLevelDataFromJson(StoredLevel());
    auto text = ToJson(*level, false, JsonForm::Plain);
    auto stored = LevelJson::CompressJson(text);
    EXPECT_LT(stored.size(), text.size());
    // Compares two written texts and not the stored one, whose keys and form differ. A value with
    // more than three decimals could break this, because compressing cuts it.
    EXPECT_EQ(ToJson(*LevelJson::DeserializeLevelDataFromJson(stored), false, JsonForm::Plain), text);
}

TEST(LevelJson, WhatIsNoLevelIsAnError) {
    auto text = StoredLevel();
    for (std::string_view broken :
         {"", "{", "[]", "7", "{\"lod\": 3}", "{\"lgd\": {\"mov\": \"many\"}}", "{\"lod\": [{\"id\": 1e30}]}"})
        EXPECT_THROW(LevelJson::DeserializeLevelDataFromJson(broken), JsonError) << broken;
    // Cuts the text after 1, 8, 15 and so on characters, always short of the whole, so that each
    // piece is incomplete.
    for (std::size_t length = 1; length < text.size(); length += 7)
        EXPECT_THROW(LevelJson::DeserializeLevelDataFromJson(text.substr(0, length)), JsonError) << length;
    // A plain null is no error but gives no level, so callers have to check for it.
    EXPECT_FALSE(LevelJson::DeserializeLevelDataFromJson("null"));
}

TEST(LevelSummary, CountsWhatALevelHolds) {
    LevelData level;
    // The id of an object is its place in the list. The records below rely on this to match their
    // objects: 0 to 39 for the bubbles, 40 to 42 for the rocks.
    auto place = [&](const std::string& guid, int count) {
        for (int i = 0; i < count; ++i)
            level.LevelObjectDatas.push_back(
                {.TemplateGuid = guid, .InstanceId = static_cast<int>(level.LevelObjectDatas.size())});
    };
    place("8ccbdccaafeddbb438f1f0aab28c6a5f", 40);
    for (int i = 0; i < 40; ++i) level.MatchableDatas.push_back({i, 0, i < 3, i == 2 || i == 3});
    auto summary = level.GetLevelObjectsSummary();
    EXPECT_EQ(summary.Get("total_matchables"), 40);
    // Bubbles 0 to 2 have the one mark, 2 and 3 the other. That makes four different ones, and 40
    // - 4 = 36.
    EXPECT_EQ(summary.Get("regular_matchables"), 36) << "one bubble is both chained and magic";
    EXPECT_FALSE(summary.Contains("total_locks"));

    place("0f6d556c4260df94bab61b139e00ce76", 3);  // These are rocks.
    for (int i = 0; i < 3; ++i) level.DestroyableDatas.push_back({.InstanceId = 40 + i, .Health = 1 + i});
    place("141e5897c4c686145ae0c23f63d9379d", 1);  // These are birds in two kinds of bushes.
    place("a4059a1d79739a74688cb028708b3b86", 1);
    summary = level.GetLevelObjectsSummary();
    EXPECT_EQ(summary.Get("rock"), 1);
    // The health values are 1, 2 and 3, so one rock is plain and two need several hits.
    EXPECT_EQ(summary.Get("multi_hp_rock"), 2);
    EXPECT_EQ(summary.Get("bird_in_bush"), 2);
    EXPECT_EQ(level.GetLevelDataAnalytics().Get("screen_amount"), "1");
}

struct LevelGoalsRuntimeTest : GameTest {};

struct Display : Object {
    void OnMoves(contracts::MoveCountEvent& e) { shown.push_back(e.Moves); }

    std::vector<int> shown;
};

TEST_F(LevelGoalsRuntimeTest, MovesGivenBeforeTheFirstMoveCountAsInitialOnes) {
    auto display = New<Display>();
    // Has to come before the goals are made, because the first count of 25 is expected to be shown
    // too.
    Signals::Connect<contracts::MoveCountEvent>(display.Ptr(), &Display::OnMoves);
    records::LevelGoalsData document;
    document.MovesAmount = 25;
    document.Goals.push_back({.Amount = 12, .OnlySpawnGoalAmount = true});
    LevelGoalsDataRuntime goals(document);
    EXPECT_EQ(goals.InitialMovesAmount(), 25);
    goals.SetMovesAmount(30);
    EXPECT_EQ(goals.UseMove(), 29);
    goals.SetMovesAmount(40);
    EXPECT_EQ(goals.InitialMovesAmount(), 30);
    // Neither the 29 after the move nor the later 40 is announced by this signal. The 40 also
    // leaves the initial amount at 30, since a move was already used.
    EXPECT_EQ(display->shown, (std::vector{25, 30}));
    goals.Goals()[0]->Amount = 3;
    EXPECT_EQ(goals.Goals()[0]->OriginalAmount, 12);
    EXPECT_FALSE(goals.Goals()[0]->OnlySpawnGoalAmount);
}

}  // namespace
}  // namespace game::level
