/*
 * Asks the advice manager whether to show power-up advice after different signals, times and
 * settings. The fixture puts settings, clock and prefs into a container, creates the manager and
 * opens a level with two signals; a test then changes settings, sends signals or moves the clock
 * and asks again through Advises. The settings object is shared, so a change counts at the next
 * question without a restart.
 */
#include "shared/services/PowerupAdviceManager.h"

#include "../Fakes.h"
#include "framework/data/DateTime.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::services {
namespace {

using namespace contracts;

struct Clock : Object, ITrustedTimeProvider {
    // Whole minutes are the source of the other two readings; 30,000,000 of them are 1.8e12 ms,
    // which needs 64 bits.
    int64_t minutes = 30'000'000;

    int64_t GetTimeMs() override { return minutes * 60'000; }

    data::DateTime GetTime() override { return data::DateTimeUtils::FromMillisSinceEpoch(GetTimeMs()); }

    int64_t GetTimeMinutes() override { return minutes; }
};

class PowerupAdviceManagerTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        auto data = New<parameters::GameParameterData>();
        data->PowerupAdvice = settings;
        auto parameters = New<parameters::GameParametersBase>();
        parameters->SetData(data);
        services->Instance<parameters::GameParametersBase>(parameters);
        services->Instance<Clock, ITrustedTimeProvider>(clock);
        services->Single<MemoryPrefs, IUserPrefs>();
        Start();
        settings->IsFeatureEnabled = true;
        // With -1 there is no limit on the moves left, so advice needs no count of moves.
        settings->MaxAmountOfMovesLeft = -1;
        Signals::Send(LoadCoreLevelEvent{});
        Signals::Send<PreLevelScrollCompleted>();
    }

    void Start() {
        // The old manager is reset before its successor comes; both use the same prefs, which
        // carry the failures over.
        if (manager) manager->Reset();
        manager = services->Create<PowerupAdviceManager>();
        manager->Init();
    }

    bool Advises(int powerUps = 1, bool dynamicCamera = false) {
        return manager->ShouldShowPowerupAdvice(powerUps, dynamicCamera);
    }

    Ref<parameters::PowerupAdviceParameters> settings = New<parameters::PowerupAdviceParameters>();
    Ref<Container> services = New<Container>();
    Ref<Clock> clock = New<Clock>();
    Ref<PowerupAdviceManager> manager;
};

TEST_F(PowerupAdviceManagerTest, ComesAfterEnoughFailuresWhichOutliveARestart) {
    EXPECT_TRUE(Advises());
    settings->MinFailedAttempts = 2;
    settings->MinFailedAttemptsSinceLastHighlight = 1;
    Signals::Send(LevelFailed{});
    EXPECT_FALSE(Advises());
    Start();
    // With the failure before the restart this makes two, so the required count is reached and
    // only the showing of the level is missing.
    Signals::Send(LevelFailed{});
    EXPECT_FALSE(Advises()) << "the level has not been shown yet";
    Signals::Send<PreLevelScrollCompleted>();
    EXPECT_TRUE(Advises());

    Signals::Send<bases::PowerupAdviceShown>();
    EXPECT_TRUE(manager->ShownInCurrentLevel());
    // No failure has come since the advice was shown, and one is required before it may come
    // again.
    EXPECT_FALSE(Advises());
    Signals::Send(LevelFailed{});
    EXPECT_TRUE(Advises());
    Signals::Send(LevelCompleted{});
    EXPECT_FALSE(Advises());
}

TEST_F(PowerupAdviceManagerTest, ComesNotTooOftenAndNotToWhoUsesPowerUps) {
    settings->MinTimeSinceLastHighlightMins = 10;
    settings->MinTimeSinceLastUsedPowerupMins = 60;
    EXPECT_TRUE(Advises()) << "who never saw or used any";
    Signals::Send<bases::PowerupAdviceShown>();
    clock->minutes += 9;
    EXPECT_FALSE(Advises());
    clock->minutes += 1;
    EXPECT_TRUE(Advises());

    // A ChargedBooster does not start the 60 minutes although it is consumed as a PowerUp; a
    // Hammer does.
    Signals::Send(InventoryItemsConsumed{records::ItemType::PowerUp, "ChargedBooster", 1});
    EXPECT_TRUE(Advises());
    Signals::Send(InventoryItemsConsumed{records::ItemType::PowerUp, "Hammer", 1});
    clock->minutes += 59;
    EXPECT_FALSE(Advises());
    manager->ResetStats();
    EXPECT_TRUE(Advises());
}

TEST_F(PowerupAdviceManagerTest, WaitsForTheRightMomentOfALevel) {
    settings->MinPowerupCount = 2;
    EXPECT_FALSE(Advises(1));
    EXPECT_TRUE(Advises(2));

    settings->IsOnlyInLastScreenWithWaypointCamera = true;
    // A dynamic camera passes at once, while one reported as not dynamic has to wait for the last
    // waypoint.
    EXPECT_FALSE(Advises(2, false));
    EXPECT_TRUE(Advises(2, true));
    Signals::Send<LastCameraWaypointReached>();
    EXPECT_TRUE(Advises(2, false));

    settings->MaxAmountOfMovesLeft = 5;
    EXPECT_FALSE(Advises(2)) << "no count of moves yet";
    Signals::Send(MoveCountEvent{.Moves = 5});
    EXPECT_TRUE(Advises(2));

    settings->MinSecondsSinceLastAction = 3;
    RunFrames(40, 0.1);
    EXPECT_TRUE(Advises(2));
    Signals::Send(MatchablesMatchedEvent{});
    RunFrames(29, 0.1);
    EXPECT_FALSE(Advises(2));
    // 2.9 s are too few and 3.1 enough; two frames avoid resting on whether thirty steps of 0.1
    // add up to exactly 3.
    RunFrames(2, 0.1);
    EXPECT_TRUE(Advises(2));
}

}  // namespace
}  // namespace game::services
