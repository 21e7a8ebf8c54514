// The levels that the game ships with, as it reads them.
#include <numeric>

#include "Support.h"
#include "core/hud/tutorials/MechanicTutorialData.h"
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

// The documents of all levels, also those of the game modes, by their names.
std::vector<std::pair<std::string, std::string>> AllLevels() {
    auto loader = New<CoreLevelLoader>(nullptr, nullptr);
    auto type = records::LevelContentType::BuiltIn;
    loader->AddNewContentPathAsync(type, CoreLevelLoader::BuiltInContentPath(), {}, false).Result();
    EXPECT_GE(loader->TotalLevelCount(type), 10);
    std::vector<int> numbers(static_cast<std::size_t>(loader->TotalLevelCount(type)));
    std::iota(numbers.begin(), numbers.end(), 1);
    auto expert = Content::ReadJson("backend/ExpertLevels").value();
    for (auto& number : expert["levels"].Items()) numbers.push_back(static_cast<int>(number.AsInt()));

    std::vector<std::pair<std::string, std::string>> levels;
    for (int number : numbers) {
        auto info = loader->LoadLevelInfoByNumberAsync(number, {}).Result();
        EXPECT_TRUE(info) << number;
        if (info) levels.emplace_back(info->LevelName, info->LevelJson);
    }
    auto pathOf = [](int pack) { return Content::Find("published/NPLevelPack" + std::to_string(pack) + ".zip"); };
    for (int pack = 1; !pathOf(pack).empty(); ++pack) {
        for (int index = 0; index < 10; ++index) {
            auto json = loader->LoadLevelFromPack(pathOf(pack), index, {}).Result();
            levels.emplace_back(loader->LastLoadedLevelName(), json);
        }
    }
    return levels;
}

TEST_F(LevelsTest, EveryLevelCanBePlayed) {
    auto templates = Assets::Get<TemplateManager>("core/Templates");
    auto sprites = Assets::Get<rules::GoalSpriteMapping>("core/flyers/GoalSprites");
    auto flights = Assets::Get<rules::FlyingGoalObjectManager>("core/flyers/GoalFlights");
    for (auto& [name, json] : AllLevels()) {
        auto level = LevelJson::DeserializeLevelDataFromJson(json);
        auto problems = FindLevelProblems(
            *level, [&](auto& guid) { return static_cast<bool>(templates->GetSceneObjectByGuid(guid)); });
        EXPECT_EQ(problems, "") << name;

        for (auto& goal : level->LevelGoalData()->Goals) {
            if (goal.Target == records::LevelGoalsData::GoalTarget::Matchable) continue;
            EXPECT_TRUE(sprites->GetGoalSprite(goal.TargetGuid, goal.TargetId, 1))
                << name << " has a goal without a picture";
            EXPECT_TRUE(flights->FindTargetInfo(goal)) << name << " has a goal without a flight";
        }
    }
}

// The templates that a level brings into play. Those in a special form are listed a second time, with its name.
std::set<std::string> PiecesOf(const LevelData& level) {
    std::set<std::string> pieces;
    std::map<int, std::string> placed;
    for (auto& object : level.LevelObjectDatas) pieces.insert(placed[object.InstanceId] = object.TemplateGuid);
    for (auto& held : level.SpawnInfoDatas) pieces.insert({held.SpawnGuid, placed[held.InstanceId] + " full"});
    for (auto& dispenser : level.ObjectDispenserDatas) pieces.insert(dispenser.SpawnGuid);
    for (auto& spawned : level.SpawnDefinition()->Spawnables) pieces.insert(spawned.SpawnGuid);

    auto add = [&](const char* form, auto& records, auto hasForm) {
        for (auto& record : records)
            if (hasForm(record)) pieces.insert(placed[record.InstanceId] + form);
    };
    add(" tough", level.DestroyableDatas, [](auto& piece) { return piece.Health > 1; });
    add(" chained", level.MatchableDatas, [](auto& bubble) { return bubble.IsChained; });
    add(" trapped", level.BoosterTNTDatas, [](auto& tnt) { return tnt.State != 0; });
    add(" steel", level.PortalDatas, [](auto& portal) { return portal.IsBirdProof; });
    add(" steel", level.BrambleBirdDatas, [](auto& clam) { return clam.IsBirdProof; });
    return pieces;
}

TEST_F(LevelsTest, NoPieceComesBeforeTheLevelThatExplainsIt) {
    using enum records::TutorialTypeCore;
    const std::map<records::TutorialTypeCore, std::string> formsExplained{
        {MultiHPRock, " tough"},     {MultiHPGlass, " tough"},          {JellyHP, " tough"},
        {HoneycombHP, " tough"},     {BreakableGroundHealth, " tough"}, {BreakableGroundBuried, " full"},
        {ChainedBalls, " chained"},  {TNTBlockGlass, " trapped"},       {PortalsBirdProof, " steel"},
        {BlastStopperClam, " steel"}};
    auto tutorials = Assets::Get<hud::MechanicTutorialData>("core/MechanicTutorials");
    std::map<std::string, std::string> firstLevels;  // The first level with each piece that was not explained so far.
    std::set<std::string> explained;
    for (auto& [name, json] : AllLevels()) {
        auto level = LevelJson::DeserializeLevelDataFromJson(json);
        if (auto goals = level->LevelGoalData(); goals->ShowTutorial) {
            auto form = formsExplained.find(goals->TutorialName);
            for (auto& guid : tutorials->GetTutorial(goals->TutorialName)->guids) {
                auto piece = guid + (form == formsExplained.end() ? "" : form->second);
                if (!explained.insert(piece).second) continue;
                EXPECT_FALSE(firstLevels.contains(piece)) << firstLevels[piece] << " has what " << name << " explains";
            }
        }
        for (auto& piece : PiecesOf(*level))
            if (!explained.contains(piece)) firstLevels.emplace(piece, name);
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
