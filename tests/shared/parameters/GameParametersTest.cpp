/*
 * Checks how configuration is read from JSON and what the game derives from it. Most tests pass a
 * small section through Read and then ask the parameters object, which works out prices, sizes and
 * experience from the data it holds. Lookups beyond a list fall back to a default or to its last
 * entry, depending on the list. Further tests cover saving and loading, the request limits, the
 * installed game content, the offers and the description of the build.
 */
#include "Support.h"
#include "shared/contracts/ILimiter.h"
#include "shared/parameters/BuildConfig.h"
#include "shared/parameters/OfferConfig.h"
#include "shared/parameters/ParameterViews.h"

namespace game::parameters {
namespace {

using records::PreLevelBoosterID;

class GameParametersTest : public GameTest {
protected:
    struct Parameters : GameParametersBase {};

    void Read(std::string_view section) {
        // Fresh data for each call, so values from an earlier Read cannot linger. Fields that the
        // section leaves out keep what their initializers gave them.
        auto data = New<GameParameterData>();
        ReadJson(Json::Parse(section), *data);
        m_parameters->SetData(data);
    }

    Ref<Parameters> m_parameters = New<Parameters>();
};

TEST_F(GameParametersTest, KeepCodeDefaultsForWhatARemoteSectionLeavesOut) {
    Read(
        R"({ "secondsToLifeRefill": 60, "MaxTotalDownloadSizeMb": 9, "levelRescuableHelperForce": { "Enabled": false } })");
    auto data = m_parameters->Data();
    EXPECT_EQ(m_parameters->SecondsToLifeRefill(), 60);
    EXPECT_EQ(m_parameters->MaxLives(), 5);
    EXPECT_EQ(data->MaxTotalDownloadSizeMb, 1024) << "no configuration changes it";
    EXPECT_FALSE(data->levelRescuableHelperForce.Enabled);
    // The section names this object but sets only Enabled. Its other fields must keep their
    // defaults, so a nested object is filled in and not replaced.
    EXPECT_TRUE(data->levelRescuableHelperForce.ForceOnFall);
    // An optional section that is left out stays null, so users must test it before they read from
    // it.
    EXPECT_FALSE(data->ChargedBoosterConfig);
}

TEST_F(GameParametersTest, ReadEveryFieldThatTheyWrite) {
    Read(R"({ "PowerUpsOrder": [2, 1], "OfferWiggleChance": 0.1, "ChargedBoosterConfig":
        { "collectingMethod": "Matching", "spawnedBoosters": ["BigGusk", 3] }, "disabledNetworkLoginProviders": ["A"],
        "WinStreakBasedDifficulty": { "RangeSetups": [ { "Enabled": true, "MaxSagaLevel": 40,
        "CategoryOverrideMoveCountChanges": { "hard": [ { "Streak": 3, "MoveCountChangePercentage": -5 } ] } } ] } })");
    auto path = Files::UserFolder() + "/parameters.json";
    ASSERT_TRUE(m_parameters->SaveAsJson(path));
    auto written = ToJson(*m_parameters->Data());
    // Dropping the data first proves that what follows comes from the file.
    m_parameters->SetData(nullptr);
    ASSERT_TRUE(m_parameters->LoadFromJson(path));
    EXPECT_EQ(ToJson(*m_parameters->Data()), written);
    // The list mixes the name "BigGusk" with the number 3, so enum values are read in both forms.
    EXPECT_EQ(m_parameters->Data()->ChargedBoosterConfig->spawnedBoosters[1], records::BoosterType::Quillo);
    EXPECT_EQ(m_parameters->Data()->WinStreakBasedDifficulty->RangeSetups[0].MaxSagaLevel, 40);

