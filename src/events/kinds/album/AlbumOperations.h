// What the player does with the album, as the game server learns of it.
#pragma once
#include "foundation/records/Items.h"
#include "foundation/records/enums/AlbumEnums.h"
#include "server/queue/OperationBase.h"

namespace game::events::album {

class EnvelopeOpenOperation : public server::OperationBase {  // Takes the envelope out of the inventory.
public:
    struct SnapReveal {
        std::string tier;  // The id of the album's tier.
        int chapter = 0, snap = 0;

        void Describe(Fields& f) { f("tier", tier)("chapter", chapter)("snap", snap); }
    };

    std::string eventId, envelopeRarity;  // The second is the item's id, such as "EnvelopeRare".
    std::vector<SnapReveal> snapsFound;
    bool cheat = false;
    bool spendsInventory = true;  // The starter of a tier is free.

    EnvelopeOpenOperation() : OperationBase("EnvelopeOpen") {}

    void Describe(Fields& f) override;

    std::string EventId() const override { return eventId; }

    Result Apply(server::IPlayerDataProvider& data) override;
};

class NimbraAlbumPurchaseChestOperation
    : public server::OperationBase {  // Makes the bundle of a chest bought for stars.
public:
    std::string bundleId, eventId;
    int chestTier = 0;  // A records::NimbraAlbumChestTier.
    std::vector<records::InventoryItemStacked> items;

    NimbraAlbumPurchaseChestOperation() : OperationBase("NimbraAlbumPurchaseChest") {}

    void Describe(Fields& f) override;

    std::string EventId() const override { return eventId; }

    Result Apply(server::IPlayerDataProvider& data) override;
};

}  // namespace game::events::album
