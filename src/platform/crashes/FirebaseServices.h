// The bridges to crash reporting and its analytics. Both stay silent until the player has consented.
#pragma once
#include <atomic>
#include <optional>

#include "engine/core/Container.h"
#include "engine/core/Task.h"
#include "shared/Forward.h"
#include "shared/contracts/IAnalyticsSources.h"

namespace game::attribution {
struct SingularAdImpression;
struct SingularEventSent;
}  // namespace game::attribution

namespace game::crashes {

class IFirebase;

// Returns the MD5 digest in upper-case hexadecimal digits, or "" for an empty id.
std::string GetUserHash(const std::string& userId);

// Reports every error in the log as a handled exception, together with the scene and other custom keys.
class CrashlyticsIntegration : public Object,
                               public IInitialize,
                               public IDisposable,
                               public contracts::ICrashlyticsIntegration {
public:
    void Initialize() override;
    void Dispose() override;

    bool IsFirebaseInitialized() const { return m_isFirebaseInitialized; }

    void SetFirebaseInitialized() { m_isFirebaseInitialized = true; }

    // Switches crash reporting on by itself, without analytics.
    void Initialize(Action<> onComplete);

    void SetUserId(const std::string& userId) override;
    void SetCustomKey(const std::string& key, const std::string& value) override;
    void Log(const std::string& breadcrumb);

private:
    Task<> InitializeAsync(Action<> onComplete);
    void OnSceneLoaded(const SceneLoaded& loaded);
    void OnApplicationPause(bool paused);

    Inject<IFirebase> m_firebase;
    Inject<contracts::IHardwareEventsObservable> m_hardwareEvents;
    std::atomic<bool> m_isFirebaseInitialized = false;  // The log listener reads it on any thread.
    bool m_isInitializing = false;
    std::optional<LogListener> m_logListener;
    Ref<IDisposable> m_pauseSubscription;
};

// Starts the library after a login, and passes attribution events and advertising revenue on to its analytics.
class CorvaneFirebaseServices : public Object {
public:
    static constexpr const char* FIREBASE_FORCE_ENABLE = "FirebaseForceEnable";
    static constexpr const char* FIREBASE_WAS_DISABLED = "FirebaseWasDisabled";

    static bool ForceEnable();  // This device setting starts the library without a consent.
    static void SetForceEnable(bool force);
    static bool WasDisabled();

    void InitialiseFirebase(bool hasConsent, const std::string& userId);
    void SendEvent(const std::string& name);

private:
    Task<> InitialiseFirebaseAndroid(std::string userId);
    void SetUserIds(const std::string& userId);
    void OnSingularEventSent(const attribution::SingularEventSent& ev);
    void OnSingularAdImpression(const attribution::SingularAdImpression& ev);

    Inject<IFirebase> m_firebase;
    Inject<CrashlyticsIntegration> m_crashlytics;
    Inject<analytics::CrashlyticsKeys> m_crashlyticsKeys;
    bool m_firebaseInitialized = false, m_isConnected = false;
};

}  // namespace game::crashes
