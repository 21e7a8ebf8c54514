// Which interrupted attempts cost the win streak. The attempts are reported by hand, so that no level has to be played.
#include "events/hub/EventManager.h"
#include "journeys/Journey.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/PlatformSignals.h"

namespace game::events {
namespace {

using namespace contracts;
using records::LevelType;
using Purchase = contracts::IAPurchaseEvent;

class WinStreakProtectionTest : public Journey {
protected:
    void SetUp() override { Begin({.level = 5, .atHome = true}); }

    Ref<ILevelCompletionStatistics> Statistics() { return Service<ILevelCompletionStatistics>(); }

    Ref<bases::AttemptsHistory> History() { return Service<ILevelAttemptsStatisticsStorage>()->AttemptsHistory(); }

    void Play(int level, int moves = 5) {
        Statistics()->RegisterLevelStarted({.CurrentLevel = level});
        for (int i = 0; i < moves; ++i)
            Statistics()->RegisterMovesSpent(level, /*isRewardLevel=*/false, LevelType::Saga, /*movesLeft=*/20);
    }

    void Finish(int level, bool wins) {
        Statistics()->TryRegisterLevelFinished({.CurrentLevel = level, .IsCompleted = wins});
    }

    void Buy(Purchase::PurchaseSceneSource where, Purchase::PurchaseEventType what) {
        Statistics()->RegisterPurchaseEvent({where, what});
    }

    bool Resets(int level) {
        History()->LevelsCompletedConsecutive = 1;
        Service<IWinStreakProtection>()->RunWinStreakResetSequence(/*isOnCoreScene=*/false, level,
                                                                   /*isPeakMode=*/false);
        return History()->LevelsCompletedConsecutive == 0;
    }
};

TEST_F(WinStreakProtectionTest, EachPolicyForgivesItsOwnCase) {
    using enum Purchase::PurchaseSceneSource;
    using enum Purchase::PurchaseEventType;
    int level = 10;
    Play(level);
    ASSERT_FALSE(Resets(level)) << "This crash uses up the general protection.";
    auto startAd = [&] {
        Statistics()->RegisterAdStarted({level, /*isRewardLevel=*/false, /*isNimbraPeakLevel=*/false});
    };
    const std::tuple<const char*, std::function<void()>, bool> cases[] = {
        {"a second crash", [] {}, true},
        {"a loss", [&] { Finish(level, /*wins=*/false); }, true},
        {"a win", [&] { Finish(level, /*wins=*/true); }, false},
        {"a retry of two moves", [&] { Play(level, /*moves=*/2); }, false},
        {"a later level", [&] { Play(++level); }, false},
        {"a finished advertisement", [&] { startAd(), Statistics()->RegisterAdFinished({}); }, true},
        {"a crash in an advertisement", startAd, false},
        {"another within its cool-down", startAd, true},
        {"a cancelled purchase", [&] { Buy(Core, Attempted), Buy(Core, Canceled); }, true},
        {"a crash in a purchase", [&] { Buy(Core, Attempted); }, false},
        {"a loss after a purchase", [&] { Buy(Core, Completed), Finish(level, /*wins=*/false); }, true},
        {"a crash just after a purchase at home", [&] { Buy(Meta, Completed), Play(level); }, false}};
    for (auto& [name, happen, resets] : cases) {
        int played = ++level;
        Play(played);
        happen();
        EXPECT_EQ(Resets(played), resets) << name;
    }
    LetHoursPass(25);
    Play(40);
    EXPECT_FALSE(Resets(40)) << "The cool-down has passed.";
}

TEST_F(WinStreakProtectionTest, TheGeneralProtectionReturnsAfterItsRangeOfLevels) {
    Play(10);
    EXPECT_FALSE(Resets(10));
    Service<IUserPrefs>()->SetInt("generalWinstreakProtectionLevelRange", 3);
    for (int level : {11, 12, 13}) {
        Play(level);
        EXPECT_EQ(Resets(level), level < 13) << level;
    }
}

TEST_F(WinStreakProtectionTest, TheHistorySurvivesAKillAndAnUnreadableRecordCountsAsAbsent) {
    for (int level = 10; level < 35; ++level) Play(level, /*moves=*/0);
    Service<IUserPrefs>()->SetString("generalWinstreakProtection", "{");
    Play(34, /*moves=*/2);
    Play(34);
    Kill();
    ASSERT_EQ(History()->LevelAttempts.size(), 20u);
    auto& last = *History()->Last();
    EXPECT_EQ(std::tuple(last.Level, last.LevelLaunches, last.Attempts), std::tuple(34, 3, 1));
    EXPECT_FALSE(Resets(34));
    ExpectFinding("generalWinstreakProtection cannot be read");
}

}  // namespace
}  // namespace game::events
