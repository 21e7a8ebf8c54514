/*
 * Connects the game to Firebase through two bridges, one for crash reports and one for analytics,
 * each with its own started flag. While a flag is false, log lines, keys and events for that side
 * are dropped, not queued. A login with consent, or the device setting that forces it, resolves
 * the library's dependencies and then sets both flags. The crash side can also be started alone,
 * which leaves analytics off.
 */
#include "platform/crashes/FirebaseServices.h"

#include "engine/core/Game.h"
#include "engine/files/Crypto.h"
#include "engine/files/DeviceSettings.h"
#include "engine/files/Encoding.h"
#include "engine/scene/Scene.h"
#include "framework/signals/Reactive.h"
#include "platform/attribution/AttributionSignals.h"
#include "platform/crashes/IFirebase.h"
#include "shared/analytics/Crashlytics.h"
#include "shared/contracts/IHardwareEventsObservable.h"

namespace game::crashes {

using attribution::SingularAdImpression;
using attribution::SingularEventSent;

static Task<bool> ResolveDependenciesAsync(Ref<IFirebase> firebase) {
    // This test comes first because the library's other calls are allowed only when it is
    // available. A device without it ends here, with no error in the log.
    if (!firebase->IsAvailable()) co_return false;
    auto status = co_await firebase->CheckDependenciesAsync();
    if (status == DependencyStatus::Available) co_return true;
    LogError("Could not resolve all Firebase dependencies: " + ToString(status));
    co_return false;
}

// The empty id is kept apart because MD5 gives a real digest even for empty text, which would look
// like a player's.
std::string GetUserHash(const std::string& userId) { return userId.empty() ? "" : ToUpperHex(Crypto::Md5(userId)); }

// Connects the listeners at once, although the library may start much later or not at all. The
// handlers test the flag themselves.
void CrashlyticsIntegration::Initialize() {
    // A Ref belongs to the main thread. The plain pointer is safe, because Dispose ends the listener first.
    m_logListener.emplace([this, firebase = m_firebase.Get()](LogLevel level, const std::string& line) {
        if (m_isFirebaseInitialized && level >= LogLevel::Error) firebase->LogHandledException(line);
    });
    Signals::Connect<SceneLoaded>(this, &CrashlyticsIntegration::OnSceneLoaded);
    m_pauseSubscription =
        m_hardwareEvents->OnAppPause()->Subscribe({this, &CrashlyticsIntegration::OnApplicationPause});
}

void CrashlyticsIntegration::Dispose() {
    m_logListener.reset();
    Signals::Disconnect<SceneLoaded>(this, &CrashlyticsIntegration::OnSceneLoaded);
    // The subscription is null if Initialize has not run.
    if (m_pauseSubscription) m_pauseSubscription->Dispose();
}

void CrashlyticsIntegration::Initialize(Action<> onComplete) { InitializeAsync(std::move(onComplete)).Forget(); }

// The callback means that the attempt is over, not that it worked: it also runs after a failure,
// and at once when another attempt is still waiting. Callers should read IsFirebaseInitialized for
// the result.
Task<> CrashlyticsIntegration::InitializeAsync(Action<> onComplete) {
    if (!m_isFirebaseInitialized && !m_isInitializing) {
        // Keeps a second call from starting another check during the wait. It is cleared after a
        // failure too, so a later call can try again.
        m_isInitializing = true;
        if (co_await ResolveDependenciesAsync(m_firebase)) SetFirebaseInitialized();
        m_isInitializing = false;
    }
    if (onComplete) onComplete();
}

void CrashlyticsIntegration::SetUserId(const std::string& userId) {
    if (m_isFirebaseInitialized) m_firebase->SetCrashUserId(GetUserHash(userId));
}

void CrashlyticsIntegration::SetCustomKey(const std::string& key, const std::string& value) {
    if (m_isFirebaseInitialized) m_firebase->SetCustomKey(key, value);
}

void CrashlyticsIntegration::Log(const std::string& breadcrumb) {
    if (m_isFirebaseInitialized) m_firebase->AddBreadcrumb(breadcrumb);
}

void CrashlyticsIntegration::OnSceneLoaded(const SceneLoaded& loaded) { SetCustomKey("Scene", loaded.scene->Name()); }

void CrashlyticsIntegration::OnApplicationPause(bool paused) {
    // Collection stops while the game is in the background and resumes when it returns.
    if (m_isFirebaseInitialized) m_firebase->SetCrashCollectionEnabled(!paused);
}

bool CorvaneFirebaseServices::ForceEnable() { return DeviceSettings::GetInt(FIREBASE_FORCE_ENABLE) == 1; }

void CorvaneFirebaseServices::SetForceEnable(bool force) { DeviceSettings::SetInt(FIREBASE_FORCE_ENABLE, force); }

bool CorvaneFirebaseServices::WasDisabled() { return DeviceSettings::GetInt(FIREBASE_WAS_DISABLED) == 1; }

// Can be called at each login. Once the library runs, only the user ids change and hasConsent is
// no longer read.
void CorvaneFirebaseServices::InitialiseFirebase(bool hasConsent, const std::string& userId) {
    if (m_firebaseInitialized) return SetUserIds(userId);
    // Connects once for this object, because a second connection would log the same event twice.
    // Events that arrive before the start are dropped by the handlers.
    if (!std::exchange(m_isConnected, true)) {
        Signals::Connect<SingularEventSent>(this, &CorvaneFirebaseServices::OnSingularEventSent);
        Signals::Connect<SingularAdImpression>(this, &CorvaneFirebaseServices::OnSingularAdImpression);
    }
    // Leaves a mark on the device that the start was withheld. The next permitted start clears it.
    if (!hasConsent && !ForceEnable()) return DeviceSettings::SetInt(FIREBASE_WAS_DISABLED, 1);
    if (WasDisabled()) DeviceSettings::SetInt(FIREBASE_WAS_DISABLED, 0);
    InitialiseFirebaseAndroid(userId).Forget();
}

// The id is taken by value because the coroutine outlives the caller's string.
Task<> CorvaneFirebaseServices::InitialiseFirebaseAndroid(std::string userId) {
    // The wait may outlast this object, so it is tested again before its members are used.
    if (!co_await ResolveDependenciesAsync(m_firebase) || !Ref<Object>(this)) co_return;
    m_firebase->SetAnalyticsCollectionEnabled(true);
    m_firebaseInitialized = true;
    // The crash bridge ignores ids and keys until its flag is set, so this must come before the
    // two calls below.
    m_crashlytics->SetFirebaseInitialized();
    SetUserIds(userId);
    m_crashlyticsKeys->SetCustomKeys(/*levelName=*/"", /*levelVersion=*/"", /*levelTag=*/"");
}

void CorvaneFirebaseServices::SetUserIds(const std::string& userId) {
    m_crashlyticsKeys->SetUserId(userId);
    // Analytics expects a hash, while CrashlyticsIntegration::SetUserId does its own hashing of a
    // plain id.
    m_firebase->SetAnalyticsUserId(GetUserHash(userId));
}

void CorvaneFirebaseServices::SendEvent(const std::string& name) {
    if (!m_firebaseInitialized) return;
    Json parameters;
    // The name becomes the parameter's key under one shared event, so "login" is logged as
    // custom_event with login = 1.
    parameters.Set(name, 1);
    m_firebase->LogEvent("custom_event", parameters);
}

void CorvaneFirebaseServices::OnSingularEventSent(const SingularEventSent& ev) { SendEvent(ev.EventName); }

void CorvaneFirebaseServices::OnSingularAdImpression(const SingularAdImpression& ev) {
    if (!m_firebaseInitialized) return;
    Json parameters;
    parameters.Set("ad_platform", ev.NetworkName);
    parameters.Set("ad_source", ev.AdType);
    parameters.Set("ad_format", ev.EcpmSource);
    parameters.Set("ad_unit_name", ev.Placement);
    // Ecpm is the revenue for a thousand impressions and this event reports one, so 5.0 is sent as
    // 0.005.
    parameters.Set("value", ev.Ecpm / 1000);
    parameters.Set("currency", "USD");
    m_firebase->LogEvent("ad_impression", parameters);
}

static void InstallFirebaseServices(Container& c) {
    // Registered under both types, because CorvaneFirebaseServices needs the class itself to set
    // its flag, which the interface does not offer.
    c.Single<CrashlyticsIntegration, contracts::ICrashlyticsIntegration>();
    c.Single<CorvaneFirebaseServices>();
}

INSTALLER("App", InstallFirebaseServices);

}  // namespace game::crashes
