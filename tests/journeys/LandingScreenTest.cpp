// What the home screen does while the player rests there or is away.
#include "backend/local/LocalBackend.h"
#include "journeys/Journey.h"
#include "meta/landing/LandingScreenSequenceCoordinator.h"
#include "meta/landing/MetaAnalytics.h"
#include "meta/rewards/RewardManager.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game {
namespace {

using namespace landing;

class LandingJourney : public Journey {
protected:
    void SetUp() override {
        Begin({.level = 3, .atHome = true});
        WaitForScene("DezeroRava");
        Wait(5);
    }

    int Unsent() { return Service<server::ClientOperationManager>()->QueueSize(); }

    void ChangeSomething(const std::string& value) { Service<contracts::IUserData>()->Set("note", value); }
};

TEST_F(LandingJourney, ChangesReachTheServerWhileThePlayerRestsWithoutANewLandingRun) {
    int runs = 0;
    Signals::Connect<contracts::LandingSequenceExit>([&] { ++runs; });
    ChangeSomething("resting");
    ASSERT_GT(Unsent(), 0);
    Wait(31);
    EXPECT_EQ(Unsent(), 0);
    EXPECT_EQ(runs, 0);
}

TEST_F(LandingJourney, AShortAbsenceEndsInASyncAndALongOneInANewLogin) {
    auto& loggedInAgain = bases::GameLoaderBase::LoaderInstance()->ReloggingWasIssuedObservable();
    ChangeSomething("leaving");
    LetHoursPass(0.1);
    Wait(1);
    EXPECT_EQ(Unsent(), 0);
    EXPECT_FALSE(loggedInAgain.Value());

    LetHoursPass(1);
    Wait(5);
    EXPECT_TRUE(loggedInAgain.Value());
    WaitForScene("DezeroRava");
    WaitUntil("the play button", [&] { return CanTap("LevelButton/Play"); });
}

TEST_F(LandingJourney, TheServersConfigurationReplacesTheShippedOne) {
    auto server = backend::LocalBackend::Current();
    server->Command({"configure", "LandingScreenManagementConfig", R"({"PopupLimit": 7})"});
    server->Command({"configure", "RewardConfig", R"({"RewardLevelNuggetsPerCoin": 9})"});
    Restart();
    WaitForScene("DezeroRava");
    EXPECT_EQ(Service<LandingScreenManager>()->PopupLimit(), 7);
    EXPECT_EQ(Service<rewards::RewardManager>()->GetNuggetToCoinConversionRate(), 9);
}

TEST_F(LandingJourney, TheFrameRateSummaryIsStoredAfterFiveMinutesAndSentOnce) {
    auto stored = [&] { return Service<IMetaSummaryAnalyticsCache>()->TryGetCachedAnalytics(); };
    EXPECT_FALSE(stored());
    Wait(300);
    ASSERT_TRUE(stored());
    EXPECT_NEAR(std::stoi(stored()->Get("time_spent", "0")), 300, 2);

    EnterLevel();
    EXPECT_FALSE(stored());
    auto sent = Service<MetaFpsAnalyticsProvider>()->GetMetaAnalytics();
    EXPECT_GE(std::stoi(sent["time_spent"]), 300) << "The level's own measuring must not replace the figures.";
}

}  // namespace
}  // namespace game
