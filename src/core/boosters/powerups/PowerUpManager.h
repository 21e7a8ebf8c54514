// PowerUpManager: the row of power-up buttons in a level. It knows which one is aimed, takes used power-ups out of the
// inventory, and collects the charges of the charged booster.
#pragma once
#include "engine/scene/Entity.h"
#include "foundation/records/Items.h"
#include "framework/runtime/SceneBehaviour.h"
#include "framework/signals/Disposables.h"
#include "shared/Forward.h"

namespace game::bases {
class PowerupAdviceManagerBase;
}

namespace game::contracts {
class IChargedBoosterEvent;
class IChargedBoosterEventManager;
class IPowerUpsTutorialController;
class IPowerUpsTutorialDataContainer;
class IXDayLocalNotificationsScheduler;
struct MatchablesMatchedEvent;
}  // namespace game::contracts

namespace game::level {
class TevikLevel;
}

namespace game::runtime {
class SceneObjectVariable;
}

namespace game::boosters {

class CoreLevelPowerUpFreeAdapter;
class PowerUp;
class PowerUpButton;
class PowerUpTapArea;

class PowerUpManager : public runtime::SceneBehaviour {
public:
    using PowerUpItemID = records::InventoryEnums::PowerUpItemID;

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

    // --- The buttons.
    bool PowerUpsAllowed() const;
    bool IsPowerUpUnlocked(PowerUpItemID type) const;
    bool IsPowerUpGiftShown(PowerUpItemID type) const;
    Ref<PowerUpButton> GetPowerUpButton(PowerUpItemID type) const;  // Null when the kind has no button.
    Ref<PowerUp> GetPowerUp(PowerUpItemID type) const;
    void SetupButtonOrder();
    void SetupButtons();
    void UpdatePowerButtonsState(bool showFree);
    void HidePowerUpButtons();

    // --- Aiming and using.
    bool CanUsePowerUp() const;

    bool HasActivePowerUps() const { return m_activePowerUpCount > 0; }  // The board takes no move meanwhile.

    bool HasSelectedPowerUp() const { return static_cast<bool>(m_selected); }

    int SelectedPowerUpIndex() const { return IndexOf(m_selected); }  // Returns -1 when none is selected.

    void SetTappingMode(const Ref<PowerUpButton>& button);  // Null ends the aiming.
    void SetSelected(const Ref<PowerUpButton>& button);
    bool TapAreaTapped(Vec2 screenPosition, const Action<Ref<PowerUp>>& onActivated);
    virtual void CancelAll();

    void OnPowerUpActivated() { ++m_activePowerUpCount; }

    void OnPowerUpAction(const Action<>& powerUpAction, PowerUpItemID type, Vec2 position);

    void OnPowerUpFinished() { --m_activePowerUpCount; }

    void ConsumePowerUpItem(const Ref<PowerUp>& powerUp);  // A free use is spent before an item.
    void ConsumePowerUpItem(const Ref<PowerUp>& powerUp, int amount);

    // --- Advice for a player who struggles.
    int HighestPowerupCount() const;
    void ShowAdviceHighlight(bool show);

    // --- The charged booster (PowerUpCharges.cpp).
    Ref<parameters::ChargedBoosterConfig> GetActiveChargedBoosterConfig() const;  // Null without an event.
    int GetChargedBoosterAmount() const;
    void AddChargedBoosterChargesOnPowerUp(PowerUpItemID type, Vec2 position);
    void AddPowerUpCharges(int charges, Vec2 flyerPosition);
    void UpdateInventoryCharges();

    void SetChargedBoosterActive(bool active) { m_chargedBoosterActive = active; }

    const std::vector<int>& ActivatedChargedBoosterTurns() const { return m_activatedChargedBoosterTurns; }

    const std::vector<Ref<PowerUpButton>>& PowerUpButtons() const { return m_powerUps; }

    const Ref<level::TevikLevel>& TevikLevel() const { return m_tevikLevel; }

    const Ref<Camera>& UICamera() const { return m_uiCamera; }

    const Ref<Camera>& WorldCamera() const { return m_worldCamera; }

    const Ref<inventory::InventoryBase>& Inventory() const { return m_inventory; }

    const Ref<parameters::GameParametersBase>& GameConfiguration() const { return m_gameConfiguration; }

private:
    void OnLevelStart();
    void OnLevelEnd();
    void UpdateAmounts();
    int IndexOf(const Ref<PowerUpButton>& button) const;
    bool IsEditorLevel() const;
    void ChangeInventory(PowerUpItemID type, int change, int reportedAmount);
    Routine ShowAdviceForAWhile();

    void JoinChargedBoosterEvent();
    void CollectCharges();
    void ConsumeChargedBooster();
    void RecordChargedBoosterTurn();
    void OnMatchablesMatched(const contracts::MatchablesMatchedEvent& e);
    void OnBoosterActivated(const contracts::BoosterActivatedEvent& e);

    Ref<level::TevikLevel> m_tevikLevel;
    Ref<Camera> m_uiCamera, m_worldCamera;
    Ref<PowerUpTapArea> m_tapCollision;
    std::vector<Ref<PowerUpButton>> m_powerUps;  // The parent of each is its slot.
    Ref<Entity> m_tray;                          // It is shown behind the buttons, and hidden with them.
    Ref<runtime::SceneObjectVariable> m_flyingGoalObjectManagerVariable;
    Ref<ui::RewardObjectFloater> m_rewardFlyer;
    bool m_disabled = false;  // This suspends the advice.

    Inject<Container> m_container;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<parameters::GameParametersBase> m_gameConfiguration;
    Inject<bases::PowerupAdviceManagerBase> m_powerupAdviceManager;
    Inject<contracts::IChargedBoosterEventManager> m_chargedBoosterEventManager;
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<contracts::IPlayerStatistics> m_playerStats;
    Inject<contracts::IPowerUpsTutorialController> m_powerUpsTutorialController;
    Inject<contracts::IPowerUpsTutorialDataContainer> m_powerUpsTutorialDataContainer;
    Inject<contracts::IXDayLocalNotificationsScheduler> m_notificationsScheduler;
    Inject<contracts::IXDayOfferDataProvider> m_dataProvider;
    Inject<CoreLevelPowerUpFreeAdapter> m_powerUpFreeProvider;

    Ref<PowerUpButton> m_selected;
    int m_activePowerUpCount = 0;
    bool m_dragEnabled = false, m_chargedBoosterActive = false, m_adviceShown = false;
    float m_adviceCheckTimer = 0;
    Ref<contracts::IChargedBoosterEvent> m_chargedBoosterEvent;
    int m_cachedChargedBoosterCharges = 0;  // The charge as the inventory knows it.
    std::vector<int> m_activatedChargedBoosterTurns;
    signals::CompositeDisposable m_onDisableDisposables, m_chargeSubscriptions;
};

}  // namespace game::boosters
