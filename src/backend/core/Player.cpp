#include "backend/core/Player.h"

#include <bit>
#include <charconv>

#include "foundation/records/TimedItems.h"

namespace game::backend {
namespace {

using records::InventoryStrings;

int Limited(int64_t count) { return static_cast<int>(std::clamp<int64_t>(count, 0, INT32_MAX)); }

template <class S> auto& ListFor(S& stock, std::string_view type) {
    return type == "Timed" ? stock.timedItems : stock.items;
}

bool IsEventToken(std::string_view id) {
    return id == "SeasonPassToken" || id == "NimbraPassToken" || id == "CoopToken";
}

std::optional<int> AvatarOf(const Item& item) {
    int number = 0;
    auto end = item.itemID.data() + item.itemID.size();
    auto read = std::from_chars(item.itemID.data(), end, number);
    if (item.ItemType() != "Avatar" || read.ec != std::errc() || read.ptr != end) return {};
    return number;
}

}  // namespace

int Stock::Count(std::string_view type, std::string_view id) const {
    for (auto& item : ListFor(*this, type))
        if (item.Is(type, id)) return item.count;
    return 0;
}

void Stock::Set(const std::string& type, const std::string& id, int count) {
    auto& list = ListFor(*this, type);
    auto item = std::ranges::find_if(list, [&](auto& each) { return each.Is(type, id); });
    if (item == list.end())
        list.emplace_back(type, id, count);
    else
        item->count = count;
}

bool Stock::Take(const std::string& type, const std::string& id, int count) {
    if (count < 1) return true;
    int left = Count(type, id) - count;
    if (left < 0) return false;
    Set(type, id, left);
    // Free coins are spent first.
    if (id == InventoryStrings::CurrencyHardCoin && Count(type, InventoryStrings::CurrencyHardCoinPaid) > left)
        Set(type, InventoryStrings::CurrencyHardCoinPaid, left);
    return true;
}

const Bundle* Stock::FindBundle(std::string_view id) const {
    auto bundle = std::ranges::find(bundles, id, &Bundle::Id);
    return bundle == bundles.end() ? nullptr : &*bundle;
}

void Stock::AddBundle(Bundle bundle) {
    if (!FindBundle(bundle.Id)) bundles.push_back(std::move(bundle));
}

std::optional<Bundle> Stock::TakeBundle(std::string_view id) {
    auto found = FindBundle(id);
    if (!found) return {};
    Bundle bundle = *found;
    std::erase(bundles, bundle);
    return bundle;
}

void Player::Describe(Fields& f) {
    f("id", id)("tag", tag)("nickname", nickname)("avatar", avatar)("unlockedAvatars", unlockedAvatars);
    f("createdAt", createdAt)("lastOperationId", lastOperationId)("stock", stock)("userData", userData);
    f("newestOperationTime", newestOperationTime)("features", features);
}

void Player::Give(const Item& item, int64_t at) {
    auto& type = item.ItemType();
    if (type.empty() || item.itemID.empty()) return;
    if (IsEventToken(item.itemID)) {
        auto& given = features[EVENT_ITEMS].Add({});
        given.Set("id", item.itemID);
        given.Set("count", item.count);
        given.Set("time", at);
        return;
    }
    if (auto number = AvatarOf(item)) {
        if (std::ranges::find(unlockedAvatars, *number) == unlockedAvatars.end()) unlockedAvatars.push_back(*number);
        return;
    }
    int64_t held = stock.Count(type, item.itemID), added = std::max(item.count, 0);
    int64_t end = std::max(records::EndOfTimedItem(held), at / 1000) + added * 60;
    stock.Set(type, item.itemID, type == "Timed" ? records::CountOfTimedItem(end) : Limited(held + added));
}

std::optional<Bundle> Player::Claim(std::string_view bundleId, int64_t at) {
    auto bundle = stock.TakeBundle(bundleId);
    if (!bundle) return {};
    for (auto& item : bundle->Items) {
        if (item.Is("Progress", InventoryStrings::UnlimitedLives)) {
            Give({"Timed", "UnlimitedLivesTimed", item.count}, at);
            continue;
        }
        Give(item, at);
        if (item.Is("Currency", InventoryStrings::CurrencyHardCoin) && bundle->WasPaidFor())
            Give({"Currency", InventoryStrings::CurrencyHardCoinPaid, item.count}, at);
    }
    return bundle;
}

int64_t Player::CountFalse(const std::string& what, int64_t amount) {
    auto& known = features["falseReports"];
    int64_t before = known[what].AsInt(), sum = amount < INT64_MAX - before ? before + amount : INT64_MAX;
    known.Set(what, sum);
    return std::bit_width(static_cast<uint64_t>(sum)) > std::bit_width(static_cast<uint64_t>(before)) ? sum : 0;
}

}  // namespace game::backend
