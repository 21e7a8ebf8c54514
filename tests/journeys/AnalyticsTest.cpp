// What reaches the platform's analytics while levels are really played.
#include "Kinds.h"
#include "core/level/analytics/LevelSummaryAnalyticsHandler.h"
#include "core/level/facade/LevelLibrary.h"
#include "core/level/facade/LevelLostFlow.h"
#include "core/level/root/TevikLevel.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/files/DeviceSettings.h"
#include "engine/scene/Frame.h"
#include "journeys/Journey.h"
#include "shared/FakeOsprinServices.h"
#include "shared/analytics/AnalyticsManager.h"
#include "shared/analytics/Crashlytics.h"
#include "shared/contracts/IAnalyticsSources.h"
#include "shared/parameters/GameParametersBase.h"

namespace game {
namespace {

using contracts::Parameters;

struct Reports {
    std::vector<std::pair<std::string, Parameters>> events;
    std::map<std::string, std::string> crashKeys;
};

Reports* s_reports = nullptr;  // Set while one of these tests runs.

struct ListeningPlatform : FakeOsprinServices,
                           contracts::IOsprinServiceServiceLocator,
                           contracts::IOsprinAnalytics,
                           contracts::ICrashlyticsIntegration {
    Ref<contracts::IOsprinServices> Services() override { return this; }

    Ref<contracts::IOsprinAnalytics> Analytics() override { return this; }

    void Log(const std::string& name, const Parameters& values) override {
        s_reports->events.emplace_back(name, values);
    }

    void LogPostInstallEvent(const std::string&) override {}

    void SetUserId(const std::string& id) override { s_reports->crashKeys["user"] = id; }

    void SetCustomKey(const std::string& key, const std::string& value) override { s_reports->crashKeys[key] = value; }
};

void InstallListeningPlatform(Container& c) {
    if (s_reports)
        c.Single<ListeningPlatform, contracts::IOsprinServiceServiceLocator, contracts::ICrashlyticsIntegration>();
}

INSTALLER("App", InstallListeningPlatform, 1000);

class AnalyticsJourney : public Journey {
protected:
    AnalyticsJourney() { s_reports = &reports; }

    ~AnalyticsJourney() override { s_reports = nullptr; }

    std::vector<Parameters> Sent(const std::string& name) const {
        std::vector<Parameters> found;
        for (auto& [sentName, values] : reports.events)
            if (sentName == name) found.push_back(values);
        return found;
    }

    static void Expect(const Parameters& event, const Parameters& expected) {
        for (auto& [key, value] : expected) EXPECT_EQ(event.Get(key, "(absent)"), value) << key;
    }

    static int Sum(const Parameters& event, std::string_view prefix) {
        int sum = 0;
        for (auto& [key, value] : event)
            if (key.starts_with(prefix)) sum += std::stoi(value);
        return sum;
    }

    // Spends enough moves for the attempt to count, gives up, and plays the level again.
    void FailAndRetry() {
        for (int i = 0; i < 3; ++i) ASSERT_TRUE(MakeMove(driver::Bot::Aim::Lose));
        auto old = Level();
        Service<level::LevelLostFlow>()->LevelFailed(/*firstEntry=*/true, records::Screens::pause);
        Tap("PlayLevelPopup/Play");
        WaitUntil("the next attempt", [&] { return !old; });
        EnterLevel();
        PassTutorials();
    }

