/*
 * Runs the shared inventory logic against fakes that do little more than write down what they are
 * asked. A test puts items or bundles into the store, either directly or through the inventory,
 * and then reads back counts, end times and coins. Calls that leave the inventory land in one log
 * string, so a single comparison checks their content and their order. Requests to save are
 * counted apart from that log. The last tests cover the stored JSON form and the helper that names
 * and sorts rewards.
 */
#include "shared/inventory/InventoryBase.h"

#include "engine/render/Sprite.h"
#include "shared/Fakes.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/inventory/InventoryHelper.h"

namespace game::inventory {
namespace {

using namespace contracts;
using records::ClientOperationResult;
using records::InventoryItemStacked;
using records::ItemType;
using Source = records::InventoryItemBundleSourceType;

// The fakes share this one string, so entries stand in the order of the calls. It outlives a
// single test, which is why SetUp empties it, and a test that loops over cases must empty it for
// each one.
std::string s_log;  // It lists what the inventory has asked of others.

struct Rewards : Object, IRewardManager {
    Items GetConvertedItems(const Items& items) override {
        Items converted = items;
        // An OldToken becomes 7 coins whatever its count was, and other items pass unchanged. This
        // lets a test see that a claim works with the converted items and not with those in the
        // bundle.
        for (auto& item : converted)
            if (item.itemID == "OldToken") item = {"Currency", "HardCoin", 7};
        return converted;
    }

    std::optional<InventoryItemStacked> GetConvertedItem(const InventoryItemStacked& item) override { return item; }

    Bundle GetExistingRewardBundle(Source) override { return nullptr; }

    Bundle GetExistingRewardBundle(const std::string&) override { return nullptr; }

    std::optional<InventoryRewardClaimEvent> ClaimReward(const std::string&, bool) override { return {}; }

    std::vector<Bundle> GetExistingRewardBundles(Source) override { return {}; }

    Bundle CreateItemBundle(Source, const std::string&, const std::string&, const std::string&, const Items&) override {
        return nullptr;
    }

    void ApplyCustomReward(const Ref<Sprite>&, const std::string&, int, bool) override {}

    int GetNuggetToCoinConversionRate() override { return 1; }

    Ref<Sprite> CoinSprite() override { return nullptr; }

    int GetMaxCoinsPerLevel() override { return 0; }

    Items GetCorvaneAccountRewardFromRewardConfig() override { return {}; }

    Items GetFacebookRewardFromRewardConfig() override { return {}; }

    std::optional<records::InventoryItemStacked> GetVideoAdChestReward(int) override { return {}; }

    Ref<records::Reward> CreateRewardFromBundle(const records::InventoryItemBundle&) override { return nullptr; }

    void GrantLevelUpReward(int, int64_t) override {}

    void GrantSagaRewardsForLevel(int, int64_t) override {}
};

struct Tokens : Object, IEventTokenRewardHandler {
    void SendLevelCompleteTokenRewardsAnalytics() override {}

    int GetLevelTokensForDifficulty(const Ref<events::Event>&, int, bool) override { return 0; }

    void AddTokenRewardsTo(TypeKey eventClass, int amount, const std::string&) override {
        // A type key is compared by address, as each event class has its own KeyName object. Any
        // class other than FlowerCoopEvent is logged as "pass".
        s_log += eventClass == &KeyName<events::FlowerCoopEvent> ? "coop " : "pass ";
        s_log += std::to_string(amount) + "; ";
    }

    bool HasActiveEventOf(TypeKey) override { return false; }
};

// Supplies what InventoryBase leaves to its subclasses. Calls that matter to the tests are logged
// or counted, and the Apply operations simply report failure, so the tests must change the store
// through AddItem, ClaimBundle and the like.
struct Inventory : InventoryBase {
    int dirty = 0;

    Task<> ReloadForUserSwitchAsync() override { return CompletedTask(); }

    void AddAvatar(int avatarID) override { s_log += "avatar " + std::to_string(avatarID) + "; "; }

