#include "backend/core/ConfigurationCheck.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/core/Log.h"

namespace game::backend {
namespace {

constexpr std::string_view FILES_WITH_ITEMS[] = {"config/RewardConfig", "config/ShopConfig", "config/ChaptersConfig",
                                                 "config/MilestoneCelebrationConfig", "config/NimbraAlbumRulesConfig"};

constexpr struct {
    std::string_view file, list, feature;
} NEEDED_LISTS[] = {
    {"config/ShopOrderConfig", "visibleBundles", "The shop is"},
    {"config/OfferConfig", "Offers", "The offers are"},
    {"config/RewardConfig", "VideoAdChestReward", "The video chest is"},
    {"config/MilestoneCelebrationConfig", "Rewards", "The milestones are"},
};

// The shop names an item's id differently from all other files.
std::string_view IdOf(const Json& item) { return (item["itemID"] ? item["itemID"] : item["id"]).AsText(); }

bool IsUnusableItem(const Json& item, const Json& knownItems) {
    if (!item["type"] || (!item["amount"] && IdOf(item).empty())) return false;
    auto type = item["type"].AsText();
    bool hasOwnCatalogue = type == "Avatar" || type == "Envelope";
    auto isSame = [&](const Json& known) { return known["type"].AsText() == type && IdOf(known) == IdOf(item); };
    return item["amount"].AsInt() < 1 || (!hasOwnCatalogue && std::ranges::none_of(knownItems.Items(), isSame));
}

Json Filtered(const Json& node, const Json& knownItems, std::string& dropped) {
    Json result;
    if (node.GetKind() == Json::Object) {
        result.MakeObject();
        for (auto& [name, value] : node.Members()) result.Set(name, Filtered(value, knownItems, dropped));
        return result;
    }
    if (node.GetKind() != Json::Array) return node;
    result.MakeArray();
    for (auto& entry : node.Items()) {
        auto& item = entry["Item"] ? entry["Item"] : entry;  // A random reward wraps its item together with a weight.
        if (IsUnusableItem(item, knownItems))
            dropped += fmt::format("{}{} {}", dropped.empty() ? "" : ", ", item["amount"].AsInt(), IdOf(item));
        else
            result.Add(Filtered(entry, knownItems, dropped));
    }
    return result;
}

}  // namespace

bool GivesItems(std::string_view fileName) { return std::ranges::count(FILES_WITH_ITEMS, fileName) > 0; }

Json WithoutUnusableItems(std::string_view fileName, const Json& file, const Json& knownItems) {
    std::string dropped;
    auto result = Filtered(file, knownItems, dropped);
    if (!dropped.empty())
        LogError(fmt::format("Items that are unknown or have no amount are left out of {}: {}.", fileName, dropped));
    return result;
}

void ReportWhatIsOff(std::string_view fileName, const Json& file) {
    for (auto& needed : NEEDED_LISTS)
        if (file && needed.file == fileName && file["m_data"][needed.list].Items().empty())
            LogWarning(fmt::format("{} off, because {} in {} is empty.", needed.feature, needed.list, fileName));
    if (fileName != "backend/Store") return;
    for (auto& [id, listing] : file["products"].Members())
        if (listing["cents"].AsInt() < 1)
            LogWarning(fmt::format("{} is not sold, because it has no price in cents.", id));
}

}  // namespace game::backend
