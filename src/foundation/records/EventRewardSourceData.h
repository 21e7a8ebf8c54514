// Says which event a bundle of rewards came from. Its JSON text is the bundle's SourceData.
#pragma once
#include "engine/core/Fields.h"
#include "foundation/records/Events.h"
#include "foundation/records/Items.h"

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

// Whether a bundle's id names the event, as "ID_2" does. An id inside of a longer one does not count.
inline bool NamesEvent(std::string_view bundleId, std::string_view eventId) {
    auto isEdge = [&](std::size_t at) { return at >= bundleId.size() || bundleId[at] == '_'; };  // It may wrap below 0.
    for (auto at = bundleId.find(eventId); at != bundleId.npos && !eventId.empty(); at = bundleId.find(eventId, at + 1))
        if (isEdge(at - 1) && isEdge(at + eventId.size())) return true;
    return false;
}

// Whether it is the prize at the end, not a tier's. The underscore counts, since an event's own id may hold the word.
inline bool IsFinalBundle(std::string_view bundleId) { return bundleId.find("_final") != bundleId.npos; }

// Returns the id of the event that the bundle's source data names, or "".
inline std::string EventOfBundle(const InventoryItemBundle& bundle) {
    if (!bundle.SourceData.starts_with('{')) return "";
    try {
        return std::string(Json::Parse(bundle.SourceData)["eventId"].AsText());
    } catch (const JsonError&) { return ""; }
}

// Whether a bundle came from the event, by its id or its source data.
inline bool BelongsToEvent(const InventoryItemBundle& bundle, std::string_view eventId) {
    if (NamesEvent(bundle.Id, eventId)) return true;
    if (bundle.SourceData.find(eventId) == std::string::npos) return false;  // This spares nearly all the parsing.
    return EventOfBundle(bundle) == eventId;
}

}  // namespace game::records
