#include "events/tokens/PassDoubler.h"

#include "engine/core/Game.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/inventory/InventoryItemAdded.h"

namespace game::events {

constexpr auto DOUBLER_ITEM = "SeasonPassMultiplier2x";
constexpr auto TIMER_WAS_SHOWN_KEY = "timer_was_shown_doubler", TIMER_WAS_HIDDEN_KEY = "timer_was_hidden_doubler";

static void InstallPassDoubler(Container& c) {
    c.Single<PassDoublerService, contracts::IPassDoublerService>();
    c.Single<DoublerTokenHandler>();
}

INSTALLER("App", InstallPassDoubler);

void PassDoublerService::Initialize() {
    Signals::Connect<contracts::BeforeStartLevelEvent>(this, &PassDoublerService::OnBeforeStartLevel);
}

bool PassDoublerService::IsDoublerEnabled() {
    return (m_doublerActiveAtLevelStart && m_coreManager->IsOnCoreScene()) || HasDoublerTimeLeft();
}

double PassDoublerService::GetDoublerTimeLeft() {
    return static_cast<double>(
        std::max<int64_t>(0, m_inventory->GetRemainingSecForTimedItem(std::string(DOUBLER_ITEM))));
}

void DoublerTokenHandler::Initialize() {
    Signals::Connect<inventory::InventoryItemAdded>(this, &DoublerTokenHandler::OnItemAdded);
}

void DoublerTokenHandler::OnItemAdded(inventory::InventoryItemAdded& item) {
    if (item.ItemId == DOUBLER_ITEM) ResetLocalDoublerTimerData();
}

bool DoublerTokenHandler::GetTimerWasShown() { return m_userPrefs->GetBool(TIMER_WAS_SHOWN_KEY); }

bool DoublerTokenHandler::GetTimerWasHidden() { return m_userPrefs->GetBool(TIMER_WAS_HIDDEN_KEY); }

void DoublerTokenHandler::SetTimerShown(bool wasShown) { m_userPrefs->SetBool(TIMER_WAS_SHOWN_KEY, wasShown); }

void DoublerTokenHandler::SetTimerHidden(bool wasHidden) { m_userPrefs->SetBool(TIMER_WAS_HIDDEN_KEY, wasHidden); }

void DoublerTokenHandler::ResetLocalDoublerTimerData() {
    SetTimerShown(false);
    SetTimerHidden(false);
}

}  // namespace game::events
