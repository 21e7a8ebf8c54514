/*
 * Turns a snapshot of the pass event into parameter lists for three kinds of analytics event:
 * progress, end and action. The functions keep no state, so the result depends on the snapshot,
 * the arguments and, for the price, the billing service. Progress and end share the helpers for
 * price and leaderboard, which leave a key out when its value is unknown.
 */
#include "shared/analytics/NimbraPassAnalytics.h"

#include "engine/core/Game.h"
#include "shared/analytics/AnalyticsText.h"
#include "shared/bases/OsprinBilling.h"

namespace game::analytics {

using contracts::Parameters;

// Without a billing service, or when it returns no product, pass_price is left out instead of
// being sent as zero.
static void AddPrice(const NimbraPassSnapshot& pass, const Ref<bases::OsprinBilling>& billing, Parameters& to) {
    if (auto product = billing ? billing->GetProduct(pass.nimbraPassProduct) : nullptr)
        to.Add("pass_price", Text(product->GetReferencePrice()));
}

static void AddLeaderboard(const NimbraPassSnapshot& pass, Parameters& to) {
    if (!pass.isEocActive) return;
    if (!pass.groupId.empty()) to.Add("leaderboard_id", pass.groupId);
    // Position 0 means there is no rank to report, so the key is left out. The id and the position
    // are checked separately, and one can appear without the other.
    if (pass.position > 0) to.Add("leaderboard_position", Text(pass.position));
}

Parameters NimbraPassEventAnalyticsExtensions::GetProgressAnalyticsParameters(const NimbraPassSnapshot& pass,
                                                                              const Billing& billing,
                                                                              int lastRewardClaimed) {
    // Zero is a real tier here; only a negative argument falls back. With -1 and currentTier 2,
    // tier is 2.
    int tier = lastRewardClaimed >= 0 ? lastRewardClaimed : pass.currentTier;
    Parameters parameters{{"event_start_time", Text(pass.start)},
                          {"event_player_start_time", Text(pass.playerStartedTime)},
                          {"reward_level", Text(tier)}};
    // The cast turns a negative tier into a huge index, so one comparison covers both ends. With
    // prices {10, 20, 30}, tier 2 adds 30, while tier 3 adds no amount.
    if (auto index = static_cast<std::size_t>(tier); index < pass.rewardPrices.size())
        parameters.Add("reward_level_amount", Text(pass.rewardPrices[index]));
    parameters.Add("pass_purchased", Text(pass.nimbraPassPurchased));
    parameters.Add("current_path", Text(pass.nimbraPassPurchased));
    AddPrice(pass, billing, parameters);
    parameters.Add("icons_found", Text(pass.unlockedStoryBeatCount));
    AddLeaderboard(pass, parameters);
    return parameters;
}

Parameters NimbraPassEventAnalyticsExtensions::GetEndAnalyticsParameters(const NimbraPassSnapshot& pass,
                                                                         const Billing& billing) {
    Parameters parameters;
    // The factor 1.0 forces floating-point division: 45 of 60 gives 0.75, where integers would
    // give 0. A score of 70 of 60 is clamped to 1. A maxScore of 0 leaves the key out and avoids
    // dividing by zero.
    if (pass.maxScore > 0)
        parameters.Add("event_complete_status", Text(std::clamp(1.0 * pass.score / pass.maxScore, 0.0, 1.0), 3));
    parameters.Add("pass_purchased", Text(pass.nimbraPassPurchased));
    AddPrice(pass, billing, parameters);
    AddLeaderboard(pass, parameters);
    return parameters;
}

Parameters NimbraPassEventAnalyticsExtensions::GetActionAnalyticsParameters(const NimbraPassSnapshot& pass,
                                                                            const std::string& action, int iconsOpened,
                                                                            int beatIndex) {
    // Unlike the progress parameters, reward_level is always the current tier here, and neither
    // price nor leaderboard is included.
    return {{"event_name", "NimbraPass"},
            {"event_id", pass.id},
            {"event_start_time", Text(pass.start)},
            {"action", action},
            {"icons_found", Text(pass.unlockedStoryBeatCount)},
            {"icons_opened", Text(iconsOpened)},
            {"icons_opened_total", Text(pass.revealedStoryBeatCount)},
            {"item", Text(beatIndex)},
            {"score_count", Text(pass.score)},
            {"reward_level", Text(pass.currentTier)},
            {"current_path", Text(pass.nimbraPassPurchased)}};
}

}  // namespace game::analytics