    // The first 100 characters are no complete JSON. The failed load must leave the present data
    // untouched, not half overwritten.
    ASSERT_TRUE(Files::Write(path, written.substr(0, 100)));
    EXPECT_FALSE(m_parameters->LoadFromJson(path));
    ExpectError("stay as they are");
    EXPECT_EQ(ToJson(*m_parameters->Data()), written);
}

TEST_F(GameParametersTest, ReadBlastSizesUnderTheirFormerNames) {
    // The Bomb names are read into the Gusk fields. For the radius both names are given, with Gusk
    // last, and its 3 is the value that counts. Writing uses the Gusk names alone.
    Read(
        R"({ "boosterBombSizeBase": 2, "AddedRadiusByBoosterBombSize": [0, 1], "AddedRadiusByBoosterGuskSize": [0, 3] })");
    EXPECT_EQ(m_parameters->Data()->boosterGuskSizeBase, 2);
    EXPECT_EQ(m_parameters->Data()->AddedRadiusByBoosterGuskSize[1], 3);
    EXPECT_EQ(ToJson(*m_parameters->Data()).find("boosterBomb"), std::string::npos);
}

TEST_F(GameParametersTest, TellTheGroupThatFormsABoosterBeforeTheLevel) {
    EXPECT_EQ(m_parameters->GetPreLevelBoosterSizeAsMatchSize(PreLevelBoosterID::Booster1), 4) << "not configured";
    // The list holds levels by booster, not group sizes: 7 leads to a group of 6 and 2 to a group
    // of 10. An undefined booster or one past the end of the list gets 4, as without
    // configuration.
    Read(R"({ "PreLevelBoosterLevels": [7, 2] })");
    EXPECT_EQ(m_parameters->GetPreLevelBoosterSizeAsMatchSize(PreLevelBoosterID::Undefined), 4);
    EXPECT_EQ(m_parameters->GetPreLevelBoosterSizeAsMatchSize(PreLevelBoosterID::Booster1), 6);
    EXPECT_EQ(m_parameters->GetPreLevelBoosterSizeAsMatchSize(PreLevelBoosterID::Booster2), 10);
    EXPECT_EQ(m_parameters->GetPreLevelBoosterSizeAsMatchSize(PreLevelBoosterID::Booster3), 4) << "too short a list";
}

TEST_F(GameParametersTest, RaiseThePriceOfExtraMovesWithEachPurchase) {
    EXPECT_EQ(m_parameters->ExtraMovesPurchasePrice(3), 10);
    Read(R"({ "extraMovesPrice": 9, "OutOfMovesProgressionParameters": { "ConsecutiveOomsProgression":
        { "Enabled": true, "ModifiersByOomCount": [ { "priceIncrease": 1 }, { "priceIncrease": 5 } ] } } })");
    // The count picks one increase, which is added to the base price: -1 is raised to the first
    // entry, 9 + 1 = 10. Counts 1 and 8 both use the last, 9 + 5 = 14, so the increases do not
    // pile up.
    EXPECT_EQ(m_parameters->ExtraMovesPurchasePrice(-1), 10);
    EXPECT_EQ(m_parameters->ExtraMovesPurchasePrice(1), 14);
    EXPECT_EQ(m_parameters->ExtraMovesPurchasePrice(8), 14);
}

TEST_F(GameParametersTest, SumTheExperienceOfAllLevelsUpToOne) {
    Read(
        R"({ "playerXpThresholds": [ { "fromLevel": 1, "gainPerLevel": 100 }, { "fromLevel": 10, "gainPerLevel": 200 } ] })");
    // Levels 1 to 9 give 9 x 100 and levels 10 to 12 give 3 x 200, together 1500. Each threshold
    // thus applies from its own level on, including that level.
    EXPECT_EQ(m_parameters->GetPlayerXpRequiredForNextLevelUp(12), 1500);
    EXPECT_EQ(m_parameters->GetPlayerXpRequiredForNextLevelUp(3), 300);
    EXPECT_EQ(m_parameters->GetPlayerXpRequiredForNextLevelUp(0), 0);
}

