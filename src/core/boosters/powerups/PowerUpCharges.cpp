// PowerUpManager: the charges of the charged booster, from the moves that earn them to the inventory.
#include "core/boosters/powerups/PowerUpButton.h"
#include "core/boosters/powerups/PowerUpManager.h"
#include "core/level/root/TevikLevel.h"
#include "engine/core/Game.h"
#include "engine/render/Camera.h"
#include "shared/contracts/IChargedBooster.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/floaters/RewardObjectFloater.h"

namespace game::boosters {

using namespace contracts;

static constexpr auto CHARGED_BOOSTER = PowerUpManager::PowerUpItemID::ChargedBooster;

// Without an event the result is null, and the charged booster's button then switches its slot
// off.
Ref<parameters::ChargedBoosterConfig> PowerUpManager::GetActiveChargedBoosterConfig() const {
    return m_chargedBoosterEvent ? m_chargedBoosterEvent->LocalConfig() : nullptr;
}

int PowerUpManager::GetChargedBoosterAmount() const {
    return m_chargedBoosterEventManager->GetCharge(m_chargedBoosterEvent);
}

// An event that ends up without a configuration leaves the charged booster locked.
void PowerUpManager::JoinChargedBoosterEvent() {
    m_chargedBoosterEvent = m_chargedBoosterEventManager->GetParticipatingEvent();
    auto fallback = m_gameConfiguration->Data()->ChargedBoosterConfig;
    if (m_chargedBoosterEvent && fallback) {
        // The fallback replaces a missing configuration unless it insists on the event's own. In
        // an editor level it replaces even one that is present.
        bool needsFallback = !m_chargedBoosterEvent->LocalConfig() && !fallback->useEventConfig;
        if (needsFallback || IsEditorLevel()) m_chargedBoosterEvent->SetLocalConfig(fallback);
    }
    // Charges that do not persist are cleared before the cached count is read below, so the level
    // starts from 0 and only what is earned in it counts as a difference. A configuration implies
    // an event, which ConsumeChargedBooster needs.
    if (auto config = GetActiveChargedBoosterConfig(); config && !config->persistBetweenLevels) ConsumeChargedBooster();
    m_activatedChargedBoosterTurns.clear();
    m_cachedChargedBoosterCharges = GetChargedBoosterAmount();
}

void PowerUpManager::CollectCharges() {
    // Old subscriptions go first, so calling this again cannot count a match twice, and a booster
    // that is locked by now stops collecting.
    m_chargeSubscriptions.Clear();
    if (!IsPowerUpUnlocked(CHARGED_BOOSTER)) return;
    if (m_chargedBoosterEventManager->CollectMatchables(m_chargedBoosterEvent))
        m_chargeSubscriptions.Add(Signals::Connect<MatchablesMatchedEvent>(this, &PowerUpManager::OnMatchablesMatched));
    if (m_chargedBoosterEventManager->CollectBoosters(m_chargedBoosterEvent))
        m_chargeSubscriptions.Add(Signals::Connect<BoosterActivatedEvent>(this, &PowerUpManager::OnBoosterActivated));
}

void PowerUpManager::OnMatchablesMatched(const MatchablesMatchedEvent& e) {
    int charges = m_chargedBoosterEventManager->GetChargeAmountFromMatchablesMatched(m_chargedBoosterEvent, e.Amount);
    AddPowerUpCharges(charges, e.Position);
}

void PowerUpManager::OnBoosterActivated(const BoosterActivatedEvent& e) {
    // An activation without a bird type earns no charge.
    if (e.BirdType == records::BirdType::None) return;
    int bird = static_cast<int>(e.BirdType);
    AddPowerUpCharges(m_chargedBoosterEventManager->GetChargeAmountFromBooster(m_chargedBoosterEvent, bird),
                      e.Position);
}

void PowerUpManager::AddChargedBoosterChargesOnPowerUp(PowerUpItemID type, Vec2 position) {
    // The amount is looked up by the index of the button, not by the type, so the order of the
    // buttons matters here.
    int index = IndexOf(GetPowerUpButton(type));
    AddPowerUpCharges(m_chargedBoosterEventManager->GetChargeAmountFromPowerUp(m_chargedBoosterEvent, index), position);
}

void PowerUpManager::AddPowerUpCharges(int charges, Vec2 flyerPosition) {
    // The maximum is tested when the charges are earned, not when they land, so several flyers can
    // be under way at once.
    if (charges <= 0 || m_chargedBoosterEventManager->IsMaxCharge(m_chargedBoosterEvent)) return;
    auto button = GetPowerUpButton(CHARGED_BOOSTER);
    // The charges are added only when the flyer arrives. By then the level may be gone, so both
    // the manager and the button are tested again.
    auto complete = [self = Ref<PowerUpManager>(this), button, charges] {
        if (!self) return;
        self->m_chargedBoosterEventManager->AddCharge(self->m_chargedBoosterEvent, charges, /*local=*/true);
        if (button) button->UpdatePowerUpAmount();
    };
    auto parent = m_flyingGoalObjectManagerVariable ? m_flyingGoalObjectManagerVariable->CurrentValue() : nullptr;
    // Without a flyer, a parent or a button there is nothing to animate, and the charges are added
    // at once.
    if (!m_rewardFlyer || !parent || !button) return complete();
    auto flyer = Instantiate(m_rewardFlyer, parent, m_container);
    // The board and the UI have separate cameras, so the starting point goes from world to screen
    // and then into UI space.
    flyer->Owner()->SetPosition(m_uiCamera->ToWorld(m_worldCamera->ToScreen(flyerPosition)));
    flyer->Init(button->Owner()->Position(), complete);
}

void PowerUpManager::RecordChargedBoosterTurn() {
    auto& turns = m_activatedChargedBoosterTurns;
    int movesUsed = m_playerStats->GetStatCount(records::StatType::MovesUsed, /*isTotalStat=*/false);
    turns.push_back(movesUsed - (turns.empty() ? 0 : turns.back()));
}

// Needs a current event. The inventory, the event and the cached count are all brought to 0
// together, so that UpdateInventoryCharges finds no difference afterwards.
void PowerUpManager::ConsumeChargedBooster() {
    if (int count = m_inventory->GetPowerUpCount(CHARGED_BOOSTER); count > 0)
        ChangeInventory(CHARGED_BOOSTER, -count, count);
    m_chargedBoosterEventManager->SetCharge(m_chargedBoosterEvent->Id(), 0, /*local=*/false);
    m_cachedChargedBoosterCharges = 0;
}

void PowerUpManager::UpdateInventoryCharges() {
    if (!m_chargedBoosterEvent) return;
    // The exchange stores the new charge and returns the one from the last update, so a second
    // call without new charges stops at the next test.
    int charge = GetChargedBoosterAmount(), known = std::exchange(m_cachedChargedBoosterCharges, charge);
    if (charge == known) return;
    // The inventory is first set to the last known charge, so that adding the difference ends
    // exactly at the current one. With 4 known and 7 now, it is set to 4 and then changed by 3.
    m_inventory->SetItemCount(records::ItemType::PowerUp, CHARGED_BOOSTER, known);
    ChangeInventory(CHARGED_BOOSTER, charge - known, charge - known);
    m_chargedBoosterEventManager->SaveState(m_chargedBoosterEvent->Id());
}

}  // namespace game::boosters
