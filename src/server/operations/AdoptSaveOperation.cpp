#include "server/operations/AdoptSaveOperation.h"

#include "engine/core/Game.h"
#include "foundation/records/Players.h"
#include "server/operations/Operations.h"
#include "server/state/PlayerStateResponse.h"
#include "server/state/UserData.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/inventory/InventoryBase.h"

namespace game::server {
namespace {

using Items = std::vector<records::InventoryItemStacked>;

bool HasMore(const Items& items, const Items& than) {
    auto countIn = [](const Items& list, const records::InventoryItemStacked& like) {
        auto same = std::ranges::find_if(list, [&](auto& item) { return item.Is(like.ItemType(), like.itemID); });
        return same == list.end() ? 0 : same->count;
    };
    return std::ranges::any_of(items, [&](auto& item) { return item.count > countIn(than, item); });
}

}  // namespace

AdoptSaveOperation::AdoptSaveOperation(IPlayerDataProvider& data, Json backup) : AdoptSaveOperation() {
    this->backup = std::move(backup);
    auto owned = data.Inventory()->InventoryItems();
    items = owned->StackedItems;
    timedItems = owned->TimedItems;
    for (auto& bundle : owned->Bundles()) itemBundles.push_back(*bundle);
    for (auto& key : data.UserData()->KeysWithPrefix("")) userData[key] = data.UserData()->GetString(key, "");
    auto profile = data.Service<contracts::IPlayerProfile>();
    medals = profile->GetEventMedals().PlayerMedals;
    avatar = profile->GetPlayerAvatar();
}

bool AdoptSaveOperation::HoldsMoreThan(const InventoryResponse& stock) const {
    auto isMissing = [&](auto& bundle) {
        return std::ranges::none_of(stock.Bundles, [&](auto& other) { return other->Id == bundle.Id; });
    };
    return backup || HasMore(items, stock.Items) || HasMore(timedItems, stock.TimedItems) ||
           std::ranges::any_of(itemBundles, isMissing);
}

void AdoptSaveOperation::Describe(Fields& f) {
    OperationBase::Describe(f);
    f("items", items)("timedItems", timedItems)("itemBundles", itemBundles);
    f("userData", userData)("medals", medals)("avatar", avatar)("backup", backup);
}

// The profile follows with the server's next answer.
OperationBase::Result AdoptSaveOperation::Apply(IPlayerDataProvider& data) {
    auto owned = data.Inventory()->InventoryItems();
    for (auto list : {&items, &timedItems})
        for (auto& item : *list)
            if (item.count > owned->GetItemCount(item.ItemType(), item.itemID))
                owned->SetCount(item.ItemType(), item.itemID, item.count);
    for (auto& bundle : itemBundles) owned->AddBundle(New<records::InventoryItemBundle>(bundle));
    data.Inventory()->SetInventoryDirty();
    inventory::InventoryBase::RaiseAllItemChangedEvents();

    UserDataSetOperation missing;
    for (auto& [key, value] : userData)
        if (!data.UserData()->HasKey(key)) missing.data.Set(key, value);
    return data.UserData()->ApplyOperation(missing);
}

OPERATION(AdoptSaveOperation, "m_adoptSaveOperations");

}  // namespace game::server
