// A new account can take over a save whose account is lost. It then gets what the save holds beyond the start stock.
#include "backend/core/Feature.h"
#include "backend/profile/Profile.h"

namespace game::backend {
namespace {

struct Save : Stock {
    std::map<std::string, std::string> userData;
    std::map<std::string, int> medals;
    int avatar = 0;

    void Describe(Fields& f) {
        Stock::Describe(f);
        f("userData", userData)("medals", medals)("avatar", avatar);
    }
};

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
    if (me.avatar <= 1 && save.avatar > 1) me.avatar = save.avatar;
    Json medals = KnownMedals(WriteJson(save.medals));
    if (medals && !me.features.contains("medals")) me.features["medals"] = std::move(medals);
}

}  // namespace

BACKEND_OPERATION("AdoptSave", Adopt);

}  // namespace game::backend
