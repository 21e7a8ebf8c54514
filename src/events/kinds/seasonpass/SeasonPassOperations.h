// What the player does to a season pass, apart from claiming and buying.
#pragma once
#include "server/operations/EventOperation.h"

namespace game::events::seasonpass {

// The server puts the bank's contents into the inventory, once, after the end of an owned pass.
class SeasonPassBankClaimRewardsOperation : public server::EventOperation {
public:
    explicit SeasonPassBankClaimRewardsOperation(std::string eventId = "")
        : EventOperation("SeasonPassBank", std::move(eventId)) {}
};

// Takes a pass whose discount is the whole price. The record changes only when the server agrees.
class SeasonPassUnlockOperation : public server::EventOperation {
public:
    explicit SeasonPassUnlockOperation(std::string eventId = "")
        : EventOperation("SeasonPassUnlock", std::move(eventId)) {}
};

}  // namespace game::events::seasonpass
