/*
 * Loads the asset bundles of events by priority, registers the configurations found in them, and
 * requests or cancels the reminders for an event's start and end. A bundle name enters the
 * prepared set when its load is requested, the registered set once polling finds it ready, and the
 * failed set if the loader says so; IsStillLoading judges by the last two. Reminders are handled
 * just for events whose configuration is known. BeforeReset must come before Reset, which supplies
 * a fresh cancel source.
 */
#include "events/hub/EventPreparation.h"

#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "framework/data/FNVHash32.h"
#include "framework/runtime/StartUp.h"
#include "framework/ui/localisation/Localizer.h"
#include "meta/landing/LandingScreenManagementConfig.h"
#include "shared/bundles/AssetBundleManager.h"
#include "shared/bundles/ContentBundle.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/sound/AudioBundleService.h"

namespace game::events {
namespace {

using bundles::BundleState;
using ui::Localizer;

constexpr float BUNDLE_READY_POLL_INTERVAL = 1;          // Seconds.
constexpr double LEAST_DELAY_OF_END_NOTIFICATION = 600;  // Seconds.

// Request and Cancel both derive the number from the event's id, so a cancellation carries the
// same number as the reminder it is meant for.
int InternalIdOf(const Event& ev) {
    data::FNVHash32 hash;
    hash.InputString(ev.Id());
    return static_cast<int>(hash.Value);
}

std::string KeyOr(const std::string& customKey, const char* defaultKey) {
    return !customKey.empty() && Localizer::HasLocalization(customKey) ? customKey : defaultKey;
}

void InstallEventPreparation(Container& c) {
    c.Single<EventAssetBundleManager>();
    c.Single<EventNotificationScheduler>();
}

INSTALLER("App", InstallEventPreparation);
START_UP(43, EventAssetBundleManager);

}  // namespace

// --- bundles

void EventAssetBundleManager::BeforeReset() {
    // Cancelling comes first, so that the polling of the old session is told to stop before the
    // sets it writes to are emptied.
    m_bundleInitCts.Cancel();
    for (auto names : {&m_preparedBundles, &m_registeredBundles, &m_failedBundles}) names->clear();
    m_audioBundleService->OnBeforeReset();
}

void EventAssetBundleManager::Reset() {
    m_bundleInitCts = {};
    m_isInit = false;
}

// The list is searched by configuration name, not by event id. A listed priority of 5 with a live
// boost of 10 gives 15 once the event has started, and 5 before.
int EventAssetBundleManager::CalculateEffectivePriority(const Event& ev, int64_t serverUtcTime) {
    auto& section = m_landingScreenManagementConfig->Data();
    auto& listed = section.AssetBundleDownloadPriority;
    auto entry = std::ranges::find(listed, ev.configuration, &assets::AssetBundleDownloadPriorityData::EventName);
    int priority = entry == listed.end() ? section.AssetBundlePriorityDefault : entry->Priority;
    return priority + (ev.HasEventStarted(serverUtcTime) ? section.AssetBundlePriorityLiveBoost : 0);
}

Task<> EventAssetBundleManager::PrepareAllEventBundlesAsync(EventList events, int64_t serverUtcTime, CancelToken ct) {
    auto either = CancelSource::Linked({ct, m_bundleInitCts.Token()});
    // std::greater puts the highest priority first. For priorities 15, 5 and 15, the two events
    // with 15 load together and the third begins when both have ended. A failed load is an
    // ordinary result and does not hold up the next group.
    std::map<int, EventList, std::greater<>> groups;
    for (auto& ev : events)
        if (!ev->assetBundle.empty()) groups[CalculateEffectivePriority(*ev, serverUtcTime)].push_back(ev);
    for (auto& [priority, group] : groups) {
        either.Token().ThrowIfCancelled();
        std::vector<Task<BundleState>> loading;
        for (auto& ev : group) loading.push_back(PrepareAssetsAsync(ev, either.Token()));
        co_await WhenAll(std::move(loading));
    }
}

// The event is taken by value because `name` refers into it and is used across the wait.
Task<BundleState> EventAssetBundleManager::PrepareAssetsAsync(Ref<Event> ev, CancelToken ct) {
    auto& name = ev->assetBundle;
    if (name.empty()) co_return BundleState::Ready;
    // A bundle is loaded once for all events that share it. A second event gets Ready or Loading
    // at once and does not wait for the load in progress.
    if (!m_preparedBundles.insert(name).second)
        co_return m_assetBundleManager->IsAssetBundleReady(name) ? BundleState::Ready : BundleState::Loading;

    CompletionSource<BundleState> loaded;
    auto either = CancelSource::Linked({ct, m_bundleInitCts.Token()});
    either.Token().OnCancel([loaded] { loaded.TrySetCancelled(); });
    Load(name, [loaded](BundleState state) { loaded.TrySetResult(state); });
    // The polling listens to the manager's own token alone, so a caller that cancels ends its wait
    // but not the registration of the configurations; a reset ends both.
    WaitForEventBundleInitializationAsync(name, m_bundleInitCts.Token()).Forget();
    // Additional bundles load without a callback, so the returned state speaks for the main bundle
    // alone.
    for (auto& additional : ev->AdditionalAssetBundles())
        if (!additional.empty() && m_preparedBundles.insert(additional).second) Load(additional, {});
    co_return co_await loaded.Task();
}

void EventAssetBundleManager::Load(const std::string& bundleName, Action<BundleState> onDone) {
    // Holding `self` keeps the manager alive until the loader calls back, and a failure is noted
    // even if nobody passed onDone.
    auto note = [self = Ref(this), bundleName, onDone](BundleState state) {
        if (state == BundleState::Failed) self->m_failedBundles.insert(bundleName);
        if (onDone) onDone(state);
    };
    m_assetBundleManager->LoadAssetBundle(bundleName, note, /*forceUpdate=*/true);
}

Task<> EventAssetBundleManager::WaitForEventBundleInitializationAsync(std::string bundleName, CancelToken ct) {
    while (!m_assetBundleManager->IsAssetBundleReady(bundleName)) co_await DelayReal(BUNDLE_READY_POLL_INTERVAL, ct);
    // The name is noted before the contents are checked, so a bundle without configurations no
    // longer counts as still loading.
    m_registeredBundles.insert(bundleName);
    auto loaded = m_assetBundleManager->LoadAssetBundle(bundleName);
    auto bundle = loaded ? loaded->AssetBundle() : nullptr;
    if (!bundle) co_return LogError("[EventAssetBundleManager] Asset bundle " + bundleName + " could not be loaded");
    auto configs = bundle->LoadAllAssets<EventConfiguration>();
    if (configs.empty())
        co_return LogError("[EventAssetBundleManager] Event configurations not found from bundle " + bundleName);
    bool isAnyNew = false;
    for (auto& config : configs) {
        auto audio = config->RadioModule ? std::nullopt : std::optional(config->AudioBundlesToLoad);
        m_audioBundleService->RegisterAndLoadRemoteBundles(bundle, audio, config->RadioModule);
        // The |= calls SetConfiguration for each configuration; a short-circuiting || would skip
        // the rest after the first new one.
        isAnyNew |= m_configurations->SetConfiguration(config, bundleName);
    }
    if (isAnyNew) Signals::Send<RefreshEventBadgesEvent>();
}

bool EventAssetBundleManager::IsAssetBundleReady(const Event& ev) {
    auto isReady = [&](const std::string& name) {
        return name.empty() || m_assetBundleManager->IsAssetBundleReady(name);
    };
    return ev.assetBundle.empty() ||
           (isReady(ev.assetBundle) && std::ranges::all_of(ev.AdditionalAssetBundles(), isReady));
}

bool EventAssetBundleManager::IsStillLoading(const Event& ev) {
    auto isComing = [&](const std::string& name) {
        return !name.empty() && !m_assetBundleManager->IsAssetBundleReady(name) && !m_failedBundles.contains(name);
    };
    // Without a main bundle, or after it has failed, nothing more is expected. Otherwise the main
    // bundle counts as loading until it is registered, which can be up to one polling interval
    // after it is ready.
    if (ev.assetBundle.empty() || m_failedBundles.contains(ev.assetBundle)) return false;
    return !m_registeredBundles.contains(ev.assetBundle) || std::ranges::any_of(ev.AdditionalAssetBundles(), isComing);
}

// --- reminders

void EventNotificationScheduler::UpdateNotifications(const EventList& events) {
    for (auto& ev : events) {
        Guarded("the reminders of an event", [&] {
            // Request uses the configuration without a null check, so an event that has none must
            // stop here. The return leaves the lambda, and the loop goes on with the next event.
            if (!ev->notificationConfiguration || !m_eventManager->GetConfiguration(ev)) return;
            UpdateEventEndingNotification(ev);
            UpdateEventStartNotification(ev);
            m_eventManager->RulesOf(*ev).UpdateNotifications(ev);
        });
    }
}

void EventNotificationScheduler::UpdateEventEndingNotification(const Ref<Event>& ev) {
    auto& settings = *ev->notificationConfiguration;
    // With 5 hours left and a reminder 2 hours before the end, the delay is 3 hours. With 2 hours
    // and 5 minutes left it is 300 seconds, below the least delay of 600, so the reminder is
    // cancelled instead. A negative hour setting or a negative time left changes nothing.
    double left = m_eventManager->GetTimeLeft(ev), delay = left - settings.hoursBeforeEndNotification * InSeconds(HOUR);
    if (!settings.sendEndNotifications || settings.hoursBeforeEndNotification < 0 || left < 0) return;
    if (!m_eventManager->HasEventInfoBeenShown(ev)) return;
    if (delay <= LEAST_DELAY_OF_END_NOTIFICATION) return Cancel(*ev, EventEndNotificationId);
    Request(ev, EventEndNotificationId,
            KeyOr(settings.endNotificationLocalizationTitle, "NOTIFICATIONS/EventEndNotificationTitle"),
            KeyOr(settings.endNotificationLocalization, "NOTIFICATIONS/EventEndingNotification"), Time::Utc() + delay);
}

void EventNotificationScheduler::UpdateEventStartNotification(const Ref<Event>& ev) {
    auto& settings = *ev->notificationConfiguration;
    // The start reminder is requested until warm-up begins: with a warm-up of 3600 seconds, an
    // event starting in 3000 gets no new request.
    if (!settings.sendStartNotifications || m_eventManager->GetTimeUntilStart(*ev) < ev->warmUpTimeSeconds) return;
    // The start is kept in milliseconds and the delivery time in seconds, hence the division by
    // 1000.
    Request(ev, EventStartNotificationId,
            KeyOr(settings.startNotificationLocalizationTitle, "NOTIFICATIONS/EventStartNotificationTitle"),
            KeyOr(settings.startNotificationLocalization, "NOTIFICATIONS/EventStartingNotification"),
            static_cast<double>(ev->start) / 1000);
}

void EventNotificationScheduler::Request(const Ref<Event>& ev, const std::string& notificationId,
                                         const std::string& titleKey, const std::string& messageKey,
                                         double deliveryTime) {
    auto nameKey = m_eventManager->GetConfiguration(ev)->GetEventNameLocalization();
    Localizer::Arguments name{{"EventName", nameKey.Empty() ? "" : Localizer::Localize(nameKey.Value)}};
    Signals::Send(contracts::NotificationRequestEvent{.NotificationId = notificationId,
                                                      .TitleOverride = Localizer::Localize(titleKey, name),
                                                      .MessageOverride = Localizer::Localize(messageKey, name),
                                                      .InternalIdOverride = InternalIdOf(*ev),
                                                      .DeliveryTime = deliveryTime});
}

void EventNotificationScheduler::Cancel(const Event& ev, const std::string& notificationId) {
    Signals::Send(contracts::NotificationCancelEvent{notificationId, InternalIdOf(ev)});
}

}  // namespace game::events
