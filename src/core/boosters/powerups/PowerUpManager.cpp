#include "core/boosters/powerups/PowerUpManager.h"

#include "audio/Core.h"
#include "core/boosters/powerups/CoreLevelPowerUpFreeAdapter.h"
#include "core/boosters/powerups/PowerUp.h"
#include "core/boosters/powerups/PowerUpButton.h"
#include "core/boosters/powerups/PowerUpTapArea.h"
#include "core/hud/popups/OutOfInventoryItemsPopups.h"
#include "core/level/facade/CoreManager.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"
#include "engine/render/Camera.h"
#include "foundation/records/GameModes.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/IPhoneDuoInset.h"
#include "shared/bases/PowerupAdviceManagerBase.h"
#include "shared/contracts/IChargedBooster.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IRewardScreens.h"
#include "shared/contracts/IXDayOffer.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/floaters/RewardObjectFloater.h"

namespace game::boosters {

using namespace contracts;
using enum PowerUpManager::PowerUpItemID;

static Ref<Entity> SlotOf(const Ref<PowerUpButton>& button) { return button->Owner()->Parent(); }

void PowerUpManager::Describe(Fields& f) {
    f("m_tevikLevel", m_tevikLevel)("uiCamera", m_uiCamera)("worldCamera", m_worldCamera);
    f("tapCollision", m_tapCollision)("powerUps", m_powerUps)("m_tray", m_tray)("m_disabled", m_disabled);
    f("m_flyingGoalObjectManagerVariable", m_flyingGoalObjectManagerVariable)("m_rewardFlyer", m_rewardFlyer);
}

void PowerUpManager::OnAwake() {
    ui::IPhoneDuoInset::AddSideInsetOnly(Owner());
    if (!m_inventory) Owner()->SetActive(false);  // A level can be played on its own, without a player's inventory.
}

void PowerUpManager::OnEnabled() {
    m_dragEnabled = true;
    if (!m_uiCamera) m_uiCamera = Camera::WithTag("UICamera");
    if (!m_tevikLevel) m_tevikLevel = Scenes::Find<level::TevikLevel>();

    using This = PowerUpManager;
    auto& connections = m_onDisableDisposables;
    connections.Add(
        m_powerUpFreeProvider->OnPowerUpStatusChange()->Subscribe([this](bool) { UpdatePowerButtonsState(true); }));
    connections.Add(Signals::Connect<BeforeStartLevelEvent>(this, &This::OnLevelStart));
    connections.Add(Signals::Connect<InventoryPowerUpChangedEvent>(this, &This::UpdateAmounts));
    connections.Add(Signals::Connect<IRewardObjectFloaterTargeting::TargetReached>(this, &This::UpdateAmounts));
    connections.Add(Signals::Connect<LevelFailed>(this, &This::OnLevelEnd));
    connections.Add(Signals::Connect<LevelCompleted>(this, &This::OnLevelEnd));
    connections.Add(Signals::Connect<LevelOutOfMovesEvent>(this, &This::UpdateInventoryCharges));
}

void PowerUpManager::OnDisabled() {
    m_onDisableDisposables.Clear();
    m_chargeSubscriptions.Clear();
}

void PowerUpManager::OnLevelStart() {
    JoinChargedBoosterEvent();
    SetupButtonOrder();
    SetupButtons();
    CollectCharges();
}

void PowerUpManager::OnLevelEnd() {
    m_chargeSubscriptions.Clear();
    UpdateInventoryCharges();
}

// --- The buttons.

bool PowerUpManager::PowerUpsAllowed() const {
    return m_inventory && m_gameModeService->Rules().InLevelPowerUpsAllowed;
}

bool PowerUpManager::IsEditorLevel() const {
    return m_tevikLevel && m_tevikLevel->CurrentLevelType() == records::LevelType::EditorMode;
}

bool PowerUpManager::IsPowerUpUnlocked(PowerUpItemID type) const {
    if (type != ChargedBooster) return m_powerUpsTutorialController->IsPowerUpUnlockedByLevel(type);
    auto config = GetActiveChargedBoosterConfig();
    return config && config->enabled && m_inventory->IsAnyPowerUpUnlocked();
}

bool PowerUpManager::IsPowerUpGiftShown(PowerUpItemID type) const {
    return type == ChargedBooster || m_powerUpsTutorialDataContainer->IsPowerUpIntroductionShown(type);
}

Ref<PowerUpButton> PowerUpManager::GetPowerUpButton(PowerUpItemID type) const {
    auto found = std::ranges::find_if(m_powerUps, [type](auto& button) { return button->Kind() == type; });
    return found == m_powerUps.end() ? nullptr : *found;
}

Ref<PowerUp> PowerUpManager::GetPowerUp(PowerUpItemID type) const {
    auto button = GetPowerUpButton(type);
    return button ? button->PowerUp() : nullptr;
}

int PowerUpManager::IndexOf(const Ref<PowerUpButton>& button) const {
    auto found = std::ranges::find(m_powerUps, button);
    return found == m_powerUps.end() ? -1 : static_cast<int>(found - m_powerUps.begin());
}

void PowerUpManager::SetupButtonOrder() {
    std::vector<Vec2> places;
    for (auto& button : m_powerUps) places.push_back(SlotOf(button)->LocalPosition());
    auto& order = inventory::InventoryBase::PowerUpIndexMapping();
    for (std::size_t i = 0; i < std::min(order.size(), places.size()); ++i)
        if (auto button = GetPowerUpButton(order[i])) SlotOf(button)->SetLocalPosition(places[i]);
}

void PowerUpManager::SetupButtons() {
    if (!PowerUpsAllowed())
        HidePowerUpButtons();
    else if (!m_gameConfiguration->Data()->PowerUpsUnlockLevels.empty())
        UpdatePowerButtonsState(/*showFree=*/false);
}

void PowerUpManager::UpdatePowerButtonsState(bool showFree) {
    auto isUnlocked = [this](auto& button) { return IsEditorLevel() || IsPowerUpUnlocked(button->Kind()); };
    if (!PowerUpsAllowed() || std::ranges::none_of(m_powerUps, isUnlocked)) return HidePowerUpButtons();
    if (m_tray) m_tray->SetActive(true);
    for (auto& button : m_powerUps) {
        SlotOf(button)->SetActive(button->Kind() != ChargedBooster || IsPowerUpUnlocked(ChargedBooster));
        button->SetLockedState(!isUnlocked(button), showFree);
    }
}

void PowerUpManager::HidePowerUpButtons() {
    if (m_tray) m_tray->SetActive(false);
    for (auto& button : m_powerUps) SlotOf(button)->SetActive(false);
}

void PowerUpManager::UpdateAmounts() {
    for (auto& button : m_powerUps) button->UpdatePowerUpAmount();
}

// --- Aiming and using.

bool PowerUpManager::CanUsePowerUp() const {
    return m_dragEnabled && m_tevikLevel && !m_chargedBoosterActive && PowerUpsAllowed() &&
           m_tevikLevel->CanMakeMove() && !m_tevikLevel->LevelCamera()->IsCameraMoving();
}

void PowerUpManager::SetTappingMode(const Ref<PowerUpButton>& button) {
    m_tapCollision->ActivePowerUp = button;
    m_tapCollision->SetImageEnabled(static_cast<bool>(button));
    if (!button) m_tapCollision->ResetPointerState();
    SetSelected(button);
}

void PowerUpManager::SetSelected(const Ref<PowerUpButton>& button) {
    m_selected = button;
    for (auto& other : m_powerUps) other->ToggleButtonActive(other->IsLocked() || !button || other == button);
}

bool PowerUpManager::TapAreaTapped(Vec2 screenPosition, const Action<Ref<PowerUp>>& onActivated) {
    auto button = m_selected;  // The callback may end the selection.
    return button && button->ActivatePowerUp(screenPosition, onActivated);
}

void PowerUpManager::CancelAll() {
    for (auto& button : m_powerUps) button->Cancel();
    ui::PopupHost::CloseIfVisible<hud::OutOfPowerupsPopup>();
}

void PowerUpManager::OnPowerUpAction(const Action<>& powerUpAction, PowerUpItemID type, Vec2 position) {
    Signals::Send(PowerUpActivatedEvent{.itemID = type});
    if (powerUpAction) powerUpAction();
    if (type == ChargedBooster)
        RecordChargedBoosterTurn();
    else if (IsPowerUpUnlocked(ChargedBooster))
        AddChargedBoosterChargesOnPowerUp(type, position);
}

void PowerUpManager::ConsumePowerUpItem(const Ref<PowerUp>& powerUp) {
    auto type = powerUp->PowerUpType();
    if (type == ChargedBooster) return ConsumeChargedBooster();
    if (m_powerUpFreeProvider->IsPowerUpFree(type)) {
        m_powerUpFreeProvider->SetPowerUpFreeStatus(type, /*isAvailable=*/false);
        m_notificationsScheduler->UpdateLocalNotifications(m_dataProvider->GetCurrentEventState());
    } else {
        ConsumePowerUpItem(powerUp, 1);
    }
    UpdatePowerButtonsState(/*showFree=*/true);
}

void PowerUpManager::ConsumePowerUpItem(const Ref<PowerUp>& powerUp, int amount) {
    ChangeInventory(powerUp->PowerUpType(), -amount, amount);
}

void PowerUpManager::ChangeInventory(PowerUpItemID type, int change, int reportedAmount) {
    auto& core = m_tevikLevel->CoreManagerRef();
    auto& goals = m_tevikLevel->LevelGoals();
    ItemUseAnalyticsData use{.ItemType = records::ItemType::PowerUp,
                             .ItemID = ToString(type),
                             .ObjectiveCleared = core->GetObjectiveClearedAnalytics(),
                             .MoveCount = goals->Progress()->MovesLeft(),
                             .MovesLimit = goals->Data()->MovesAmount,
                             .MovesModified = core->GetMovesModified(),
                             .Amount = reportedAmount};
    m_inventory->ApplyInventoryOperation(records::ItemType::PowerUp, change, ToString(type), use);
}

// --- Advice.

void PowerUpManager::OnFrame() {
    constexpr float CHECK_INTERVAL = 1;  // Seconds.
    if (m_disabled || m_adviceShown || m_selected || !m_tevikLevel || ui::PopupHost::AnyPopupVisible()) return;
    m_adviceCheckTimer -= Time::Delta();
    if (m_adviceCheckTimer > 0) return;
    m_adviceCheckTimer += CHECK_INTERVAL;
    bool isDynamicCamera = m_tevikLevel->LevelCamera()->Data()->Dynamic;
    if (!m_powerupAdviceManager->ShouldShowPowerupAdvice(HighestPowerupCount(), isDynamicCamera)) return;
    m_adviceShown = true;
    Signals::Send<bases::PowerupAdviceShown>();
    StartRoutine(ShowAdviceForAWhile());
}

int PowerUpManager::HighestPowerupCount() const {
    int highest = 0;
    for (auto& button : m_powerUps)
        if (!button->IsLocked() && button->Kind() != ChargedBooster)
            highest = std::max(highest, m_inventory->GetPowerUpCount(button->Kind()));
    return highest;
}

Routine PowerUpManager::ShowAdviceForAWhile() {
    ShowAdviceHighlight(true);
    co_await Seconds(m_powerupAdviceManager->HighlightDuration());
    ShowAdviceHighlight(false);
}

void PowerUpManager::ShowAdviceHighlight(bool show) {
    if (m_powerupAdviceManager->IsSoundEnabled())
        audio::Core::PostEvent(show ? "ui/ui_booster_highlight" : "ui/ui_booster_highlight_stop");
    for (auto& button : m_powerUps) button->ShowAdviceHighlight(show);
}

COMPONENT(PowerUpManager);

}  // namespace game::boosters