    void UnlockPowerUpsFromPastLevels() override {}

    void UnlockAllPowerUps() override { s_log += "unlock; "; }

    bool IsAnyPowerUpUnlocked() override { return true; }

    // A count, not a flag, so that a test can also tell one request to save from several.
    void SetInventoryDirty() override { ++dirty; }

    ClientOperationResult ApplyInventoryOperation(ItemType, int, const std::string&,
                                                  const std::optional<ItemUseAnalyticsData>&) override {
        return ClientOperationResult::Fail;
    }

    ClientOperationResult ApplyInventoryPurchaseOperation(const std::string&) override {
        return ClientOperationResult::Fail;
    }

    ClientOperationResult ApplyClaimBundleOperation(const std::string&, bool) override {
        return ClientOperationResult::Fail;
    }

    ClientOperationResult ApplyRemoveBundleOperation(const std::string&) override {
        return ClientOperationResult::Fail;
    }

    void SendCurrencyUseAnalytics(int, int, const std::string&, const std::string&, const std::string&,
                                  const std::string&, const std::string&) override {}

    void SendCurrencyGainAnalytics(int free, int paid, const std::string&, const records::BundleAnalyticsMetadata&,
                                   const Parameters&) override {
        s_log += "coins " + std::to_string(free) + "+" + std::to_string(paid) + "; ";
    }

    void SendItemGainAnalytics(const std::string& category, const std::string& name, int amount,
                               const records::BundleAnalyticsMetadata& metadata, const Parameters&) override {
        s_log += category + "/" + name + " " + std::to_string(amount) + " by " + metadata.Action + "; ";
    }

    records::BundleAnalyticsMetadata GetBundleMetadata(const records::InventoryItemBundle& bundle) override {
        // The Id goes into the first field, and SendItemGainAnalytics logs it as metadata.Action.
        // That is why the gain of a bundle called "gift" is logged as "by gift".
        return {bundle.Id, "", "", ""};
    }
};

class InventoryTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        s_log.clear();
        // The fakes are registered before the inventory is created, so that the container already
        // has them when it builds it.
        m_services->Single<Rewards, IRewardManager>();
        m_services->Single<RecordingAnalytics, IAnalyticsManager>();
        m_services->Single<Tokens, IEventTokenRewardHandler>();
        inventory = m_services->Create<Inventory>();
    }

    // Adds the bundle straight to the item list and so goes around AddRewardBundle, which takes
    // the name of an event class instead of a Source.
    void Put(const std::string& id, Source source, std::vector<InventoryItemStacked> items) {
        inventory->InventoryItems()->AddBundle(
            New<records::InventoryItemBundle>(id, source, std::string(), std::string(), std::move(items)));
    }

    static constexpr int64_t NOW = 1'800'000'000;  // In seconds. The given clock begins there.
    Ref<Inventory> inventory;

private:
    Ref<Container> m_services = New<Container>();
};

TEST_F(InventoryTest, ReadersLimitWhatNeverWasOrDoesNotFit) {
    EXPECT_EQ(inventory->GetCoins(), 0);
    EXPECT_EQ(inventory->GetCurrentLevel(), 1);
    EXPECT_EQ(inventory->GetSagaLevel(), 0);
    // A booster without an entry reads as -1, so callers must not take the result for a plain
    // amount.
    EXPECT_EQ(inventory->GetPreLevelBoosterCount(records::PreLevelBoosterID::Booster1), -1);
    inventory->SetItemCount(ItemType::Currency, "HardCoin", 30);
    inventory->SetItemCount(ItemType::Currency, "HardCoinPaid", 50);
    // The free coins are the total less the paid ones. Here that would be 30 - 50 = -20, which is
    // raised to 0.
    EXPECT_EQ(inventory->GetFreeCoins(), 0);
}

