// When a new account has taken over a save, this operation gives it what the save holds beyond the start stock.
#pragma once
#include "foundation/records/Items.h"
#include "server/queue/OperationBase.h"

namespace game::server {

struct InventoryResponse;

class AdoptSaveOperation : public OperationBase {
public:
    std::vector<records::InventoryItemStacked> items, timedItems;
    std::vector<records::InventoryItemBundle> itemBundles;
    std::map<std::string, std::string> userData;
    std::map<std::string, int> medals;
    int avatar = 1;
    Json backup;  // The server's own, from its last answer.

    AdoptSaveOperation() : OperationBase("AdoptSave") {}

    // Holds all that the player has now.
    AdoptSaveOperation(IPlayerDataProvider& data, Json backup);

    bool HoldsMoreThan(const InventoryResponse& stock) const;

    void Describe(Fields& f) override;
    Result Apply(IPlayerDataProvider& data) override;
};

}  // namespace game::server
