// The player takes a free gift of a chain. Its items are the player's at once, and no bundle stays.
#pragma once
#include "server/operations/EventOperation.h"

namespace game::events::rolling {

class ClaimFreeOfferOperation : public server::EventOperation {
public:
    int offerIndex;

    explicit ClaimFreeOfferOperation(std::string eventId = "", int offerIndex = -1);

    Result Apply(server::IPlayerDataProvider& data) override;  // Fails if the gift is closed or was taken.

protected:
    void DescribePayload(Fields& f) override { f("offerIndex", offerIndex); }
};

}  // namespace game::events::rolling
