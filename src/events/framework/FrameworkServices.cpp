// The small services that the managers of all kinds of event share.
#include <bit>

#include "events/framework/EventInMemoryCache.h"
#include "events/framework/EventKindManager.h"
#include "events/framework/EventManagerMapping.h"
#include "events/framework/EventRandom.h"
#include "events/framework/IntervalTicker.h"

namespace game::events {

Token IntervalTicker::Subscribe(float interval, Action<> action) {
    if (!action) throw ArgumentError("action");
    return m_targets.Add([interval, action, timer = std::make_shared<float>()] {
        if ((*timer += Time::UnscaledDelta()) < interval) return;
        *timer = interval > 0 ? std::fmod(*timer, interval) : 0;
        if (!action.Dead()) action();
    });
}

EventRandom::EventRandom() : m_random(Random::Shared().Range(1, INT32_MAX)) {}

int EventRandom::GetNextInt(int min, int max) {
    if (min >= max) throw ArgumentError("Invalid range, max has to be greater than min");
    return min + m_random.NextInt(static_cast<int>(int64_t{max} - min));  // A span beyond 31 bits is refused.
}

float EventRandom::GetNextFloat() {
    constexpr int MANTISSA = 0x7FFFFF, EXPONENT_OF_ONE = 0x3F800000;
    return std::bit_cast<float>((GetNextInt() & MANTISSA) | EXPONENT_OF_ONE) - 1;
}

const std::vector<Ref<EventKindManager>>& EventManagerMapping::Managers() {
    if (!m_eventManagers) m_eventManagers = m_container->ResolveAll<EventKindManager>();
    return *m_eventManagers;
}

Ref<EventKindManager> EventManagerMapping::TryGetEventManagerByEventId(const std::string& eventId) {
    for (auto& manager : Managers())
        if (manager->TryGetEvent(eventId)) return manager;
    return nullptr;
}

Ref<EventKindManager> EventManagerMapping::TryGetEventMangerByEventType(records::EventType eventType) {
    for (auto& manager : Managers())
        if (manager->EventType() == eventType) return manager;
    return nullptr;
}

static void InstallEventFramework(Container& c) {
    c.Single<IntervalTicker>();
    c.Single<EventManagerMapping>();
    c.Single<EventInMemoryCache>();
}

INSTALLER("App", InstallEventFramework);

}  // namespace game::events
