/*
 * Sends game signals to the attribution service and compares the event names that reach a fake
 * platform. Buy, Win and StartSession each send one signal and return what it caused, because Sent
 * empties the list as it reads it. Tests move the clock forward for the rules that depend on the
 * player's age or on days in a row. The last test does without the fixture and creates its
 * listener anew for each login.
 */
#include "platform/attribution/SingularAnalytics.h"

#include "platform/PhoneFakes.h"
#include "platform/attribution/AttributionSignals.h"
#include "platform/attribution/OsprinUserSkillsAnalytics.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IPerformance.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/PlatformSignals.h"

namespace game::attribution {
namespace {

using namespace contracts;

struct Platform : FakeOsprinServices {
    Lines events;
    Json profileFields;

    void LogPostInstallEvent(const std::string& name) override { events.push_back(name); }

    void SetProfileFields(const Json& fields) override { profileFields = fields; }
};

class SingularAnalyticsTest : public PhoneTest {
protected:
    void SetUp() override {
        // Skips PhoneTest::SetUp on purpose of order: the "App" installer runs first and the fakes
        // are given after it. So m_hardware is not set in these tests.
        GameTest::SetUp();
        Installer::Run("App", *Scenes::Services());
        m_prefs = Give<MemoryPrefs, IUserPrefs>();
        m_platform = Give<Platform, IOsprinServices>();
        // The tests go on changing m_settings after Initialize, so the service has to read the
        // limits and triggers when an event arrives.
        Give<SingularSettings>()->Parameters = m_settings;
        m_analytics = Scenes::Services()->Resolve<SingularAnalytics>();
        m_analytics->Initialize();
    }

    Lines Sent() { return std::exchange(m_platform->events, {}); }

    Lines Buy(float dollars) {
        // The last text comes back as an event of its own with each purchase.
        Signals::Send(PaymentMessage{/*HasSucceeded=*/true, dollars, "coins", "payer_coins"});
        return Sent();
    }

    Lines Win(int level) {
        Signals::Send(LevelCompleted{.CurrentLevel = level, .IsRewardLevel = true});
        return Sent();
    }

    Lines StartSession() {
        Signals::Send<BeforeGameStartEvent>();
        return Sent();
    }

