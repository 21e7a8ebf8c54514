// The events that AnalyticsManager builds itself. README.md lists those of the whole game.
#include "engine/core/Game.h"
#include "shared/analytics/AnalyticsManager.h"
#include "shared/analytics/AnalyticsText.h"
#include "shared/analytics/Crashlytics.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/inventory/InventoryHelper.h"

namespace game::analytics {

using inventory::InventoryHelper;

// The level's name is the path last given to SetLastLoadedLevelPath, so that call has to come
// before this one. The load time is rounded to two decimals: 3.14159 is sent as "3.14".
void AnalyticsManager::SendLevelStartAnalytics(float levelLoadTimeInSeconds) {
    SendAnalyticEventWithPriority(
        "level_start", {{"level_name", GetLastLoadedLevelPath()},
                        {"load_time", Text(levelLoadTimeInSeconds, 2)},
                        {"league_leaderboard_position", Text(m_leaguesDataProvider->GetLeaderboardCurrentPosition())}});
}

// Goes straight to the machine learning service and not through SendEvent, so neither the player's
// state nor the crash history is involved here.
void AnalyticsManager::SendLevelStartImpressions(records::LevelContentType contentType) {
    m_machineLearning->SendLevelStartImpression(m_coreManager->LastLoadedLevelNumber(), contentType);
}

void AnalyticsManager::SetCrashReportKeys(const std::string& levelName, const std::string& levelVersion,
                                          const std::string& levelTag) {
    m_crashlyticsKeys->SetCustomKeys(levelName, levelVersion, levelTag);
}

void AnalyticsManager::SendItemUseAnalytics(const contracts::ItemUseAnalyticsData& data) {
    // Without a type, the lookups below work with a default ItemType. They run only for a category
    // or name that the caller left empty.
    auto type = data.ItemType.value_or(records::ItemType());
    auto category =
        data.ItemCategory.empty() ? InventoryHelper::GetItemCategoryName(type, data.ItemID) : data.ItemCategory;
    auto name = data.ItemName.empty() ? InventoryHelper::GetItemAnalyticName(type, data.ItemID) : data.ItemName;
    Parameters event{{"amount_item", Text(data.Amount)}, {"item_category", category}, {"item", name}};
    // Trimming only decides whether the key is sent; the value itself goes out untrimmed.
    if (!Trim(data.ObjectiveCleared).empty()) event.Add("objective_cleared", data.ObjectiveCleared);
    // A count of zero is sent as "0", while a count that is not set leaves its key out of the
    // event's own parameters. The same holds for the two below.
    if (data.MoveCount) event.Add("move_count", Text(*data.MoveCount));
    if (data.MovesLimit) event.Add("moves_limit", Text(*data.MovesLimit));
    if (data.MovesModified) event.Add("moves_modified", Text(*data.MovesModified));
    if (!data.SourceId.empty()) event.Add("source_id", data.SourceId);
    SendAnalyticsEvent("item_use", event);
}

// The event's name comes from the data as well, so one sender serves different purchase events.
// The six fixed keys are sent even when their texts are empty.
void AnalyticsManager::SendOfferPurchasedAnalytics(const PurchaseAnalyticsData& data) {
    Parameters event{{"offer_purchased", data.OfferPurchased}, {"offer_price", data.OfferPrice},
                     {"offer_number", data.OfferNumber},       {"offer_length", data.OfferLength},
                     {"campaign_id", data.CampaignID},         {"offer_tier", data.OfferTier}};
    for (auto& [key, value] : data.AdditionalData) event.TryAdd(key, value);
    SendAnalyticsEvent(data.EventName, event);
}

void AnalyticsManager::SendOsprinServicePaymentActAnalytics(int gainedPaidCurrency) {
    // Read once, so that both balances rest on the same number. The free part is the rest of the
    // total: 120 coins of which 50 are paid give "50" and "70".
    int paid = m_inventory->GetPaidCoins();
    SendAnalyticsEvent("osprin_in_game_currency_balance",
                       {{"in_game_currency_name", records::InventoryStrings::CurrencyHardCoin},
                        {"in_game_currency_balance_paid", Text(paid)},
                        {"in_game_currency_balance_free", Text(m_inventory->GetCoins() - paid)},
                        {"in_game_currency_gained_paid", Text(gainedPaidCurrency)}});
}

// Sends one event for each id that is not empty: the ids "a", "" and "b" make two events, and a
// product without ids makes none.
void AnalyticsManager::SendImpressionEvent(const RecommendedProduct& product) {
    for (auto& id : product.RecommendationIds)
        if (!id.empty()) SendAnalyticEventWithPriority("recommendation_impression", {{"recomm_guid", id}});
}

// Picks the ids as SendImpressionEvent does. Each event carries the full price, so a product with
// two ids reports its price twice.
void AnalyticsManager::SendConversionEvent(const RecommendedProduct& product) {
    for (auto& id : product.RecommendationIds)
        if (!id.empty())
            SendAnalyticEventWithPriority("recommendation_conversion",
                                          {{"recomm_guid", id}, {"recomm_reward", product.Price}});
}

// The network's name is put in lower case so that spellings differing only in case count as one;
// the id is left as it is.
void AnalyticsManager::SendSocialSignupAnalytics(const std::string& socialNetwork, const std::string& socialId) {
    SendAnalyticEventWithPriority("social_signup",
                                  {{"social_network", ToLower(socialNetwork)}, {"social_id", socialId}});
}

}  // namespace game::analytics