TEST_F(InventoryTest, WhatIsTooMuchIsNotConsumedButTold) {
    std::string told;
    Signals::Connect<InventoryCoinsChangedEvent>([&] { told += "changed "; });
    Signals::Connect<InventoryItemsConsumed>(
        [&](InventoryItemsConsumed& e) { told += std::to_string(e.AmountConsumed); });
    inventory->InventoryItems()->SetCount("Currency", "HardCoin", 3);
    EXPECT_FALSE(inventory->ConsumeCount(ItemType::Currency, "HardCoin", 5));
    EXPECT_EQ(inventory->GetCoins(), 3);
    // The refused request still reaches the listeners with the full 5 that were asked for, not
    // with the 3 that were there. The single "changed" shows that the refusal itself reports no
    // second change of coins.
    EXPECT_EQ(told, "changed 5");
    EXPECT_TRUE(inventory->ConsumeCount(ItemType::Currency, "HardCoin", 3));
    EXPECT_EQ(inventory->GetCoins(), 0);
}

TEST_F(InventoryTest, TimedItemsAreLengthened) {
    using enum records::InventoryEnums::TimedItemID;
    auto add = [&](int minutes) {
        // AddItem takes the current time in milliseconds but returns an end in seconds. The extra
        // 999 ms must be cut off, not rounded up, for the first result to be exactly NOW + 1800.
        return inventory->AddItem(ItemType::Timed, "UnlimitedBooster2", minutes, NOW * 1000 + 999);
    };
    EXPECT_EQ(add(30), NOW + 1800);
    // A second purchase counts from the end of the first and not from now: 2 x 30 minutes make
    // 3600 seconds.
    EXPECT_EQ(add(30), NOW + 3600);
    EXPECT_EQ(inventory->GetRemainingSecForTimedItem(UnlimitedBooster2), 3600);
    EXPECT_EQ(inventory->GetValidUnlimitedPreLevelBoosterItems(), std::vector{UnlimitedBooster2});
    // 500,000,000 minutes are 30,000,000,000 seconds, far beyond an int. The end stops at the
    // largest int instead of wrapping round to a time in the past.
    EXPECT_EQ(add(500'000'000), std::numeric_limits<int>::max());

    auto& items = inventory->InventoryItems()->TimedItems;
    // The entry ended 5 seconds ago but is still in the list, and IsRunningTimedItem answers true
    // for it. The readers of the remaining time tell that it is over, one with -1 and the other
    // with 0.
    items = {{"Timed", "UnlimitedBooster1", int(NOW - 5)}};
    EXPECT_TRUE(inventory->IsRunningTimedItem(UnlimitedBooster1));
    EXPECT_EQ(inventory->GetRemainingSecForTimedItem("UnlimitedBooster1"), -1);
    EXPECT_EQ(inventory->GetTimeSpanLeftForUnlimited(UnlimitedBooster1), 0);
    // With two entries of one id, GetTimedItem picks the one that ends later, while GetItemCount
    // reads the first in the list. Code that needs the true end must use the former.
    items.push_back({"Timed", "UnlimitedBooster1", int(NOW + 60)});
    EXPECT_EQ(inventory->GetTimedItem(UnlimitedBooster1)->count, NOW + 60);
    EXPECT_EQ(inventory->GetItemCount(ItemType::Timed, UnlimitedBooster1), NOW - 5);
}

TEST_F(InventoryTest, WhatTheStoreDoesNotKeepGoesElsewhere) {
    // An avatar whose id is a number is handed to AddAvatar and a CoopToken to the token handler.
    // Both return 0 because nothing is stacked here.
    EXPECT_EQ(inventory->AddItem(ItemType::Avatar, "12", 1, 0), 0);
    EXPECT_EQ(inventory->AddItem(ItemType::EventItem, "CoopToken", 5, 0), 0);
    EXPECT_EQ(s_log, "avatar 12; coop 5; ");
    EXPECT_TRUE(inventory->InventoryItems()->StackedItems.empty());
    // "gold" is not a number, so it cannot become an avatarID and is stacked like an ordinary
    // item, with a count of 1.
    EXPECT_EQ(inventory->AddItem(ItemType::Avatar, "gold", 1, 0), 1);
}

