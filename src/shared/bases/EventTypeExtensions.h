// What the kind of an event tells about it.
#pragma once
#include "foundation/records/Events.h"
#include "foundation/records/Items.h"

namespace game::bases {

class EventTypeExtensions {
public:
    // The source of the bundles that events of the kind grant. A kind without one is logged and gives false.
    static bool TryGetBundleSourceType(records::EventType eventType,
                                       records::InventoryItemBundleSourceType& sourceType);
};

}  // namespace game::bases
