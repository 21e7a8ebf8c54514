// A new account can take over a save whose account is lost. It then gets what the save holds beyond the start stock.
#include "backend/core/Feature.h"
#include "backend/profile/Profile.h"

namespace game::backend {
namespace {

struct Save : Stock {
    std::map<std::string, std::string> userData;
    std::map<std::string, int> medals;
    int avatar = 0;
    Json backup;

    void Describe(Fields& f) {
        Stock::Describe(f);
        f("userData", userData)("medals", medals)("avatar", avatar)("backup", backup);
    }
};

constexpr const char *BACKUP = "backup", *TIME = "time", *RESTORED = "restoredBackup";

void WriteBackup(Call& call, Json& state) {
    auto& backup = state.Set(BACKUP, {});
    backup.Set(TIME, call.now);
    for (auto& kept : Registered<Kept>::All())
        if (Json copy = kept.copy(call, kept.order)) backup.Set(kept.order, std::move(copy));
}

// A second device may give back what is older.
void Restore(Call& call, const Json& backup) {
    auto& restored = call.Me().features[RESTORED];
    if (backup[TIME].AsInt() <= restored.AsInt()) return;
    restored = std::min(backup[TIME].AsInt(), call.now);
    for (auto& kept : Registered<Kept>::All()) try {
            if (auto& copy = backup[kept.order]) kept.restore(call, kept.order, copy);
        } catch (const JsonError& problem) {
            LogWarning("The copy of " + kept.order + " is not taken over: " + problem.what());
        }
}

void Adopt(Call& call, const Json& operation) {
    Save save;
    try {
        ReadJson(operation, save);
    } catch (const JsonError& problem) {
        return LogWarning(std::string("A save that cannot be read is not taken over: ") + problem.what());
    }
    auto& me = call.Me();
    for (auto list : {&save.items, &save.timedItems})
        for (auto& item : *list)
            if (item.count > me.stock.Count(item.ItemType(), item.itemID))
                me.stock.Set(item.ItemType(), item.itemID, item.count);
    for (auto& bundle : save.bundles) me.stock.AddBundle(bundle);
    me.userData.merge(save.userData);
    Restore(call, save.backup);
    if (me.avatar <= 1 && save.avatar > 1 && IsAvatar(save.avatar)) me.avatar = save.avatar;
    Json medals = KnownMedals(WriteJson(save.medals));
    if (medals && !me.features.contains("medals")) me.features["medals"] = std::move(medals);
}

}  // namespace

BACKEND_STATE(INVENTORY_ORDER + 950, WriteBackup);
BACKEND_OPERATION("AdoptSave", Adopt);

}  // namespace game::backend