TEST_F(InventoryTest, ListenersMayAddItems) {
    auto items = inventory->InventoryItems();
    std::vector<int> heard;
    items->OnItemAdded()->Subscribe([&](InventoryItemStacked item) {
        heard.push_back(item.count);
        // Each call adds another item from inside the notification, so the list grows while an
        // outer AddItem is still at work. The limit ends the recursion at the 20th call.
        if (heard.size() < 20) items->AddItem("EventItem", std::to_string(heard.size()), 1, 0);
    });
    // The outer call must still return the Hammer's 5 after 19 nested adds. An entry held by
    // reference into a growing vector would not survive that.
    EXPECT_EQ(items->AddItem("PowerUp", "Hammer", 5, 0), 5);
    EXPECT_EQ(items->AddItem("PowerUp", "Hammer", -3, 0), 5);
    // The first add accounts for 20 calls, itself and 19 nested ones. The add of -3 leaves the
    // count at 5 but is still announced, which makes 21.
    EXPECT_EQ(heard.size(), 21u);
}

// Whether coins count as paid depends on the source of the bundle, and for a season pass on its
// id: "pass_premium_3" is paid and "pass_3" is free. A ProgressOffer splits the two answers:
// analytics hears of 100 paid coins, while the inventory books none as paid.
TEST_F(InventoryTest, ClaimedCoinsCountAsPaidWhereMoneyWasPaid) {
    struct {
        const char* id;
        Source source;
        int paidCoins;
        const char* told;
    } cases[] = {{"a", Source::IAP, 100, "coins 0+100; "},
                 {"b", Source::SagaProgress, 0, "coins 100+0; "},
                 {"c", Source::ProgressOffer, 0, "coins 0+100; "},
                 {"pass_premium_3", Source::SeasonPassEvent, 100, "coins 0+100; "},
                 {"pass_3", Source::SeasonPassEvent, 0, "coins 100+0; "}};

    for (auto& c : cases) {
        SCOPED_TRACE(c.id);
        // Empties the store, or the coins of the previous case would add to the 100 expected here.
        // The log is cleared afterwards, so nothing the replacement may log gets into the
        // comparison.
        inventory->ReplaceInventory({}, {}, {});
        s_log.clear();
        Put(c.id, c.source, {{"Currency", "HardCoin", 100}});
        EXPECT_TRUE(inventory->ClaimBundle(c.id, 0));
        EXPECT_EQ(inventory->GetCoins(), 100);
        EXPECT_EQ(inventory->GetPaidCoins(), c.paidCoins);
        EXPECT_EQ(s_log, c.told);
        // A claim removes the bundle, so a second one finds nothing and must not pay out again.
        EXPECT_FALSE(inventory->ClaimBundle(c.id, 0));
    }
}

TEST_F(InventoryTest, AReplacedStoreIsSavedOnlyIfItHasChanged) {
    InventoryItemStacked coins("Currency", "HardCoin", 5);
    auto replace = [&](int count, const char* message, int hammers) {
        coins.count = count;
        // A new bundle object is made on each call, so the replacement must compare contents.
        // Comparing pointers would report a change even for equal data.
        auto gift = New<records::InventoryItemBundle>(
            records::InventoryItemBundle{.Id = "gift", .Message = message, .Items = {{"PowerUp", "Hammer", hammers}}});
        inventory->dirty = 0;
        inventory->ReplaceInventory({coins}, {}, {gift});
        return inventory->dirty > 0;
    };
    // The first call differs from the empty store. After it each expected change alters one thing
    // alone: the coins, the message, then the number of hammers inside the bundle.
    EXPECT_TRUE(replace(5, "a", 1));
    EXPECT_FALSE(replace(5, "a", 1));
    EXPECT_TRUE(replace(6, "a", 1));
    EXPECT_TRUE(replace(6, "b", 1));
    EXPECT_TRUE(replace(6, "b", 2));
}

