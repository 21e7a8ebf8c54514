// The game is killed in the middle of a level while the player has a win streak.
#include "Kinds.h"
#include "backend/local/LocalBackend.h"
#include "engine/net/Transport.h"
#include "events/protection/ProtectionAvailability.h"
#include "journeys/Journey.h"
#include "platform/osprin/Session.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/bases/LifeManagerBase.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IWinStreak.h"

namespace game::events {
namespace {

class StreakProtectionJourney : public Journey {
protected:
    void SetUp() override {
        NeedKinds("streak");
        Settings().events = "streak";
        Settings().mixesSound = false;
        Begin({.level = 16, .atHome = true});
        Command({"schedule", "streak", R"({"editions":[{}]})"});
        Sync();
        GoHome();
        Streak()->SetStreak(2);
        Streak()->SetEventTutorialShown(nullptr, /*shown=*/true);
        Sync();
    }

    Ref<contracts::IWinStreakEventManager> Streak() { return Service<contracts::IWinStreakEventManager>(); }

    std::pair<int, int> StreakAndLives() {
        return {Streak()->GetStreak(/*limitToEventBoosterAmount=*/false),
                Service<bases::LifeManagerBase>()->GetLives(/*updateLives=*/true)};
    }

    void PlayAndKill() {
        EnterLevel();
        for (int move = 0; move < 4; ++move) MakeMove(driver::Bot::Aim::Lose);
        Kill();
        WaitForScene("DezeroRava");
    }

    void CrashInALevel() {
        PlayAndKill();
        Sync();
    }
};

TEST_F(StreakProtectionJourney, TheFirstCrashIsForgivenAndASecondWithinTheCoolDownIsNot) {
    CrashInALevel();
    EXPECT_EQ(StreakAndLives(), std::pair(2, 5));
    Kill();
    Sync();
    EXPECT_EQ(StreakAndLives(), std::pair(2, 5));
    CrashInALevel();
    EXPECT_EQ(StreakAndLives(), std::pair(0, 4));
    Sync();
    EXPECT_EQ(StateOnServer()["userData"]["WinStreak"].AsInt(), 0);
}

TEST_F(StreakProtectionJourney, KillingTheGameWhenItIsOutOfMovesIsNotForgiven) {
    SetNextLevel(18);  // Its crates take damage from the bot's moves.
    EnterLevel();
    SetMovesLeft(3);
    for (int move = 0; move < 3; ++move) ASSERT_TRUE(MakeMove());
    WaitForPopup("OutOfMovesPopup");
    Kill();
    WaitForScene("DezeroRava");
    Sync();
    EXPECT_EQ(StreakAndLives(), std::pair(0, 4));
}

TEST_F(StreakProtectionJourney, CrashesWithoutTheServerAreJudgedOnce) {
    SetOnline(false);
    for (auto expected : {std::pair(2, 5), std::pair(0, 4)}) {
        PlayAndKill();
        GoHome();
        EXPECT_EQ(StreakAndLives(), expected);
    }
    SetOnline(true);
    Audit();
    EXPECT_EQ(StreakAndLives(), std::pair(0, 4));
    EXPECT_EQ(StateOnServer()["userData"]["WinStreak"].AsInt(), 0);
}

TEST_F(StreakProtectionJourney, ACrashCountsEvenIfTheFirstAnswerDoesNotKnowOfItsLevel) {
    Command({"configure", "GameParameters", R"({"throttlingParameters":{"maxOperationsPerFlush":1}})"});
    CrashInALevel();
    Streak()->LevelCompleted();
    SetNextLevel(17);
    Sync();
    SetOnline(false);
    for (int shown : {1, 2, 3}) Streak()->SetLastShownStreak(shown);  // These are ahead of the level in the queue.
    EnterLevel();
    for (int move = 0; move < 4; ++move) MakeMove(driver::Bot::Aim::Lose);
    SetOnline(true);
    Kill();
    WaitForScene("DezeroRava");
    Sync();
    EXPECT_EQ(StreakAndLives().first, 0);
}

TEST_F(StreakProtectionJourney, AnOperatorRestoresAStreakOnce) {
    Command({"restore-streak", PlayerTag(), "7"});
    Sync();
    Streak()->LevelCompleted();
    Sync();
    auto userData = StateOnServer()["userData"];
    EXPECT_EQ(userData["WinStreak"].AsInt(), 8);
    EXPECT_EQ(userData["WinStreakForcedByAdmin"].AsText(), "0");
}

TEST_F(StreakProtectionJourney, AnotherPlayerInheritsNeitherTheCoolDownNorTheAttempts) {
    CrashInALevel();
    auto protection = Service<GeneralWinStreakProtectionAvailabilityHandler>();
    auto now = static_cast<int64_t>(Time::Utc() * 1000);
    ASSERT_FALSE(protection->IsAvailable(now, {.Level = 1, .Attempts = 1}));

    auto second = backend::LocalBackend::Current()->Get().Handle(
        {.method = HttpMethod::Post, .target = "identity/register", .now = now});
    auto session = New<osprin::Session>(osprin::IdentitySessionParameters{.ServerUrl = Transport::ServerUrl()});
    auto restoring = session->RestoreAsync(std::string(Json::Parse(second.body)["refreshToken"].AsText()));
    WaitUntil("the other session", [&] { return restoring.IsDone(); });
    bases::GameLoaderBase::LoaderInstance()->ReLogin(/*delay=*/0);
    auto queue = Service<server::ClientOperationManager>();
    WaitUntil("the reset", [&] { return !queue->IsInit(); });
    WaitUntil("the new login", [&] { return queue->LastPlayerResponse() != records::PlayerResponseStatus::NA; });

    EXPECT_TRUE(protection->IsAvailable(now, {.Level = 1, .Attempts = 1}));
    auto storage = Service<contracts::ILevelAttemptsStatisticsStorage>();
    EXPECT_FALSE(storage->AttemptsHistory()->GetAttemptData(16));
    auto recent = storage->GetMostRecentAttempt();
    EXPECT_NE(recent ? recent->Level : 0, 16);
}

}  // namespace
}  // namespace game::events
