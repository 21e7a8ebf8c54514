// A leaderboard row with a chest for the larger prizes. A tap on the chest shows what is in it.
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "events/ui/EventLeaderboardRow.h"
#include "events/ui/MultiTierProgressBarReward.h"
#include "meta/economy/ShopSpriteMapping.h"
#include "shared/parameters/StoredFields.h"

namespace game::events {
namespace {

class ChestLeaderboardRow : public EventLeaderboardRow {
public:
    void Describe(Fields& f) override {
        EventLeaderboardRow::Describe(f);
        STORED(chestReward, m_fewestItemsInChest);
    }

    void Setup(const records::Player& player, int positionOneBased, bool localPlayer, const Items& rewardItems,
               bool showPositionMedals, bool eventEnded, bool /*showChestForReward*/) override {
        EventLeaderboardRow::Setup(player, positionOneBased, localPlayer, rewardItems, showPositionMedals, eventEnded,
                                   std::ssize(rewardItems) >= m_fewestItemsInChest);
    }

    void SetObjectVisibility(int position, bool showPositionMedals, bool eventEnded) override {
        EventLeaderboardRow::SetObjectVisibility(position, showPositionMedals, eventEnded);
        Score->Owner()->SetActive(!Placeholder || !Placeholder->IsActiveSelf());
    }

    Ref<Entity> CreateChestItem(records::ChestType, int position) override {
        auto chest = Instantiate(chestReward, RewardContainer);
        auto type = GetChestTypeForPosition(records::ChestType::SmallChest, position);
        chest->Owner()->FindInChildren<Image>(Include::Inactive)->SetSprite(m_shopSpriteMapping->GetChestSprite(type));
        chest->Setup(/*isCollected=*/false, "", m_rewardItems);
        chest->Owner()->SetActive(true);
        return chest->Owner();
    }

private:
    Ref<MultiTierProgressBarReward> chestReward;
    int m_fewestItemsInChest = 1;  // Fewer items are shown one by one.
};

COMPONENT(ChestLeaderboardRow);

}  // namespace
}  // namespace game::events