TEST_F(InventoryTest, AClaimedBundleGivesAllItsItems) {
    Put("gift", Source::Gift,
        {{"PowerUp", "Hammer", 1},
         {"PowerUp", "Hammer", 2},
         {"Progress", "UnlimitedLives", 60},
         {"Progress", "SeasonPassToken", 4},
         {"Timed", "UnlimitedBooster1", 15},
         {"EventItem", "OldToken", 1}});
    // The two Hammer entries are summed, 1 + 2 = 3, while the bundle is still unclaimed.
    EXPECT_EQ(inventory->GetItemCountInBundles(Source::Gift, ItemType::PowerUp,
                                               records::InventoryEnums::PowerUpItemID::Hammer),
              3);
    inventory->dirty = 0;
    EXPECT_TRUE(inventory->ClaimBundle("gift", NOW * 1000));
    // Six items are given, but the store is marked for saving just once.
    EXPECT_EQ(inventory->dirty, 1);
    // The two Hammer entries are reported as a single gain of 3, although "unlock" appears twice.
    // The season pass tokens go to the token handler, and the OldToken shows up as 7 free coins.
    EXPECT_EQ(s_log,
              "unlock; unlock; season_pass_tokens/SeasonPassToken 4 by gift; pass 4; coins 7+0; powerup/powerup_2 3 by "
              "gift; ul_pre_booster/UnlimitedBooster1 15 by gift; unlimited_lives/UnlimitedLives 60 by gift; ");
    EXPECT_EQ(inventory->GetItemCount(ItemType::Progress, "UnlimitedLives"), 60);
    // UnlimitedLives is booked twice: as a count of 60 minutes and as a timed entry that runs for
    // 60 x 60 = 3600 seconds.
    EXPECT_EQ(inventory->GetRemainingSecForTimedItem("UnlimitedLivesTimed"), 3600);
    EXPECT_EQ(inventory->GetCoins(), 7);
}

TEST_F(InventoryTest, EventsGrantBundles) {
    using records::EventType;
    inventory->AddRewardBundle({"e1_3", "RaceEvent", "x", {{"Currency", "HardCoin", 5}}});
    // This id is already taken, so the bundle is dropped and the first one keeps its data "x".
    // Granting the same reward again therefore does no harm.
    inventory->AddRewardBundle({"e1_3", "RaceEvent", "y", {}});
    EXPECT_GT(inventory->dirty, 0);
    EXPECT_EQ(inventory->GetBundle("e1_3")->SourceData, "x");
    inventory->AddRewardBundle({"e1_final", "SpecialEvent", {}, {}});
    inventory->AddRewardBundle({"e2", "ShopEvent", {}, {}});
    // Bundles belong to an event by the part of their id before the underscore. Of e1_3 and
    // e1_final the second counts only when the flag is true, and e2 belongs to another event.
    EXPECT_EQ(inventory->GetBundlesCountForBadges("e1", false), 1);
    EXPECT_EQ(inventory->GetBundlesCountForBadges("e1", true), 2);
    // The event's own id begins with "final" here. The bundle must still count as an ordinary one,
    // so the search for the final reward may not look at the whole id.
    inventory->AddRewardBundle({"finale-1_0", "SpecialEvent", {}, {}});
    EXPECT_EQ(inventory->GetBundlesCountForBadges("finale-1", false), 1);
    // Bundles of RaceEvent are found under FlashRace. The Special bundle exists but has no items,
    // which is where the two queries differ.
    EXPECT_TRUE(inventory->HasNonEmptyRewardBundleForEvent(EventType::FlashRace));
    EXPECT_TRUE(inventory->ContainsRewardBundleForEvent(EventType::Special));
    EXPECT_FALSE(inventory->HasNonEmptyRewardBundleForEvent(EventType::Special));
    // No bundle source belongs to Level, so the answer is false together with a logged error.
    EXPECT_FALSE(inventory->ContainsRewardBundleForEvent(EventType::Level));
    ExpectError("for EventType 'Level'");
    // Class names are matched with regard to case. A name that cannot be parsed is logged and its
    // bundle is not stored.
    inventory->AddRewardBundle({"e3", "raceevent", {}, {}});
    ExpectError("Failed to parse string 'raceevent'");
    EXPECT_FALSE(inventory->ContainsRewardBundle("e3"));
}

