#include "core/boosters/prelevel/BoosterAdviceManager.h"

#include "journeys/Journey.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/inventory/InventoryBase.h"

namespace game::boosters {
namespace {

using namespace contracts;
using records::ItemType;

// The game's parameters advise after two failures, at most every 30 minutes, and not within 10 minutes of a booster.
class BoosterAdviceManagerTest : public Journey {
protected:
    void BeginAt(int level, int boosters) {
        Begin({.level = level, .items = {{"Booster1", 0}, {"Booster2", boosters}, {"Booster3", 0}}});
    }

    void FailLevels(int count) {
        for (int i = 0; i < count; ++i) Signals::Send(LevelFailed{});
    }

    bool Advises(bool isExitLevel = false) {
        return Service<IBoosterAdviceManager>()->ShouldShowBoosterAdvice(isExitLevel);
    }
};

TEST_F(BoosterAdviceManagerTest, AdviceNeedsUnlockedBoostersInStockAndEnoughFailures) {
    struct Case {
        int level, boosters, failures;
        bool isExitLevel, advises;
    };

    for (auto& c : {Case{8, 1, 2, false, true}, Case{6, 1, 2, false, false}, Case{8, 0, 2, false, false},
                    Case{8, 1, 1, false, false}, Case{8, 1, 2, true, false}}) {
        BeginAt(c.level, c.boosters);
        FailLevels(c.failures);
        EXPECT_EQ(Advises(c.isExitLevel), c.advises) << c.level << ' ' << c.boosters << ' ' << c.failures;
    }
}

TEST_F(BoosterAdviceManagerTest, AdviceAndUsedBoostersAreFollowedByAPause) {
    BeginAt(8, 3);
    FailLevels(2);
    Signals::Send(BoosterAdviceShown{});
    LetHoursPass(1);
    EXPECT_FALSE(Advises()) << "The failures are counted anew.";
    Signals::Send(BoosterAdviceShown{});
    FailLevels(2);
    EXPECT_FALSE(Advises());
    LetHoursPass(1);
    EXPECT_TRUE(Advises());
    Service<inventory::InventoryBase>()->ApplyInventoryOperation(ItemType::PreLevelBooster, -1, "Booster2", {});
    EXPECT_FALSE(Advises());
}

TEST_F(BoosterAdviceManagerTest, FailuresOutliveARestartButNotADamagedRecord) {
    BeginAt(8, 1);
    FailLevels(2);
    Restart();
    EXPECT_TRUE(Advises());
    Service<IUserPrefs>()->SetString(BoosterAdviceManager::BoosterAdviceStatsKey, "{broken");
    Restart();
    EXPECT_FALSE(Advises());
}

}  // namespace
}  // namespace game::boosters