TEST_F(GameParametersTest, LimitRequestsByNameAndNumberOfFailures) {
    struct Limiter : Object, contracts::ILimiter {
        std::string LimiterName() const override { return "Errors"; }

        void ApplySettings(const LimiterSettings& settings) override { threshold = settings.failThreshold; }

        int threshold = 0;
    };

    LimiterParameters limits;
    // The number of failures is an index into the list of timeouts. Past the end it takes the last
    // value and below zero the first, so a list of one value serves for any number.
    EXPECT_EQ(limits.GetCurrentTimeout(5), 60);
    EXPECT_EQ(limits.GetCurrentTimeout(-1), 30);
    limits.timeoutInSeconds = {10};
    EXPECT_EQ(limits.GetCurrentTimeout(5), 10);
    auto limiter = New<Limiter>();
    // The entry is created by operator[] under another name, so this limiter keeps its 0. Settings
    // are matched by LimiterName.
    limits.limiterSettings["Timeouts"].failThreshold = 2;
    limits.ApplySettingsTo(limiter);
    EXPECT_EQ(limiter->threshold, 0);
    limits.limiterSettings["Errors"].failThreshold = 7;
    limits.ApplySettingsTo(limiter);
    EXPECT_EQ(limiter->threshold, 7);
}

TEST_F(GameParametersTest, ServeTheGameFromItsContent) {
    // Uses the real installer instead of the fixture's parameters, so this test fails if the
    // game's content lacks what the code needs.
    auto app = New<Container>();
    Installer::Run("App", *app);
    auto shipped = app->Resolve<GameParametersBase>();
    EXPECT_GT(shipped->Data()->boosterBeamThicknessBase, 0);
    EXPECT_TRUE(shipped->GetIngameProduct("LifeRefill"));
    EXPECT_FALSE(shipped->GetIngameProduct("Moon"));
    EXPECT_FLOAT_EQ(app->Resolve<WinStreakVersion2SettingProvider>()->BeamThickness(), 1.2f);
}

TEST_F(GameParametersTest, ListOffersFromTheirPool) {
    auto config = New<OfferConfig>();
    EXPECT_TRUE(config->Offers().empty());
    config->SetData(FromJson<OfferConfigData>(R"({ "OffersPool": { "b": { "OfferID": "B", "Priority": 2 },
        "a": { "OfferID": "A", "TriggerType": "OutOfLives", "Priority": 2, "ExtraMovesAmount": 4 } } })"));
    ASSERT_EQ(config->Offers().size(), 2u);
    // The offers keep the order of the pool in the text, where "b" comes before "a". Equal
    // priorities do not change it, as neither offer then has more priority than the other.
    auto offer = config->Offers()[1];
    EXPECT_EQ(offer->OfferID, "A");
    EXPECT_FALSE(offer->HasMorePriority(*config->Offers()[0]));
    EXPECT_EQ(offer->GetExtraMovesBase(false, 5), 4);
    // An amount of 0 means that none is set: with true the given 5 is used, with false the result
    // is 0. A negative amount gives 0 even with true.
    offer->ExtraMovesAmount = 0;
    EXPECT_EQ(offer->GetExtraMovesBase(true, 5), 5);
    EXPECT_EQ(offer->GetExtraMovesBase(false, 5), 0);
    offer->ExtraMovesAmount = -1;
    EXPECT_EQ(offer->GetExtraMovesBase(true, 5), 0);

    config->Data().OffersPool.reset();
    config->Data().UpdateOfferList();
    EXPECT_EQ(config->Offers().size(), 2u) << "without a pool the list stays";
}

TEST_F(GameParametersTest, DescribeTheBuild) {
    auto text = BuildConfig::Description();
    EXPECT_TRUE(text.starts_with("cheats: False\nversion: 3.")) << text;
    EXPECT_EQ(std::count(text.begin(), text.end(), '\n'), 8);
    // The description must never contain the app secret, so a new line added to it has to pass
    // this check as well.
    EXPECT_EQ(text.find(EnvironmentDefines::OsprinAppSecret()), std::string::npos);
}

}  // namespace
}  // namespace game::parameters
