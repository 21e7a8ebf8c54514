// Both kinds of dynamic difficulty, configured as the server would, in the real game.
#include "core/boosters/BoosterManager.h"
#include "core/level/facade/CoreManager.h"
#include "core/rules/goals/LevelGoals.h"
#include "journeys/Journey.h"
#include "platform/config/AppConfigManager.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/difficulty/CoreModifiersManager.h"
#include "shared/difficulty/DifficultyConfigs.h"
#include "shared/difficulty/LegacyDynamicDifficultyManager.h"

namespace game::difficulty {
namespace {

using namespace contracts;

class DynamicDifficultyTest : public Journey {
protected:
    void SetUp() override {
        Begin({.level = 5});
        EnterLevel();
        PassTutorials();
        Configure("");
        usualMoves = MovesLeft();
    }

    static std::string Modifier(const std::string& group, const std::string& trigger, const std::string& targetings,
                                const std::string& more = "") {
        return '"' + group + trigger + R"(": {"EnabledForSaga": true, "GroupName": ")" + group +
               R"(", "TriggerType": ")" + trigger + R"(", "Targeting": [)" + targetings + "]" + more + "}";
    }

    static std::string Help(const std::string& amounts, const std::string& more = "") {
        return R"({"EventsToTrigger": 0, "DifficultyModifier": {"all": [)" + amounts + "]}" + more + "}";
    }

    void Configure(const std::string& moves, const std::string& sizes = "", const std::string& sequencers = "") {
        Service<CoreModifiersConfig>()->SetData(
            FromJson<CoreModifiersConfigData>(R"({"FeatureEnabled": true, "DynamicMovesModifiersPool": {)" + moves +
                                              R"(}, "BoosterSizeModifiersPool": {)" + sizes +
                                              R"(}, "DynamicSequencerModifiersPool": {)" + sequencers + "}}"));
    }

    // The statistics take each counted attempt at a level that is not won as a failure.
    void Fail(int times) {
        Service<ILevelAttemptsStatisticsStorage>()->AttemptsHistory()->Last()->Attempts += times;
        Signals::Send(LevelFailed{.MovesSpend = true});
    }

    void Reload() {
        auto old = Level();
        old->ReloadLevel();
        WaitUntil("the next attempt", [&] { return !old; });
        EnterLevel();
    }

    float ActiveAmount() {
        Signals::Send(BeforeStartLevelEvent{.CurrentLevel = 5});
        auto& active = Service<CoreModifiersManager>()->ActiveModifiers();
        EXPECT_LE(active.size(), 1u);
        return active.empty() ? 0 : active.front()->TotalHelpAmount();
    }

