// A row of a leaderboard that shows several prizes as one chest. A tap on it lists them.
#pragma once
#include "events/ui/EventLeaderboardRow.h"

namespace game::events {

class MultiTierProgressBarReward;

class ChestLeaderboardRow : public EventLeaderboardRow {
public:
    void Describe(Fields& f) override;
    void Setup(const records::Player& player, int positionOneBased, bool localPlayer, const Items& rewardItems,
               bool showPositionMedals, bool eventEnded, bool showChestForReward) override;
    void SetObjectVisibility(int position, bool showPositionMedals, bool eventEnded) override;
    Ref<Entity> CreateChestItem(records::ChestType fallback, int position) override;

private:
    Ref<MultiTierProgressBarReward> chestReward;
    int m_fewestItemsInChest = 1;  // Fewer items are shown one by one.
};

}  // namespace game::events
