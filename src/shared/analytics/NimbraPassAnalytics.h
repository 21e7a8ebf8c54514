// Builds the analytics parameters of the pass event. The event hub sends them.
#pragma once
#include <optional>

#include "engine/core/Ref.h"
#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"

namespace game::analytics {

// What the pass event and its manager know at this moment.
struct NimbraPassSnapshot {
    std::string id, nimbraPassProduct, groupId;
    int64_t start = 0, playerStartedTime = 0;  // Milliseconds since 1970.
    std::vector<int> rewardPrices;             // By tier.
    bool nimbraPassPurchased = false;
    bool isEocActive = false;  // All tiers are reached, and a leaderboard runs.
    int position = 0, score = 0, maxScore = 0, currentTier = 0;
    int unlockedStoryBeatCount = 0, revealedStoryBeatCount = 0;
};

// The billing service may be null.
class NimbraPassEventAnalyticsExtensions {
public:
    using Billing = Ref<bases::OsprinBilling>;

    // A negative lastRewardClaimed reports the current tier.
    static contracts::Parameters GetProgressAnalyticsParameters(const NimbraPassSnapshot& pass, const Billing& billing,
                                                                int lastRewardClaimed);
    static contracts::Parameters GetEndAnalyticsParameters(const NimbraPassSnapshot& pass, const Billing& billing);
    static contracts::Parameters GetActionAnalyticsParameters(const NimbraPassSnapshot& pass, const std::string& action,
                                                              int iconsOpened, int beatIndex);
};

}  // namespace game::analytics
