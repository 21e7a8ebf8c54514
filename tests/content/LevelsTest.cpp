// The levels that the game ships with, as it reads them.
#include "Support.h"
#include "core/level/format/CoreLevelLoader.h"
#include "core/level/format/LevelCheck.h"
#include "core/level/format/LevelData.h"
#include "core/level/format/LevelJson.h"
#include "core/level/root/TemplateManager.h"
#include "shared/contracts/LoadedLevelInfo.h"

namespace game::level {
namespace {

struct LevelsTest : GameTest {};

TEST_F(LevelsTest, EveryLevelCanBePlayed) {
    auto loader = New<CoreLevelLoader>(nullptr, nullptr);
    auto type = records::LevelContentType::BuiltIn;
    loader->AddNewContentPathAsync(type, CoreLevelLoader::BuiltInContentPath(), {}, false).Result();
    auto templates = Assets::Get<TemplateManager>("core/Templates");
    ASSERT_GE(loader->TotalLevelCount(type), 10);
    for (int number = 1; number <= loader->TotalLevelCount(type); ++number) {
        auto info = loader->LoadLevelInfoByNumberAsync(number, {}).Result();
        ASSERT_TRUE(info) << number;
        auto level = LevelJson::DeserializeLevelDataFromJson(info->LevelJson);
        auto problems = FindLevelProblems(
            *level, [&](auto& guid) { return static_cast<bool>(templates->GetSceneObjectByGuid(guid)); });
        EXPECT_EQ(problems, "") << info->LevelName;
    }
}

}  // namespace
}  // namespace game::level
