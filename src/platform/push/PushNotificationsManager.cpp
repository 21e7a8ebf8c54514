/*
 * Register checks that push messages are wanted, possible and permitted, and then hands three
 * callbacks to Notifications. The token callback creates the m_push object for the current session
 * and registers or unregisters the device with it. Incoming payloads are parsed as JSON and go
 * either to the helpshift manager or, if tapped, to m_push as a click on a campaign. A click can
 * thus be reported only after a token has arrived while a session existed.
 */
#include "platform/push/PushNotificationsManager.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "framework/data/JsonHelper.h"
#include "framework/runtime/StartUp.h"
#include "platform/osprin/Consents.h"
#include "platform/osprin/Session.h"
#include "platform/sdk/FeatureEligibilityHelper.h"
#include "shared/contracts/IPlatformServices.h"

namespace game::push {

// The returned callback keeps only the pointer, so request must outlive the network call; the
// string literals passed here do.
static osprin::PushNotifications::ErrorCallback LogFailureOf(const char* request) {
    return [request](int code, const std::string& message) {
        LogError(fmt::format("[PushNotifications] {} error, code={}, message={}", request, code, message));
    };
}

// A member that is no text is passed on as its JSON.
static data::Values ToValues(const Json& message) {
    data::Values values;
    // Text is stored without its JSON quotes. For {"a":"x","n":5} the values are x for a and 5 for
    // n.
    for (auto& [name, value] : message.Members())
        values.Set(name, value.GetKind() == Json::Text ? std::string(value.AsText()) : value.Write());
    return values;
}

void PushNotificationsManager::Register(bool enabled) {
    // If a condition fails, nothing is registered and no error is reported. Passing false does not
    // unregister a device; that happens in OnTokenReceived.
    if (!enabled || !m_notifications->IsAvailable() || !m_gameNotificationsManager->NotificationsAllowed()) return;
    if (!sdk::FeatureEligibilityHelper::IsEligible(sdk::FeatureEligibilityValue::PushMessages)) return;
    m_notifications->Register({this, &PushNotificationsManager::OnTokenReceived},
                              {this, &PushNotificationsManager::OnNotification},
                              {this, &PushNotificationsManager::OnError});
}

void PushNotificationsManager::OnTokenReceived(const std::string& deviceToken, bool isEnabled) {
    // Without a session the token is not kept here, so a later session needs another call of this
    // method.
    auto session = m_osprinServices->Session();
    if (!session) return LogError("[PushNotifications] Session is null");
    // The object is needed even when messages are disabled, because unregistering goes through it
    // too. Each new token replaces it.
    m_push = New<osprin::PushNotifications>(session, deviceToken);
    // A disabled device returns here, so its token is not passed to the helpshift manager.
    if (!isEnabled) return m_push->UnregisterDevice([] {}, LogFailureOf("Unregister"));
    m_push->RegisterDevice([] {}, LogFailureOf("Register"));
    m_helpshiftManager->RegisterPushToken(deviceToken);
}

void PushNotificationsManager::OnNotification(const std::string& payload) {
    auto message = data::JsonHelper::DeserializeNoThrow<Json>(payload);
    // The lookups by name below expect an object, so a payload of another kind, such as an array,
    // is dropped with a warning.
    if (message.GetKind() != Json::Object) return LogWarning("[PushNotifications] A message is not a JSON object.");
    // This comes before the check for a tap: messages of this origin are handed over whether
    // tapped or not, and they need no m_push.
    if (message["origin"].AsText() == "helpshift") return m_helpshiftManager->HandlePushNotification(ToValues(message));
    // A message that merely arrived has no click to report.
    if (!message["clicked"].AsBool()) return;
    if (!m_push) return LogWarning("[PushNotifications] A message was tapped before the device had a token.");
    m_push->NotificationClicked(
        std::string(message["campaignId"].AsText()), [] {}, LogFailureOf("NotificationClicked"));
}

void PushNotificationsManager::OnError(Notifications::ErrorType errorType, const std::string& errorMessage) {
    LogError(fmt::format("[PushNotifications] Error, type={}, message={}", ToString(errorType), errorMessage));
}

static void InstallPushNotifications(Container& c) {
    c.Single<PushNotificationsManager, bases::PushNotificationsManagerBase>();
}

INSTALLER("App", InstallPushNotifications);
START_UP(21, bases::PushNotificationsManagerBase);

}  // namespace game::push
