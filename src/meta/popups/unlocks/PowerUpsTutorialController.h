// Introduces each power-up once, on the landing screen, when the player reaches the level that unlocks it.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"
#include "shared/contracts/IPowerUps.h"

namespace game::popups {

using PowerUpItemID = records::InventoryEnums::PowerUpItemID;

// Keeps two flags for each power-up in the user data, so that they follow the player to other devices.
class PowerUpsTutorialDataContainer : public Object, public contracts::IPowerUpsTutorialDataContainer {
public:
    bool IsPowerUpIntroductionShown(PowerUpItemID powerUp) override;
    bool IsPowerUpIntroductionShown(int index) override;
    void SetPowerIntroductionShown(int index) override;
    void UnlockPowerUp(int index) override;
    void UnlockAllPowerUps() override;  // It also marks their introductions as shown.
    bool IsAnyPowerUpUnlocked() override;
    void CheatLockAllPowerUps() override;

private:
    Inject<bases::UserDataBase> m_userData;
};

class PowerUpsTutorialController : public Object,
                                   public contracts::IPowerUpsTutorialController,
                                   public contracts::ILandingScreenEventSource {
public:
    static int GetPowerUpIndex(PowerUpItemID powerUp);  // Returns -1 for one that has no introduction.
    static PowerUpItemID GetPowerUpItemID(int index);

    int GetPowerUpUnlockLevel(PowerUpItemID powerUp) override;
    bool IsPowerUpUnlockedByLevel(PowerUpItemID powerUp) override;

    bool WantsToRun(contracts::LandingScreenEventTypes) override { return true; }

    // The step does not wait for the popup. It stays open after the landing run, in place of the play popup.
    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;

    void UnlockAllPowerUps() { m_data->UnlockAllPowerUps(); }

    bool IsAnyPowerUpUnlocked() { return m_data->IsAnyPowerUpUnlocked(); }

    void CheatShowPowerUpIntroductionPopup(int index);

private:
    std::optional<int> PowerUpIntroductionRequired();  // Returns the index of the power-up that is due.
    void ShowPowerUpIntroductionPopup(int giftIndex, Action<bool> onDone);

    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<contracts::IPowerUpsTutorialDataContainer> m_data;
    Inject<contracts::IInventory> m_inventory;
};

}  // namespace game::popups
