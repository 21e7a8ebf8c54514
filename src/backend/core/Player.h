// What the backend keeps of one player. A Call loads it and saves its changes.
#pragma once
#include <map>

#include "engine/core/Fields.h"
#include "foundation/records/Items.h"

namespace game::backend {

using Item = records::InventoryItemStacked;
using Bundle = records::InventoryItemBundle;

// A player's inventory. It follows the rules of the game's own item list.
struct Stock {
    std::vector<Item> items;
    std::vector<Item> timedItems;  // The count is the end; see TimedItems.h.
    std::vector<Bundle> bundles;

    void Describe(Fields& f) { f("items", items)("timedItems", timedItems)("itemBundles", bundles); }

    int Count(std::string_view type, std::string_view id) const;  // A missing item counts 0.
    void Set(const std::string& type, const std::string& id, int count);
    bool Take(const std::string& type, const std::string& id, int count);  // Changes nothing if there are too few.

    const Bundle* FindBundle(std::string_view id) const;
    void AddBundle(Bundle bundle);  // A bundle of the same id that is already there is kept.
    std::optional<Bundle> TakeBundle(std::string_view id);
};

struct Player {
    std::string id, tag;  // The tag is what other players see.
    std::string nickname;
    int avatar = 1;
    std::vector<int> unlockedAvatars;
    int64_t createdAt = 0;  // Milliseconds since 1970, as all times of the backend.
    int64_t lastOperationId = 0;
    int64_t newestOperationTime = 0;  // This is the highest timestamp of the operations that were applied.
    Stock stock;
    std::map<std::string, std::string> userData;
    std::map<std::string, Json> features;  // Each feature's own record, under the feature's name.

    // Items that belong to a live event wait in this feature until the event takes them. They are never in the stock.
    static constexpr const char* EVENT_ITEMS = "eventItems";

    void Describe(Fields& f);

    int SagaLevel() const { return stock.Count("Progress", "SagaLevel"); }

    int PlayerLevel() const { return stock.Count("Progress", "PlayerLevel"); }

    void Give(const Item& item, int64_t at);  // A timed item runs from that time on.
    // Moves a bundle's items into the stock and returns the bundle, if the player had it.
    std::optional<Bundle> Claim(std::string_view bundleId, int64_t at);

    // Adds to what the player has reported wrongly, and returns the sum. It returns 0 unless the sum has doubled since
    // the last time, so that one player cannot fill the operator's log.
    int64_t CountFalse(const std::string& what, int64_t amount);

    template <class T> T Read(const std::string& feature) const {
        T record{};
        if (auto stored = features.find(feature); stored != features.end()) ReadJson(stored->second, record);
        return record;
    }

    template <class T> void Write(const std::string& feature, const T& record) {
        features[feature] = WriteJson(record);
    }
};

struct LoadedPlayer {
    Player player;
    std::string stored;  // The text of the player's row.
};

using LoadedPlayers = std::map<std::string, LoadedPlayer>;  // By their ids.

}  // namespace game::backend
