// Changes the player's progress by ordinary operations, so that the server's next answer keeps it.
#include "engine/core/Container.h"
#include "foundation/records/Items.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IPlayerProfile.h"

namespace game::devtools {
namespace {

using records::InventoryStrings;
using records::ItemType;

// Each setter takes the value wanted and passes it to SetCount, so a caller need not know what the
// player has now.
class PlayerProgressionCheats : public Object, public contracts::IPlayerProgressionCheats {
public:
    void SetXp(int xp) override { SetCount(InventoryStrings::PlayerXP, xp); }

    void SetPlayerLevel(int level) override { SetCount(InventoryStrings::PlayerLevel, level); }

    void DecreaseCurrentLevelIndex() override { SetCurrentLevelIndex(m_inventory->GetSagaLevel() - 1); }

    void IncreaseCurrentLevelIndex() override { SetCurrentLevelIndex(m_inventory->GetSagaLevel() + 1); }

    // The saga level stops at 1. Decreasing from 1 asks for 0, is raised to 1, and ends as a
    // change of 0.
    void SetCurrentLevelIndex(int index) override { SetCount(InventoryStrings::SagaLevel, std::max(index, 1)); }

private:
    // The inventory takes changes, not totals, so the target is turned into a difference: wanted 5
    // with 3 present adds 2, wanted 2 takes 1 away. A negative count is read as 0.
    void SetCount(const std::string& id, int count) {
        int present = std::max(m_inventory->GetItemCount(ItemType::Progress, id), 0);
        m_inventory->ApplyInventoryOperation(ItemType::Progress, count - present, id, {});
    }

    Inject<contracts::IInventory> m_inventory;
};

void InstallProgressionCheats(Container& c) {
    c.Single<PlayerProgressionCheats, contracts::IPlayerProgressionCheats>();
}

INSTALLER("App", InstallProgressionCheats);

}  // namespace
}  // namespace game::devtools
