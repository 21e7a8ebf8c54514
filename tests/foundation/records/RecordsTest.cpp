#include "Support.h"
#include "foundation/records/Display.h"
#include "foundation/records/GameModes.h"
#include "foundation/records/Items.h"
#include "foundation/records/Levels.h"
#include "foundation/records/Rewards.h"
#include "foundation/records/Tutorial.h"
#include "foundation/records/enums/AudioEnums.h"
#include "foundation/records/enums/ScreenEnums.h"
#include "foundation/records/enums/StatisticEnums.h"
#include "foundation/records/enums/TutorialTopics.h"

namespace game::records {
namespace {

class RecordsTest : public GameTest {};

TEST_F(RecordsTest, EnumerationsKeepTheirStoredNumbersAndNames) {
    struct {
        int64_t value;
        int64_t number;
    } cases[] = {{static_cast<int>(StatType::CoinNuggetSpawned), 2025},
                 {static_cast<int>(StatType::PowerUp4Used), 411},
                 {static_cast<int>(TutorialTypeCore::BlastStopperClam), 92},
                 {static_cast<int>(Screens::pause), 102},
                 {static_cast<int>(AudioBoosterType::None), -1},
                 {static_cast<int>(LossAversionState::ExpertMode), 23},
                 {static_cast<int>(InventoryItemBundleSourceType::ExpertMode), 59},
                 {static_cast<int>(InventoryItemBundleSourceType::SlamEvent), 44}};

    for (auto& c : cases) EXPECT_EQ(c.value, c.number);
    EXPECT_EQ(ToJson(Screens::seamless_flow), "\"seamless_flow\"");
    EXPECT_EQ(FromJson<Screens>("2"), Screens::seamless_flow);
    EXPECT_EQ(ToString(static_cast<StatType>(500)), "500");
    EXPECT_EQ(BlastFlag::Horizontal | BlastFlag::Vertical, BlastFlag::FourWay);
}

TEST_F(RecordsTest, AnItemHasOtherNamesOnTheWireThanInTheStore) {
    InventoryItemStacked coins("Currency", "HardCoin", 5);
    EXPECT_EQ(ToJson(coins), R"({"item":"Currency","type":"Currency","id":"HardCoin","amount":5})");
    auto stored = ToJson(coins, false, JsonForm::Plain);
    EXPECT_EQ(stored, R"({"item":"Currency","itemType":"Currency","itemID":"HardCoin","count":5})");
    EXPECT_TRUE(FromJson<InventoryItemStacked>(stored, JsonForm::Plain).Is("Currency", "HardCoin"));
    EXPECT_EQ(FromJson<InventoryItemStacked>(R"({"item":"PowerUp"})").ItemType(), "PowerUp");
}

TEST_F(RecordsTest, ABundleIdTellsItsEventAndIndex) {
    const std::string guid = "0123abCD-0123-4567-89ab-0123456789AB";

    struct {
        std::string id;
        int index;
        std::string event;
    } cases[] = {{guid + "_7", 7, guid}, {"x" + guid, -1, guid},         {"reward_", -1, ""}, {"12", 12, ""},
                 {"a_b", -1, ""},        {guid + "f_" + guid, -1, guid}, {"", -1, ""}};

    for (auto& c : cases) {
        InventoryItemBundle bundle;
        bundle.Id = c.id;
        std::string event;
        EXPECT_EQ(bundle.Index(), c.index) << c.id;
        EXPECT_EQ(bundle.TryGetEventId(event), !c.event.empty()) << c.id;
        EXPECT_EQ(event, c.event);
    }
    auto gift = New<InventoryItemBundle>();
    gift->Message = R"({"messageType": "Welcome", "assetBundle": "spring"})";
    EXPECT_EQ(GiftMessage::GetMessages(gift).messageType, MessageType::Welcome);
    gift->Message = "Hello!";
    EXPECT_EQ(GiftMessage::GetMessages(gift).messageType, MessageType::None);
    EXPECT_EQ(GiftMessage::GetMessages(nullptr).messageType, MessageType::None);
}

TEST_F(RecordsTest, ExpertModeTakesItsRulesFromTheTableAndItsEvent) {
    auto rules =
        GameModeRulesTable::For(LevelType::ExpertMode).WithAllowances(true, false, true).WithStreaks(true, false);
    EXPECT_TRUE(rules.PreLevelBoostersAllowed && !rules.InLevelPowerUpsAllowed && rules.AdMovesAllowed);
    EXPECT_TRUE(rules.SuperBombUsable && rules.SuperBombLostOnFail && !rules.WinStreakUsable);
    EXPECT_FALSE(rules.ConsumesLife);
    EXPECT_FALSE(GameModeRulesTable::For(LevelType::ExpertMode).SuperBombUsable);
    EXPECT_TRUE(GameModeRulesTable::For(LevelType::Saga).AffectsSagaProgress);
    EXPECT_EQ(GameModeRulesTable::For(static_cast<LevelType>(7)).AnalyticsName, "saga");
    ExpectError("GameModeRulesTable has no rules for 7.");
}

TEST_F(RecordsTest, ALevelCatalogueAnswersByNumberAndPack) {
    LevelContent content(LevelContentType::BuiltIn, "packs/");
    content.AddLevel(4, "Level5");
    EXPECT_EQ(content.TotalLevelCount(), 5);
    EXPECT_FALSE(content.HasLevelByNumber(3));
    EXPECT_TRUE(content.HasLevelByNumber(5));
    EXPECT_EQ(content.GetLevelNameByNumber(0), "");
    EXPECT_EQ(content.GetLevelIndex("Level5"), 4);
    EXPECT_TRUE(content.SetLevelPackPath(1, "packs/one.zip"));
    EXPECT_EQ(content.GetLevelPackPath(1), "packs/one.zip");
    EXPECT_FALSE(content.SetLevelPackPath(2, "elsewhere/two.zip"));
    ExpectError("does not start with content path 'packs/'");
    content.SetMetaData("");
    EXPECT_EQ(content.LevelsMetaFile.tag, "version_Production");
    EXPECT_TRUE(content.TryParseLevelListFromJson(R"({"levelList": ["a", "b"]})"));
    EXPECT_EQ(content.GetLevelName(1), "b");
    EXPECT_FALSE(content.TryParseLevelListFromJson("{"));
    ExpectError("JSON");

    LevelDifficultyGroups groups;
    groups.AddLevelToGroup(2, "x", 9);
    groups.SetupLevelCount();
    EXPECT_EQ(groups.levelDifficultyGroups.size(), 3u);
    EXPECT_EQ(groups.LevelCount, 1);
    EXPECT_TRUE(groups.GetLevelIndicesByDifficulty(7).empty());
}

TEST_F(RecordsTest, GoalsAndAttemptsCompareAsTheirUsersExpect) {
    using Goal = LevelGoalsData::SingleGoal;
    Goal rescue{.Type = GoalType::Rescue, .TargetId = 1}, other{.Type = GoalType::Rescue, .TargetId = 2};
    EXPECT_TRUE(rescue.Equals(other));
    rescue.Type = other.Type = GoalType::Collect;
    EXPECT_FALSE(rescue.Equals(other));
    LevelGoalsData a, b;
    b.Goals.push_back(rescue);
    EXPECT_FALSE(a.CompareWith(b));
    b.MovesAmount = 20;
    EXPECT_TRUE(a.CompareWith(b));
    EXPECT_EQ(a.MovesAmount, 20);
    EXPECT_TRUE(a.Goals.empty());

    std::vector<LevelAttemptData> attempts(3);
    attempts[0].Level = 5;
    attempts[1].Level = 3;
    attempts[1].IsNimbraPeakLevel = true;
    attempts[2].Level = 2;
    std::stable_sort(attempts.begin(), attempts.end(), [](auto& x, auto& y) { return x.CompareTo(y) < 0; });
    EXPECT_EQ(attempts[0].Level, 2);
    EXPECT_EQ(attempts[2].Level, 3);
}

TEST_F(RecordsTest, DisplayRecords) {
    AssetBundleTemplatePath path{"", "Default", {{"winter", "", "Snowy"}}};
    EXPECT_EQ(path.GetPath("winter"), "Snowy");
    EXPECT_EQ(path.GetPath(" "), "Default");
    EXPECT_EQ(path.GetPath("summer"), "Default");
    OrbData orb{"May", "", OrbUnlockData{"May", 0, false}};
    EXPECT_FALSE(orb.IsUnlocked());
    EXPECT_FALSE((EventRewardLossAversion{.eventConfig = "SeasonPass2"}).IsDoubleEvent());
    auto config =
        FromJson<RewardConfigData>(R"({"DailyRewardConfig": [{"appConfig": "a", "days": [{}, {}, {}]}, {}]})");
    EXPECT_EQ(config.DailyRewardsCount(), 6);
    auto tutorial = FromJson<TutorialData>(R"({"m_tutorialSteps": [{"InfoTextLocalizationKey": "T/first"}]})");
    EXPECT_EQ(tutorial.TutorialSteps.at(0).InfoTextLocalizationKey.Value, "T/first");
}

}  // namespace
}  // namespace game::records
