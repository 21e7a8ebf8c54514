/*
 * Sends game signals into a running level and compares the strength at which the simulated device
 * then vibrates with that of the wrapper's own effects. The fixture switches the simulated motor
 * on before it sends BeforeGameStartEvent. The later tests follow the player's stored choice
 * through toggling, clearing and a device that cannot vibrate.
 */
#include "shared/haptics/HapticsManager.h"

#include "engine/app/Machine.h"
#include "journeys/Journey.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::haptics {
namespace {

using namespace contracts;
using services::HapticsWrapper;
using Effect = HapticsWrapper::Effect;

class HapticsManagerTest : public Journey {
protected:
    void SetUp() override {
        Begin({.level = 2});
        EnterLevel();
        WaitForTurn();
        Machine::PretendToVibrate(true);
        Signals::Send<BeforeGameStartEvent>();
    }

    // Stopping first keeps strength left by an earlier effect out of the reading, so 0 means that
    // happen caused nothing.
    static float StrengthAfter(const std::function<void()>& happen) {
        Machine::StopVibration();
        happen();
        return Machine::VibrationStrength();
    }

    static float StrengthOf(Effect effect) {
        return StrengthAfter([=] { HapticsWrapper::Vibrate(effect); });
    }

    template <class T> static float Felt(T signal = {}) {
        return StrengthAfter([&] { Signals::Send(signal); });
    }

    // The fallback -1 sets a choice that was never stored apart from 0 for off and 1 for on.
    int Stored() { return Service<IUserPrefs>()->GetInt("HapticsEnabled", -1); }
};

TEST_F(HapticsManagerTest, EachMomentHasItsVibration) {
    EXPECT_GT(StrengthOf(Effect::Selection), 0);
    EXPECT_EQ(Felt(MatchablesMatchedEvent{.Amount = 3}), StrengthOf(Effect::Light));
    EXPECT_EQ(Felt(MatchablesMatchedEvent{.Amount = 4}), 0);
    EXPECT_EQ(Felt(HapticsSignals::MatchableHighlightStart{}), StrengthOf(Effect::Rigid));
    EXPECT_EQ(Felt(MetaScreenChangedSignal{.IsDrag = true}), 0);
    EXPECT_EQ(Felt(Pressed{}), StrengthOf(Effect::Selection));
    EXPECT_EQ(Felt(HapticsSignals::ContinuousEffect{.Amplitude = 0.7f, .Duration = 1}), 0.7f);
    EXPECT_EQ(Felt(HapticsSignals::SkeletalTriggered{.HapticsDuration = -1}), 0);

    float heavy = StrengthOf(Effect::Heavy);
    EXPECT_EQ(Felt(HapticsSignals::SuperBombEffectEvent{.duration = 0.3f}), heavy);
    // The bomb is felt at its start and again after its duration: 0.2 s is still short of 0.3 s,
    // and the second wait passes it at 0.4 s.
    EXPECT_EQ(StrengthAfter([&] { Wait(0.2); }), 0);
    EXPECT_EQ(StrengthAfter([&] { Wait(0.2); }), heavy);
}

TEST_F(HapticsManagerTest, DestroyedThingsAreFeltAfterAPauseEvenInTheNextScene) {
    Wait(8);
    EXPECT_GT(Felt(DestroyedEvent{}), 0);
    Wait(0.2);
    EXPECT_EQ(Felt(DestroyedEvent{}), 0);
    // The pause between two vibrations must end across the load too, or the last signal would stay
    // unfelt.
    Scenes::Load("Demo");
    Wait(0.3);
    EXPECT_GT(Felt(DestroyedEvent{}), 0);
}

TEST_F(HapticsManagerTest, TheChoiceIsKeptEvenWhileTheDeviceCannotVibrate) {
    EXPECT_EQ(Stored(), 1);
    Tap("Pause");
    EXPECT_EQ(StrengthAfter([&] { Tap("PausePopup/Vibration"); }), 0);
    EXPECT_EQ(Stored(), 0);
    Signals::Send<BeforeGameStartEvent>();
    EXPECT_EQ(Felt(Pressed{}), 0);
    EXPECT_GT(Felt(HapticsManager::ToggleHapticsEvent{}), 0);

    Machine::PretendToVibrate(false);
    Signals::Send<BeforeGameStartEvent>();
    EXPECT_FALSE(HapticsWrapper::IsHapticsEnabled());
    // The stored 1 stays although the wrapper is now disabled, so the device's state does not
    // overwrite the player's choice.
    EXPECT_EQ(Stored(), 1);
}

TEST_F(HapticsManagerTest, AReturningPlayerHasADefaultOfTheirOwn) {
    Service<parameters::GameParametersBase>()->Data()->HapticFeedback->IsEnabledByDefaultForOldUsers = false;
    Service<HapticsManagerBase>()->ClearUserPrefs();
    Signals::Send<BeforeGameStartEvent>();
    EXPECT_EQ(Stored(), 0);
    // The fixture began at level 2, which counts as a returning player. At level 1 the other
    // default applies, though the one for old users is still false.
    Service<contracts::ICoreProgress>()->SetCurrentLevelNumber(1);
    Service<HapticsManagerBase>()->ClearUserPrefs();
    Signals::Send<BeforeGameStartEvent>();
    EXPECT_EQ(Stored(), 1);
}

}  // namespace
}  // namespace game::haptics
