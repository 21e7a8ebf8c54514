/*
 * Turns the configured list of state names into priorities: the position in the list is the
 * priority, so 0 is the most important.
 */
#include "shared/parameters/LossAversionPriority.h"

#include "engine/core/Game.h"

namespace game::records {

int LossAversionPriorityConfigData::GetPriorityForEvent(const std::string& eventType) const {
    auto& all = LossAversionPriorityData;
    // Names must match exactly, and the first of any duplicates counts.
    auto at = std::find_if(all.begin(), all.end(), [&](auto& entry) { return entry.stateName == eventType; });
    return at == all.end() ? -1 : static_cast<int>(at - all.begin());
}

int LossAversionPriorityConfig::GetPriorityForEvent(EventType eventType) {
    // An empty list ranks all events equally at 0, whereas an event missing from a filled list
    // gets -1, which is numerically below the top entry.
    return m_data.LossAversionPriorityData.empty() ? 0 : m_data.GetPriorityForEvent(eventType);
}

std::vector<std::string> LossAversionPriorityConfig::GetEventPriorityList() {
    std::vector<std::string> names;
    for (auto& entry : m_data.LossAversionPriorityData) names.push_back(entry.stateName);
    return names;
}

CONFIG_ASSET(LossAversionPriorityConfig);

}  // namespace game::records