    int usualMoves = 0;
};

TEST_F(DynamicDifficultyTest, TheTargetingsDecideWhoIsHelpedAndHowMuch) {
    auto attempt = [](const std::string& targetings, const std::string& group = "A") {
        return Modifier(group, "NewAttempt", targetings);
    };
    auto needs = [](const std::string& rule) { return R"({"DifficultyModifier": {"all": [1]}, )" + rule + "}"; };
    const std::pair<std::string, float> cases[] = {
        {attempt(Help("1, 2, 3, 4")), 3},
        {attempt(Help("1, 2")), 2},
        {attempt(Help("")), 0},
        {attempt(Help("1", R"(, "Priority": 2)") + "," + Help("2", R"(, "Priority": 1)") + "," +
                 Help("3", R"(, "Priority": 1)")),
         2},
        {attempt(Help("1")) + "," + attempt(Help("2"), "B"), 2},
        {attempt(Help("2")) + "," + attempt(Help("1"), "B"), 2},
        {attempt(Help("1", R"(, "Priority": 1)")) + "," +
             Modifier("A", "FirstAttemptOOMLess", Help("2", R"(, "Priority": 2)")),
         1},
        {Modifier("A", "FirstAttemptOOMMore", needs(R"("EventsToTrigger": 1)")), 0},
        {attempt(needs(R"("EventsToTrigger": 2)")), 1},
        {attempt(needs(R"("EventsToTrigger": 3)")), 0},
        {attempt(needs(R"("EventsToRelease": 1)")), 0},
        {attempt(needs(R"("MinSagaLevel": 6)")), 0},
        {attempt(needs(R"("MaxSagaLevel": 4)")), 0},
        {attempt(needs(R"("MinSagaLevel": 5, "MaxSagaLevel": 5)")), 1},
        {attempt(needs(R"("FailsToRelease": 1, "FailWindowSize": 3)")), 0},
        {attempt(needs(R"("SuperBombLevelStartReq": true)")), 0},
        {attempt(R"({"DifficultyModifier": {"flextreme": [1]}})"), 0},
    };
    Fail(2);
    for (auto& [pool, amount] : cases) {
        Configure(pool);
        EXPECT_EQ(ActiveAmount(), amount) << pool;
    }
}

TEST_F(DynamicDifficultyTest, AModifierTakesAwayThreeTenthsOfTheMovesAtMost) {
    Configure(Modifier("A", "NewAttempt", Help("-0.5")));
    Reload();
    EXPECT_EQ(MovesLeft(), usualMoves - usualMoves * 3 / 10);
}

TEST_F(DynamicDifficultyTest, MovesThatAreGrantedInsideALevelComeOnce) {
    Configure(Modifier("A", "MovesLeft", Help("0.5")));
    Reload();
    EXPECT_EQ(MovesLeft(), usualMoves);
    for (int moves = 1; moves <= 2; ++moves) {
        ASSERT_TRUE(MakeMove(driver::Bot::Aim::Lose));
        EXPECT_EQ(MovesLeft(), usualMoves + usualMoves / 2 - moves);
    }
}

TEST_F(DynamicDifficultyTest, TheSequencerWaitsForItsShareOfMovesLeft) {
    Configure("", "", Modifier("A", "MovesLeft", Help("2.7"), R"(, "ExtraLeftLimit": 50)"));
    auto core = Service<ICoreManager>();
    Signals::Send(MoveCountEvent{.Moves = usualMoves / 2 + 1});
    EXPECT_FALSE(core->SequenceModifierFound());
    Signals::Send(MoveCountEvent{.Moves = usualMoves / 2});
    EXPECT_TRUE(core->SequenceModifierFound());
    EXPECT_EQ(Service<CoreModifiersManager>()->GetLevelSummaryAnalytics().At("helper_dynamic_sequencer"), "2.70");
    Reload();
    EXPECT_FALSE(core->SequenceModifierFound());
}

TEST_F(DynamicDifficultyTest, LastingModifiersOfSeveralKindsSurviveARestartAndThenExpire) {
    std::string twoLevels = R"(, "LevelsDuration": 2)";
    Configure(Modifier("A", "PurchaseIAP", Help("0.5", twoLevels)),
              Modifier("A", "PurchaseIAP",
                       R"({"EventsToTrigger": 0, "BoosterWidthModifier": {"all": [0.25]})" + twoLevels + "}"));
    Signals::Send(PaymentMessage{.HasSucceeded = true});
    Restart();
    EnterLevel();
    EXPECT_EQ(MovesLeft(), usualMoves + usualMoves / 2);
    EXPECT_EQ(Level()->Boosters()->DynamicBonusWidth(), 0.25f);

    for (std::size_t stillActive : {2, 0}) {
        Signals::Send<LevelCompleteExitSignal>();
        EXPECT_EQ(Service<CoreModifiersManager>()->ActiveModifiers().size(), stillActive);
    }
    EXPECT_FALSE(Service<IUserPrefs>()->HasString("DynamicMoves"));
}

TEST_F(DynamicDifficultyTest, OnlyTheFirstSessionOfADayTriggersTheDailyModifier) {
    Configure(Modifier("A", "FirstDailySession", Help("1")));
    auto newSession = [&] {
        Service<config::IAppConfigManager>()->ResetAppConfigData();  // Without a section, the modifier above stays.
        Service<IOsprinServices>()->OnAppConfigFetched()();
        return ActiveAmount();
    };
    EXPECT_EQ(newSession(), 0) << "The game was already started today.";
    LetHoursPass(24);
    EXPECT_EQ(newSession(), 1);
    EXPECT_EQ(newSession(), 0);
}

TEST_F(DynamicDifficultyTest, TheLegacyBonusStartsLastsCoolsDownAndEndsWithItsConfiguration) {
    auto config = Service<LegacyDynamicDifficultyConfig>();
    config->SetData(FromJson<DynamicDifficultyConfigData>(R"({"Id": "a", "FeatureEnabled": true, "EnabledForSaga": true,
        "BaseDynamicMoves": {"MovesMultiplier": 0.5, "BonusGuskSize": 0.25, "FailAmountTrigger": 3, "LevelWindowSize": 4, "LevelsDuration": 2},
        "PremiumDynamicMoves": {"MovesMultiplier": 0.75, "FailAmountTrigger": 3, "LevelWindowSize": 4, "LevelsDuration": 2}})"));
    auto legacy = Service<LegacyDynamicDifficultyManager>();
    Fail(2);
    EXPECT_EQ(legacy->GetCurrentMultiplier(), 0);
    Fail(1);
    legacy->Reset();
    legacy->Init();
    Reload();
    EXPECT_EQ(MovesLeft(), usualMoves + usualMoves / 2);
    EXPECT_EQ(Level()->Boosters()->DynamicBonusBombSize(), 0.25f);

    Signals::Send(PaymentMessage{.HasSucceeded = true});
    for (auto [level, multiplier] : {std::pair{6, 0.5f}, {7, 0.0f}, {8, 0.0f}, {9, 0.75f}}) {
        Service<ICoreProgress>()->SetCurrentLevelNumber(level);
        Fail(1);
        EXPECT_EQ(legacy->GetCurrentMultiplier(), multiplier) << level;
    }
    config->Data().SetID("b");
    Service<IOsprinServices>()->OnAppConfigFetched()();
    EXPECT_FALSE(Service<IUserPrefs>()->HasString("BonusMultiplierState"));
}

}  // namespace
}  // namespace game::difficulty
