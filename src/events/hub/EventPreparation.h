// What the hub sets going for the events of each answer: their content bundles, and their reminders.
#pragma once
#include <set>

#include "engine/core/Container.h"
#include "engine/core/Task.h"
#include "framework/runtime/Initializable.h"
#include "shared/Forward.h"
#include "shared/bundles/BundleRecords.h"
#include "shared/events/EventForwarding.h"

namespace game::landing {
class LandingScreenManagementConfig;
}

namespace game::sound {
class IAudioBundleService;
}

namespace game::events {

class EventConfigurationProvider;
class EventManager;

class EventAssetBundleManager : public Object, public runtime::IInitializableWithInit {
public:
    void Init() override { m_isInit = true; }

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override;
    void Reset() override;

    // Events of equal priority load together, and the next ones wait for them.
    Task<> PrepareAllEventBundlesAsync(EventList events, int64_t serverUtcTime, CancelToken ct = {});
    Task<bundles::BundleState> PrepareAssetsAsync(Ref<Event> ev, CancelToken ct = {});
    bool IsAssetBundleReady(const Event& ev);
    bool IsStillLoading(const Event& ev);  // False once all is there, and if something cannot be had.

private:
    int CalculateEffectivePriority(const Event& ev, int64_t serverUtcTime);
    Task<> WaitForEventBundleInitializationAsync(std::string bundleName, CancelToken ct);

    bool m_isInit = false;
    void Load(const std::string& bundleName, Action<bundles::BundleState> onDone);

    std::set<std::string> m_preparedBundles, m_registeredBundles, m_failedBundles;
    CancelSource m_bundleInitCts;
    Inject<bundles::AssetBundleManager> m_assetBundleManager;
    Inject<EventConfigurationProvider> m_configurations;
    Inject<landing::LandingScreenManagementConfig> m_landingScreenManagementConfig;
    Inject<sound::IAudioBundleService> m_audioBundleService;
};

class EventNotificationScheduler : public Object {
public:
    static constexpr const char *EventStartNotificationId = "Event_Start", *EventEndNotificationId = "Event_End";

    void UpdateNotifications(const EventList& events);

    // An event has at most one notification of each id, which a later request replaces. The texts are keys, and may
    // name {EventName}. The time is in seconds since 1970 by the device's clock.
    void Request(const Ref<Event>& ev, const std::string& notificationId, const std::string& titleKey,
                 const std::string& messageKey, double deliveryTime);
    static void Cancel(const Event& ev, const std::string& notificationId);

private:
    void UpdateEventEndingNotification(const Ref<Event>& ev);
    void UpdateEventStartNotification(const Ref<Event>& ev);

    Inject<EventManager> m_eventManager;
};

}  // namespace game::events