    Ref<parameters::SingularServiceParameters> m_settings = New<parameters::SingularServiceParameters>();
    Ref<Platform> m_platform;
    Ref<SingularAnalytics> m_analytics;
};

TEST_F(SingularAnalyticsTest, PurchasesReportDollarsAndThePayersFirstWeek) {
    // 1.99 dollars count as two, one event for each. The first purchase also marks the payer.
    EXPECT_EQ(Buy(1.99f), (Lines{"dollar_spent", "dollar_spent", "payer_coins", "is_payer"}));
    LetSecondsPass(InSeconds(3 * DAY));
    EXPECT_EQ(Buy(0), (Lines{"iap_2_first7days", "payer_coins"}));
    EXPECT_EQ(Buy(0), (Lines{"iap_3_first7days", "payer_coins"}));
    // The fourth purchase is still within the first week, yet numbered events come for the second
    // and third alone.
    EXPECT_EQ(Buy(0), (Lines{"payer_coins"}));
    // 249.99 dollars stop at 200 events, and the high price is logged as an error.
    EXPECT_EQ(std::ranges::count(Buy(249.99f), "dollar_spent"), 200);
    ExpectError("Unexpectedly high price for purchase (249.99)");
}

TEST_F(SingularAnalyticsTest, LevelsReportThemselvesAndOneMilestoneEach) {
    m_settings->LevelPassedEventsLimit = 200;
    m_settings->LevelPassedOrIAPEventsLevels = {5};
    // Level 5 is in the list of levels that count like a purchase, and the player is less than a
    // day old, so each of the two events has a first-day twin.
    EXPECT_EQ(Win(5), (Lines{"level_passed_5", "level_passed_5_first24h", "passed_level_5_or_iap",
                             "passed_level_5_or_iap_24h"}));
    LetSecondsPass(InSeconds(DAY));
    // The name comes twice: once for the level itself and once as its milestone.
    EXPECT_EQ(Win(180), (Lines{"level_passed_180", "level_passed_180"}));
    // Each win sends one milestone, the highest still open. Level 480 takes level_450, so 481 gets
    // level_400. Above the limit of 200, level 481 does not report itself, though 480 and 2000 do.
    EXPECT_EQ(Win(480), (Lines{"level_passed_480", "level_450"}));
    EXPECT_EQ(Win(481), (Lines{"level_400"}));
    EXPECT_EQ(Win(2000), (Lines{"level_passed_2000", "event_13"}));
}

TEST_F(SingularAnalyticsTest, CountedEventsPassEachThresholdOnceAndStopWithAge) {
    // Each trigger names a counter, an event and a threshold. Sessions 2 and 4 reach the first
    // two. The fifth session would reach the third, but by then the player is ten days older and
    // nothing is sent.
    m_settings->EventTriggers = {
        {"session_count", "sessions_{value}", 2}, {"session_count", "", 4}, {"session_count", "", 5}};
    Lines sent;
    for (int session = 1; session <= 4; ++session) sent.push_back(StartSession().empty() ? "-" : "sent");
    EXPECT_EQ(sent, (Lines{"-", "sent", "-", "sent"}));
    LetSecondsPass(InSeconds(10 * DAY));
    EXPECT_EQ(StartSession(), Lines());
}

TEST_F(SingularAnalyticsTest, TheAverageOfBoostersCountsLostAttemptsAndIsReportedOnce) {
    m_settings->EventTriggers = {{"bird_boost_level_avg", "", 3}};
    Lines sent;
    // The boosters add up to 2, 4, 7 and 16 over one to four lost attempts. The event comes at the
    // third, where 7 / 3 is 2.33, which fits an average rounded up to the threshold of 3. The
    // fourth average is 4, but the event has been sent already.
    for (int boosters : {2, 2, 3, 9}) {
        for (int i = 0; i < boosters; ++i) Signals::Send<contracts::Singular::BoosterActivate>();
        Signals::Send(LevelFailed{});
        sent.push_back(Sent().empty() ? "-" : "sent");
    }
    EXPECT_EQ(sent, (Lines{"-", "-", "sent", "-"}));
}

TEST_F(SingularAnalyticsTest, ARegularDayNeedsTheDayBefore) {
    Lines sent;
    // The steps add up, so the sessions fall 1.1, 2.1, 4.1 and 7.1 days after the start. The first
    // two follow each other and give days 2 and 3. After the gap no regular day is reported.
    for (double days : {1.1, 1.0, 2.0, 3.0}) {
        LetSecondsPass(InSeconds(days * DAY));
        std::ranges::copy(StartSession(), std::back_inserter(sent));
    }
    EXPECT_EQ(sent, (Lines{"regular_player_day_2", "regular_player_day_3", "event_4"}));
}

TEST_F(SingularAnalyticsTest, TimePlayedIsCountedEveryHalfMinute) {
    m_settings->EventTriggers = {{"time_spent_in_seconds", "seconds_{value}", 31}, {"played_minutes_total", "", 1}};
    std::map<int, Lines> sentAt;
    for (int second = 1; second <= 70; ++second) {
        Scenes::Services()->Resolve<ITimeAnalytics>()->OneSecondTick()(1);
        if (auto sent = Sent(); !sent.empty()) sentAt[second] = sent;
    }
    // {value} became 31. A whole minute has passed at second 60, but its event waits for second
    // 61, because the totals are not compared at every tick.
    EXPECT_EQ(sentAt, (std::map<int, Lines>{{31, {"seconds_31"}}, {61, {"played_minutes_total"}}}));
}

TEST_F(SingularAnalyticsTest, OneOffEventsSurviveALogoutAndNothingIsSentMeanwhile) {
    Signals::Send(contracts::Singular::NimbraPassTierReached{25});
    // Tier 25 passes two stages at once and both are sent.
    EXPECT_EQ(Sent(), (Lines{"nimbra_pass_stage_10", "nimbra_pass_stage_20"}));
    m_analytics->Dispose();
    Signals::Send<ShopOpenedEvent>();
    m_analytics->Initialize();
    Signals::Send(contracts::Singular::NimbraPassTierReached{30});
    // Stages 10 and 20 are remembered across Dispose and Initialize and do not come again. The
    // shop opened in between left no event either.
    EXPECT_EQ(Sent(), (Lines{"nimbra_pass_stage_30"}));
}

TEST_F(SingularAnalyticsTest, ALongNameIsRefusedAndABrokenHistoryStartsAgain) {
    // 33 characters are too many for a name: the event is dropped with an error, while the shop's
    // other event still goes out.
    m_settings->EventTriggers = {{"opened_shop", std::string(33, 'x'), 0}};
    // This is not valid JSON. The service has to treat it as an empty history and carry on.
    m_prefs->values["Key"] = "{broken";
    Signals::Send<ShopOpenedEvent>();
    EXPECT_EQ(Sent(), (Lines{"opened_shop_first24h"}));
    ExpectError("Singular event name is too long");
}

TEST_F(PhoneTest, TheMovesLeftAtTheLastCheckpointAreReportedAtTheNextLogin) {
    auto platform = New<Platform>();
    // One call is one login: a new listener plays the levels and is disposed, while the platform
    // keeps its profile fields for the next call.
    auto play = [&](int first, int last) {
        auto skills = New<OsprinUserSkillsAnalytics>(*platform);
        for (int level = first; level <= last; ++level)
            Signals::Send(LevelCompleted{.CurrentLevel = level, .RemainingMoves = 3});
        skills->Dispose();
        return platform->profileFields.Write();
    };
    // Levels 1 to 10 have left 10 * 3 = 30 moves by now, but the sum waits for the next login.
    EXPECT_EQ(play(1, 12), "null");
    EXPECT_EQ(play(13, 22), R"({"move_left_lvl10":30})");
    // The sum runs on from level 1 to 20, so it is 60. Levels 21 and 22 add nothing.
    EXPECT_EQ(play(10, 10), R"({"move_left_lvl20":60})");
    EXPECT_EQ(play(1, 1), R"({"move_left_lvl20":60})") << "It does not listen after the last checkpoint.";
}

}  // namespace
}  // namespace game::attribution
