#include "events/kinds/album/AlbumOperations.h"

#include "framework/data/StoredFields.h"
#include "shared/bases/RewardManagerBase.h"
#include "shared/inventory/InventoryBase.h"

namespace game::events::album {

using server::OperationBase;

void EnvelopeOpenOperation::Describe(Fields& f) {
    OperationBase::Describe(f);
    STORED(eventId, envelopeRarity, snapsFound, cheat, spendsInventory);
}

OperationBase::Result EnvelopeOpenOperation::Apply(server::IPlayerDataProvider& data) {
    if (!cheat && spendsInventory) data.Inventory()->ConsumeCount(records::ItemType::Envelope, envelopeRarity, 1);
    return Result::Succeed;
}

void NimbraAlbumPurchaseChestOperation::Describe(Fields& f) {
    OperationBase::Describe(f);
    STORED(bundleId, eventId, chestTier, items);
}

OperationBase::Result NimbraAlbumPurchaseChestOperation::Apply(server::IPlayerDataProvider& data) {
    if (!data.Inventory()->GetBundle(bundleId))
        data.RewardManager()->CreateItemBundle(records::InventoryItemBundleSourceType::NimbraAlbum, bundleId, eventId,
                                               /*message=*/"", items);
    return Result::Succeed;
}

OPERATION(EnvelopeOpenOperation, "m_envelopeOpenOperations");
OPERATION(NimbraAlbumPurchaseChestOperation, "m_nimbraAlbumPurchaseChestOperations");

}  // namespace game::events::album
