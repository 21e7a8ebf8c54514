#include "shared/bases/LifeManagerBase.h"

#include "engine/core/Game.h"
#include "shared/contracts/IAnalyticsManager.h"

namespace game::bases {

void LifeManagerBase::ConsumeLifeReward(records::AddLifeUpdateMode updateMode) {
    using records::ItemType, records::InventoryStrings;
    int count = Inventory()->GetItemCount(ItemType::Progress, InventoryStrings::LifeReward);
    if (count <= 0) return;
    Inventory()->ApplyInventoryOperation(ItemType::Progress, -count, InventoryStrings::LifeReward, {});
    AddLives(count, updateMode, /*ignoreMaxLives=*/true);
}

}  // namespace game::bases
