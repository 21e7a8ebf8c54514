// Converts between the records of live events and the game's own, and reads event configurations.
#pragma once
#include "foundation/records/EventBoosters.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"
#include "shared/parameters/ParameterRecords.h"

namespace game::contracts {
class IEventConfiguration;
}  // namespace game::contracts

namespace game::assets {

class EventFrameworkExtensions {
public:
    static bool Equals(const records::InventoryItemStacked& item, std::string_view itemType, std::string_view itemId);
    static bool IsAvatar(const records::InventoryItemStacked& item);

    // In these three, an unknown name is logged and replaced by the enumeration's first value.
    static records::BoosterType GetBoosterType(const records::BoosterData& boosterData);
    static parameters::ChargedBoosterConfig ToLocalConfig(const records::ChargedBoosterConfig& config);
    static records::ChargedBoosterConfig ToFrameworkConfig(const parameters::ChargedBoosterConfig& config);

    // Returns the analytics parameters of an event's season pass. The billing service may be null.
    static contracts::Parameters RetrieveSeasonPassData(bool seasonPassPurchased, const std::string& seasonPassProduct,
                                                        const Ref<bases::OsprinBilling>& billing);
};

class EventConfigurationExtensions {
public:
    // Returns null unless the configuration asks for a popup of its own.
    static Ref<Entity> GetCustomInfoPopup(const contracts::IEventConfiguration& config);
    static ui::LocalizationKey GetTooltipLocalization(contracts::IEventConfiguration& config,
                                                      const contracts::IEvent& ev);
};

}  // namespace game::assets
