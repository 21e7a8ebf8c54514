#include "shared/progression/MultiDayRules.h"

#include <algorithm>

#include "framework/data/StoredFields.h"

namespace game::progression {

void OptionPurchasedData::Describe(Fields& f) {
    STORED(productId, offerIndex, timesClaimed, timesSkipped, timesSkippedFromLastClaim, lastClaimTime);
    STORED(claimingPeriodStart, claimingPeriodEnd, endTime, purchasedAt);
}

void MultiDayRules::MoveOn(OptionPurchasedData& bought, int64_t now) const {
    int64_t day = bought.claimingPeriodEnd - bought.claimingPeriodStart;
    if (day <= 0) return;
    while (bought.DayCount() < payoutDays && bought.claimingPeriodEnd <= now) {
        ++bought.timesSkippedFromLastClaim;
        if (bought.DayCount() == payoutDays) return;  // The last window stays as it was.
        bought.claimingPeriodStart = std::exchange(bought.claimingPeriodEnd, bought.claimingPeriodEnd + day);
    }
}

int MultiDayRules::Claim(OptionPurchasedData& bought, int64_t now) const {
    MoveOn(bought, now);
    int missed = bought.timesSkippedFromLastClaim;
    bool isOver = bought.DayCount() >= payoutDays;
    if (isOver ? missed == 0 || perishableCoins : now < bought.claimingPeriodStart) return 0;
    bought.timesSkipped += std::exchange(bought.timesSkippedFromLastClaim, 0);
    bought.lastClaimTime = now;
    if (!isOver) {
        ++bought.timesClaimed;
        int64_t day = bought.claimingPeriodEnd - bought.claimingPeriodStart;
        bought.claimingPeriodStart = std::exchange(bought.claimingPeriodEnd, bought.claimingPeriodEnd + day);
    }
    return perishableCoins ? 1 : missed + 1;
}

std::vector<records::InventoryItemStacked> MultiDayRules::ItemsOf(
    std::vector<records::InventoryItemStacked> dailyRewards, int days) {
    auto coins = std::ranges::find(dailyRewards, "Currency", &records::InventoryItemStacked::ItemType);
    if (coins != dailyRewards.end()) coins->count *= std::max(days, 1);
    return dailyRewards;
}

}  // namespace game::progression