    Reports reports;
};

TEST_F(AnalyticsJourney, TheArenaReportsItsProgressAndItsWarning) {
    NeedKinds("arena");
    Settings().events = "arena";
    Settings().mixesSound = false;
    Begin({.level = 4, .atHome = true});
    Command({"schedule", "arena", R"({"record":{"requiredSagaLevel":4,"levelDifficultyMultipliers":{"normal":5},
        "winStreakMultipliers":[1,3],"milestoneRewards":[{"price":5,"items":[]},{"price":12,"items":[]}]}})"});
    Restart();
    EnterLevel();
    WinLevel();
    ASSERT_FALSE(Sent("event_progress").empty());
    Expect(Sent("event_progress").back(), {{"event_name", "ZodidozUvovo"},
                                           {"score_count", "5"},
                                           {"maximum_score_required", "12"},
                                           {"current_round", "2"}});
    EnterLevel();
    LoseLevel();
    Tap("OutOfMovesPopup/Close");
    Expect(Sent("out_of_moves_popup").back(), {{"popup_action", "open"},
                                               {"popup_trigger", "ZodidozUvovo"},
                                               {"popup_order", "2"},
                                               {"popup_loss_aversion_event_score", "3"}});
}

TEST_F(AnalyticsJourney, AWonLevelReportsItsStartAndOneFullSummary) {
    Begin({.level = 5, .items = {{"HardCoin", 321}, {"Hammer", 2}}});
    EnterLevel();
    auto goals = *Level()->LevelGoals()->Data();
    ASSERT_EQ(Sent("level_start").size(), 1u);
    auto start = Sent("level_start").front();
    Expect(start, {{"bal_hc", "321"},
                   {"bal_powerup_2", "2"},
                   {"game_mode", "saga"},
                   {"level_attempts", "1"},
                   {"bonus_level", "0"},
                   {"modifier_enabled", ""},
                   {"screen_amount", "1"},
                   {"cheat_build", "0"}});
    EXPECT_TRUE(start.At("level_name").ends_with("/" + Service<level::LevelLibrary>()->GetLevelNameByNumber(5)));
    EXPECT_TRUE(start.At("level_tag").starts_with("ingame_"));

    int moves = 0;
    while (MakeMove()) ++moves;
    WaitUntil("the summary", [&] { return !Sent("level_summary").empty(); });
    auto summary = Sent("level_summary").front();
    std::string target = std::to_string(goals.Goals.front().Amount);
    Expect(summary, {{"summary_type", "full"},
                     {"summary_trigger", "LevelCompleted"},
                     {"exit_screen", "completed"},
                     {"level_name", start.At("level_name")},
                     {"level_tag", "BuiltIn"},
                     {"vanilla_attempt", "1"},
                     {"moves_limit", std::to_string(goals.MovesAmount)},
                     {"moves_used", std::to_string(moves)},
                     {"moves_left", std::to_string(goals.MovesAmount - moves)},
                     {"goal_target_1", target},
                     {"goal_done_1", target},
                     {"objective_cleared", "100"},
                     {"hp_cleared", "100"},
                     {"consecutive_levels_completed", "1"},
                     {"event_tokens", "{}"},
                     {"bal_powerup_2", "2"}});
    EXPECT_GT(Sum(summary, "match_"), 0);
    EXPECT_LE(Sum(summary, "match_"), moves);
    EXPECT_GE(Sum(summary, "match_") + Sum(summary, "use_"), moves) << "Each move is a match or sets off a bird.";
    EXPECT_TRUE(summary.Contains("objective_cleared_10"));
    EXPECT_FALSE(summary.Contains("objective_cleared_100"));

    EnterLevel();
    EXPECT_EQ(Sent("level_summary").size(), 1u);
    auto& history = reports.crashKeys["PlayerHistory"];
    for (auto entry : {" Scene:CoreLevel | ", " Evt:level_start", " Evt:level_summary | ", " Popup:"})
        EXPECT_NE(history.find(entry), std::string::npos) << history;
    EXPECT_EQ(reports.crashKeys["LevelTag"], "BuiltIn");
}

TEST_F(AnalyticsJourney, ALevelThatWasKilledIsReportedOnceByTheMainScreen) {
    Begin({.level = 5});
    EnterLevel();
    auto settings = New<parameters::GameParameterData>(*Service<parameters::GameParametersBase>()->Data());
    settings->LevelSummaryCacheThrottleMoves = 2;
    Service<parameters::GameParametersBase>()->SetData(settings);
    for (int i = 0; i < 3; ++i) ASSERT_TRUE(MakeMove(driver::Bot::Aim::Lose));
    Kill();
    Signals::Send<contracts::LoadMetaSceneEvent>();
    WaitForScene("DezeroRava");
    Wait(1);
    ASSERT_EQ(Sent("level_summary").size(), 1u);
    Expect(Sent("level_summary").front(),
           {{"summary_type", "limited"}, {"summary_trigger", "MoveUsed"}, {"moves_used", "2"}});
    EXPECT_FALSE(Sent("level_summary").front().Contains("bonus_level_coins_won"));
    EXPECT_FALSE(reports.crashKeys["user"].empty());

    auto handler = Service<contracts::ILevelSummaryAnalyticsHandler>();
    handler->SendCachedLevelSummaryAnalyticsIfAny();
    DeviceSettings::SetText(level::LevelSummaryAnalyticsHandler::CachedSummaryDataKey, "{broken");
    handler->SendCachedLevelSummaryAnalyticsIfAny();
    ExpectFinding("Failed to parse cached level summary");
    EXPECT_EQ(DeviceSettings::GetText(level::LevelSummaryAnalyticsHandler::CachedSummaryDataKey), "");
    EXPECT_EQ(Sent("level_summary").size(), 1u);
}

TEST_F(AnalyticsJourney, AfterThreeFailuresTheLevelStartsWithMoreMovesAndSaysSo) {
    Begin({.level = 5});
    EnterLevel();
    PassTutorials();
    int usual = MovesLeft();
    for (int failures = 1; failures <= 3; ++failures) {
        FailAndRetry();
        EXPECT_EQ(MovesLeft(), failures < 3 ? usual : usual + usual / 10) << failures;
    }
    Expect(Sent("level_summary").back(), {{"summary_trigger", "ExitWithLevelFailure"}, {"vanilla_attempt", "1"}});
    Expect(Sent("level_start").back(), {{"modifier_enabled", "DynamicMovesModifier"}, {"level_attempts", "4"}});

    WinLevel();
    WaitUntil("the summary", [&] { return Sent("level_summary").size() == 4; });
    Expect(Sent("level_summary").back(), {{"vanilla_attempt", "0"},
                                          {"relief_moves_delta", std::to_string(usual / 10)},
                                          {"helper_dynamic_moves", "0.100"},
                                          {"group_name", "Stuck"}});
    WaitUntil("the end of the level", [&] { return NextLevel() == 6; });
    EnterLevel();
    EXPECT_EQ(MovesLeft(), Level()->LevelGoals()->Data()->MovesAmount) << "The help ends with the level.";
}

TEST_F(AnalyticsJourney, SendersKeepTheirKeysAndTheRightValueWins) {
    Begin({.level = 5, .items = {{"HardCoin", 40}}});
    auto manager = Service<analytics::AnalyticsManager>();
    manager->SendAnalyticsEvent("a", {{"bal_hc", "own"}});
    manager->SendAnalyticEventWithPriority("a", {{"bal_hc", "own"}});
    EXPECT_EQ(Sent("a").at(0).At("bal_hc"), "40");
    EXPECT_EQ(Sent("a").at(1).At("bal_hc"), "own");

    manager->SendItemUseAnalytics(
        {.ItemCategory = "c", .ItemName = "n", .ObjectiveCleared = "  ", .MoveCount = 0, .Amount = 2});
    Expect(Sent("item_use").at(0), {{"item_category", "c"},
                                    {"item", "n"},
                                    {"amount_item", "2"},
                                    {"move_count", "0"},
                                    {"objective_cleared", "(absent)"},
                                    {"moves_limit", "(absent)"},
                                    {"active_offers", "(absent)"}});
    manager->SendOfferPurchasedAnalytics(
        {.OfferPrice = "1.99", .EventName = "b", .AdditionalData = {{"offer_price", "0"}, {"x", "y"}}});
    Expect(Sent("b").at(0), {{"offer_price", "1.99"}, {"x", "y"}});
    manager->SendImpressionEvent({.RecommendationIds = {"r1", "", "r2"}});
    EXPECT_EQ(Sent("recommendation_impression").size(), 2u);

    for (int i = 1; i <= 21; ++i)
        for (int twice = 0; twice < 2; ++twice) manager->SetLastLoadedLevelPath(std::to_string(i));
    auto paths = Json::Parse(DeviceSettings::GetText("LevelHistory"))["LevelPaths"];
    EXPECT_EQ(paths.Size(), 20u);
    EXPECT_EQ(paths[19].AsText(), "2");

    auto history = Service<analytics::CrashlyticsPlayerHistory>();
    for (int i = 1; i <= 16; ++i) history->RecordAction("Step", std::to_string(i));
    history->RecordAnalyticsEvent("item_use");
    auto entries = Split(reports.crashKeys["PlayerHistory"], '|');
    ASSERT_EQ(entries.size(), 15u);
    EXPECT_EQ(entries.front().substr(std::string_view("14:03:27").size()), " Step:2 ");
}

}  // namespace
}  // namespace game
