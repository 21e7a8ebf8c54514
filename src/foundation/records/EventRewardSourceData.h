// Says which event a bundle of rewards came from. Its JSON text is the bundle's SourceData.
#pragma once
#include "engine/core/Fields.h"
#include "foundation/records/Events.h"

namespace game::records {

struct EventRewardSourceData {
    std::string eventId, groupId;
    EventType eventType = EventType::None;
    int rewardIndex = 0, chestVisual = 0;

    void Describe(Fields& f) {
        f("eventId", eventId)("groupId", groupId)("eventType", eventType);
        f("rewardIndex", rewardIndex)("chestVisual", chestVisual);
    }
};

}  // namespace game::records