TEST_F(InventoryTest, TheStoreIsReadAsItWasSaved) {
    inventory->AddItem(ItemType::PowerUp, "Hammer", 2, 0);
    inventory->AddItem(ItemType::Timed, "UnlimitedBooster1", 1, NOW * 1000);
    Put("a", Source::Gift, {{"Currency", "HardCoin", 5}});
    auto text = ToJson(*inventory->InventoryItems(), false, JsonForm::Plain);
    auto read = FromJson<InventoryItemList>(text, JsonForm::Plain);
    // Writing the list that was read must give the same text again, which would reveal a field
    // that is written but not read.
    EXPECT_EQ(ToJson(read, false, JsonForm::Plain), text);
    EXPECT_EQ(read.GetItemCount("Timed", "UnlimitedBooster1"), NOW + 60);

    // A saved list may hold nulls and repeated ids. The null is skipped, and of the two bundles
    // "a" the first one stays, whose Source 3 reads as Gift.
    read = FromJson<InventoryItemList>(
        R"({"stackedItems": [{"item": "Currency", "itemID": "HardCoin", "count": 9}],
            "bundlesList": [{"Id": "a", "Source": 3}, null, {"Id": "a", "Source": 1}]})",
        JsonForm::Plain);
    EXPECT_EQ(read.GetItemCount("Currency", "HardCoin"), 9);
    ASSERT_EQ(read.Bundles().size(), 1u);
    EXPECT_EQ(read.Bundles()[0]->Source, Source::Gift);
}

TEST_F(InventoryTest, RewardsHaveNamesAndAnOrder) {
    struct {
        ItemType type;
        const char* id;
        int amount;
        const char *text, *name, *category;
    } cases[] = {
        {ItemType::Timed, "UnlimitedBooster1", 90, "1h30m", "UnlimitedBooster1", "ul_pre_booster"},
        {ItemType::Progress, "UnlimitedLives", 630, "10h", "UnlimitedLives", "unlimited_lives"},
        {ItemType::Progress, "LifeReward", 3, "3", "life", "life"},
        {ItemType::Progress, "PiggyBank", 1, "1", "PiggyBank", ""},
        {ItemType::Avatar, "12", 1, "New avatar", "12", "Avatar"},
        {ItemType::Envelope, "Rare", 2, "x2", "Rare", "Envelope"},
        {ItemType::Currency, "HardCoin", 50, "50", "hardcoin", "Currency"},
        {ItemType::PowerUp, "ChargedBooster", 1, "1", "", "powerup"},
        {ItemType::Orb, "May", 1, "1", "May", "orb"},
    };

    for (auto& c : cases) {
        SCOPED_TRACE(c.id);
        EXPECT_EQ(InventoryHelper::GetItemCountText(c.type, c.id, c.amount), c.text);
        EXPECT_EQ(InventoryHelper::GetItemAnalyticName(c.type, c.id), c.name);
        EXPECT_EQ(InventoryHelper::GetItemCategoryName(c.type, c.id), c.category);
    }
    // An unknown type falls back to Currency and logs an error, so callers still get a usable
    // value.
    EXPECT_EQ(records::GetItemType({"Gems", "x"}), ItemType::Currency);
    ExpectError("Failed to parse 'Gems' to enum 'ItemType'");

    std::vector<InventoryItemStacked> items;
    for (auto id : {"Z", "Booster1", "A", "Hammer", "HardCoin"}) items.emplace_back("", id);
    // Z and A have no rank of their own and compare as equal. A stable sort is needed to keep them
    // in the order in which they came, Z before A.
    std::stable_sort(items.begin(), items.end(), InventoryItemPriority());
    std::string order;
    for (auto& item : items) order += item.itemID + " ";
    EXPECT_EQ(order, "HardCoin Hammer Booster1 Z A ");
}

}  // namespace
}  // namespace game::inventory
