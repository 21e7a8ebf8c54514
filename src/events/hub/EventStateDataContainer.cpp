#include "events/hub/EventStateDataContainer.h"

#include "events/hub/EventManager.h"
#include "framework/data/StringUtils.h"
#include "shared/contracts/IEventScreens.h"

namespace game::events {

EventStateDataContainer::EventStateDataContainer(contracts::IEventDataProvider& eventDataProvider,
                                                 const Ref<EventManager>& eventManager)
    : m_eventDataProvider(eventDataProvider), m_eventManager(eventManager) {}

std::optional<std::string> EventStateDataContainer::GetStringEventState(const std::string& key) {
    auto ev = m_eventDataProvider.PlimvaleEvent();
    if (!ev || ev->State()[key].GetKind() != Json::Text) return {};
    return std::string(ev->State()[key].AsText());
}

int EventStateDataContainer::GetIntEventState(const std::string& key) {
    return data::StringUtils::ParseInt(GetStringEventState(key).value_or("")).value_or(-1);
}

void EventStateDataContainer::SetEventStateValue(const std::string& key, const std::string& value) {
    if (auto ev = m_eventDataProvider.PlimvaleEvent()) m_eventManager->SetEventState(ev->Id(), {{key, value}});
}

}  // namespace game::events
