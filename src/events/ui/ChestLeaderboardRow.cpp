#include "events/ui/ChestLeaderboardRow.h"

#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "events/ui/MultiTierProgressBarReward.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "meta/economy/ShopSpriteMapping.h"

namespace game::events {

void ChestLeaderboardRow::Describe(Fields& f) {
    EventLeaderboardRow::Describe(f);
    STORED(chestReward, m_fewestItemsInChest);
}

void ChestLeaderboardRow::Setup(const records::Player& player, int positionOneBased, bool localPlayer,
                                const Items& rewardItems, bool showPositionMedals, bool eventEnded,
                                bool /*showChestForReward*/) {
    EventLeaderboardRow::Setup(player, positionOneBased, localPlayer, rewardItems, showPositionMedals, eventEnded,
                               std::ssize(rewardItems) >= m_fewestItemsInChest);
}

void ChestLeaderboardRow::SetObjectVisibility(int position, bool showPositionMedals, bool eventEnded) {
    EventLeaderboardRow::SetObjectVisibility(position, showPositionMedals, eventEnded);
    runtime::Show(Score, !Placeholder || !Placeholder->IsActiveSelf());
}

Ref<Entity> ChestLeaderboardRow::CreateChestItem(records::ChestType /*fallback*/, int position) {
    auto chest = Instantiate(chestReward, RewardContainer);
    auto type = GetChestTypeForPosition(records::ChestType::SmallChest, position);
    chest->Owner()->FindInChildren<Image>(Include::Inactive)->SetSprite(m_shopSpriteMapping->GetChestSprite(type));
    chest->Setup(/*isCollected=*/false, "", m_rewardItems);
    chest->Owner()->SetActive(true);
    return chest->Owner();
}

COMPONENT(ChestLeaderboardRow);

}  // namespace game::events
