// The sounds of the garden. Each operation posts the event that its name says.
#pragma once

namespace game::events::flowercoop {

struct FlowerCoopAudioStatics {
    static void OnSpinButtonClicked();
    static void OnSpinButtonSwitched();  // The button has changed back from the super spin.
    static void OnWheelSpin();
    static void OnWheelStop();
    static void OnFlapperTick(bool isSuper);
    static void OnWheelTransition(bool isSuper);
    static void OnMultiplierButtonClicked(int multiplier);
    static void OnFlowerGrow(int stage);
    static void OnHatchlingTapped();
    static void OnFlowerTapped();
    static void OnHatchlingWaterPlant();
    static void OnHatchlingJump();
    static void OnSeedFlyBegin();
    static void OnSeedDestinationReached();
    static void OnMilestoneUnlocked(int rewardIndex);
    static void OnFinalFlowerOpen();
};

}  // namespace game::events::flowercoop
