// The days of an offer that pays once a day. The backend pays by these rules, and the game shows by them what is due,
// also while it is offline.
#pragma once
#include <optional>

#include "foundation/records/Items.h"

namespace game::progression {

// What is known of a bought offer. Times are in milliseconds since 1970. A day lasts from one window's start to its
// end, and the days follow each other without a gap.
struct OptionPurchasedData {
    std::string productId;
    int offerIndex = 0;
    int timesClaimed = 0;
    int timesSkipped = 0;               // The days that were missed before the last claim.
    int timesSkippedFromLastClaim = 0;  // Those since then. Their coins still wait.
    int64_t lastClaimTime = 0;
    int64_t claimingPeriodStart = 0, claimingPeriodEnd = 0;
    int64_t endTime = 0, purchasedAt = 0;

    void Describe(Fields& f);

    int DayCount() const { return timesClaimed + timesSkipped + timesSkippedFromLastClaim; }

    friend bool operator==(const OptionPurchasedData&, const OptionPurchasedData&) = default;
};

struct MultiDayRules {
    int payoutDays = 0;
    bool perishableCoins = false;  // If true, the coins of missed days are lost.

    // Counts the days that have passed unclaimed until then.
    void MoveOn(OptionPurchasedData& bought, int64_t now) const;

    // Takes what is due, opens the next day's window, and returns for how many days the coins are paid: 0 if nothing is
    // due. When all days are over, the coins of missed days can still be taken, once, with one day's coins on top.
    int Claim(OptionPurchasedData& bought, int64_t now) const;

    // What a claim pays now. Only the coins grow with the days.
    static std::vector<records::InventoryItemStacked> ItemsOf(std::vector<records::InventoryItemStacked> dailyRewards,
                                                              int days);
};

}  // namespace game::progression
