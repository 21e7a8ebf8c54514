// The levels that the game ships with, as it reads them.
#include "Support.h"
#include "core/level/format/CoreLevelLoader.h"
#include "core/level/format/LevelCheck.h"
#include "core/level/format/LevelData.h"
#include "core/level/format/LevelJson.h"
#include "core/level/root/TemplateManager.h"
#include "core/rules/flyers/FlyingGoalObjectManager.h"
#include "core/rules/flyers/GoalSpriteMapping.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Content.h"
#include "shared/contracts/LoadedLevelInfo.h"

namespace game::level {
namespace {

struct LevelsTest : GameTest {};

TEST_F(LevelsTest, EveryLevelCanBePlayed) {
    auto loader = New<CoreLevelLoader>(nullptr, nullptr);
    auto type = records::LevelContentType::BuiltIn;
    loader->AddNewContentPathAsync(type, CoreLevelLoader::BuiltInContentPath(), {}, false).Result();
    auto templates = Assets::Get<TemplateManager>("core/Templates");
    auto sprites = Assets::Get<rules::GoalSpriteMapping>("core/flyers/GoalSprites");
    auto flights = Assets::Get<rules::FlyingGoalObjectManager>("core/flyers/GoalFlights");
    ASSERT_GE(loader->TotalLevelCount(type), 10);
    for (int number = 1; number <= loader->TotalLevelCount(type); ++number) {
        auto info = loader->LoadLevelInfoByNumberAsync(number, {}).Result();
        ASSERT_TRUE(info) << number;
        auto level = LevelJson::DeserializeLevelDataFromJson(info->LevelJson);
        auto problems = FindLevelProblems(
            *level, [&](auto& guid) { return static_cast<bool>(templates->GetSceneObjectByGuid(guid)); });
        EXPECT_EQ(problems, "") << info->LevelName;

        for (auto& goal : level->LevelGoalData()->Goals) {
            if (goal.Target == records::LevelGoalsData::GoalTarget::Matchable) continue;
            EXPECT_TRUE(sprites->GetGoalSprite(goal.TargetGuid, goal.TargetId, 1))
                << info->LevelName << " has a goal without a picture";
            EXPECT_TRUE(flights->FindTargetInfo(goal)) << info->LevelName << " has a goal without a flight";
        }
    }
}

TEST_F(LevelsTest, EveryPlacedElementHasTheGuidThatTheLevelSummaryCounts) {
    for (auto& path : Content::List(".element.json")) {
        auto entry = Json::Parse(Content::Read(path + ".element.json").value());
        auto lists = entry["lists"].Items();
        if (!lists.empty() && std::ranges::count(lists, Json("templates")) == 0) continue;

        // An entry names the plain form of its element: one hit, neither frozen nor chained.
        std::string countedAs(entry["countedAs"].AsText());
        LevelData level;
        auto& placed = level.LevelObjectDatas.emplace_back();
        placed.TemplateGuid = entry["guid"].AsText();
        if (countedAs.starts_with("tnt_block")) {
            level.BoosterTNTDatas.emplace_back().InstanceId = placed.InstanceId;
        } else {
            level.DestroyableDatas.emplace_back().InstanceId = placed.InstanceId;
            level.DestroyableDatas.back().Health = 1;
        }
        auto summary = level.GetLevelObjectsSummary();
        if (countedAs == "nothing")
            EXPECT_EQ(ToJson(summary), "{}") << path;
        else
            EXPECT_TRUE(summary.Contains(countedAs)) << path << " is counted as " << ToJson(summary);
    }
}

}  // namespace
}  // namespace game::level
