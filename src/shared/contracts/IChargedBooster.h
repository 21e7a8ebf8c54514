// The live event in which matches and boosters charge a power-up that brings birds onto the board.
#pragma once
#include <string>

#include "engine/core/Ref.h"
#include "shared/Forward.h"

namespace game::contracts {

class IChargedBoosterEvent {
public:
    virtual ~IChargedBoosterEvent() = default;
    virtual std::string Id() const = 0;
    virtual Ref<parameters::ChargedBoosterConfig> LocalConfig() const = 0;  // Null when the event brings none.
    virtual void SetLocalConfig(const Ref<parameters::ChargedBoosterConfig>& config) = 0;
};

// A local change of the charge is kept in memory only, until SaveState.
class IChargedBoosterEventManager {
public:
    using Event = const Ref<IChargedBoosterEvent>&;
    virtual ~IChargedBoosterEventManager() = default;
    virtual Ref<IChargedBoosterEvent> GetParticipatingEvent() = 0;  // Null when the player takes part in none.
    virtual int GetCharge(Event ev) = 0;                            // Returns 0 for no event.
    virtual bool IsMaxCharge(Event ev) = 0;
    virtual void AddCharge(Event ev, int amount, bool local) = 0;  // The charge stops at the maximum.
    virtual void SetCharge(const std::string& eventId, int charge, bool local) = 0;
    virtual void SaveState(const std::string& eventId) = 0;
    virtual bool CollectMatchables(Event ev) = 0;
    virtual bool CollectBoosters(Event ev) = 0;
    virtual int GetChargeAmountFromMatchablesMatched(Event ev, int matched) = 0;
    virtual int GetChargeAmountFromBooster(Event ev, int boosterIndex) = 0;
    virtual int GetChargeAmountFromPowerUp(Event ev, int powerupIndex) = 0;
};

}  // namespace game::contracts
