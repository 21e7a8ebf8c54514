// A desktop has none of the phone's libraries. Each answers "not available" here, and nothing leaves the machine.
// A build for phones replaces this one file.
#include "engine/core/Game.h"
#include "platform/crashes/IFirebase.h"
#include "platform/push/IPushAdapter.h"
#include "platform/social/SignInClients.h"
#include "platform/support/ISupportDesk.h"
#include "platform/tcf/ITcfLibrary.h"
#include "shared/contracts/IGooglePlayGames.h"

namespace game::desktop {
namespace {

using Text = const std::string&;

// Goes to the callbacks that take an error text, so their callers can log or show a reason.
constexpr const char* NOT_AVAILABLE = "It is not available on this device.";

// ResolveDependenciesAsync stops at IsAvailable, so the two Firebase bridges do not set their
// flags and the empty methods below stay unused by them.
class NoFirebase : public Object, public crashes::IFirebase {
public:
    Task<crashes::DependencyStatus> CheckDependenciesAsync() override {
        // The task is already finished, so a caller that awaits it goes straight on, and the
        // status agrees with IsAvailable.
        return FromResult(crashes::DependencyStatus::Unavailable);
    }

    bool IsAvailable() override { return false; }

    void SetAnalyticsCollectionEnabled(bool) override {}

    void SetAnalyticsUserId(Text) override {}

    void LogEvent(Text, const Json&) override {}

    void SetCrashCollectionEnabled(bool) override {}

    void SetCrashUserId(Text) override {}

    void SetCustomKey(Text, Text) override {}

    void AddBreadcrumb(Text) override {}

    void LogHandledException(Text) override {}
};

class NoPushAdapter : public Object, public push::IPushAdapter {
public:
    bool IsAvailable() override { return false; }

    // The listener hears of the failure before this call returns, so it must be ready beforehand
    // and must not be null. It is not kept, so no token or message follows.
    void Initialize(std::shared_ptr<push::IPushListener> listener) override {
        listener->OnRegistrationFailed(NOT_AVAILABLE);
    }

    void ProcessActivityExtras() override {}

    // Initialize keeps nothing, so there is nothing to release.
    void Dispose() override {}
};

// Callbacks are answered inside the call itself, so a login or a request ends at once and its
// caller does not hang.
class NoFacebook : public Object, public social::IFacebookClient {
public:
    bool IsAvailable() override { return false; }

    bool IsInitialized() override { return false; }

    // The callback only says that the attempt is over. IsInitialized stays false, so callers must
    // ask it before they use the client. The second callback is dropped.
    void Init(Action<> onInitialized, Action<bool>) override { onInitialized(); }

    void ActivateApp() override {}

    void SetDataProcessingOptions(const std::vector<std::string>&) override {}

    bool IsLoggedIn() override { return false; }

    // The callback carries no result, so the caller learns from IsLoggedIn that nobody has logged
    // in.
    void LogInWithReadPermissions(const std::vector<std::string>&, Action<> onResult) override { onResult(); }

    void LogOut() override {}

    std::string UserId() override { return ""; }

    std::string AccessToken() override { return ""; }

    // The error text fills the first field of the result and the second stays empty.
    void GraphGet(Text, Action<const GraphResult&> onResult) override { onResult({NOT_AVAILABLE, {}}); }
};

// One object stands behind both the sign-in and the games interface, so the two agree that nobody
// is signed in.
class NoGooglePlayGames : public Object, public social::IGooglePlaySignIn, public contracts::IGooglePlayGames {
public:
    bool IsAvailable() override { return false; }

    void AuthenticateSilently(Action<bool> onResult) override { onResult(false); }

    void AuthenticateManually(Action<bool> onResult) override { onResult(false); }

    std::string UserId() override { return ""; }

    std::string WebClientId() override { return ""; }

    // The caller is still answered, at once, so a sign-in that waits for the code can finish.
    void RequestServerSideAccess(bool, Action<std::string> onAuthCode) override { onAuthCode(""); }

    bool IsAuthenticated() override { return false; }

    // Achievements, steps and events are discarded, not stored for a later upload.
    void UnlockAchievement(Text) override {}

    void SetStepsAtLeast(Text, int) override {}

    void ShowAchievementsUI() override {}

    void RecordEvent(Text, const Properties&) override {}

    void UploadEvents() override {}
};

class NoSignInWithApple : public Object, public social::ISignInWithApple {
public:
    bool IsAvailable() override { return false; }

    // Only Error is set and the other fields keep their defaults, so a reader must look at Error
    // first.
    void Login(Action<const CallbackArgs&> onResult) override { onResult({.Error = NOT_AVAILABLE}); }
};

// The methods do nothing at all, and the listener is not kept.
class NoSupportDesk : public Object, public support::ISupportDesk {
public:
    bool IsAvailable() override { return false; }

    void Install(Text, Text, const Json&) override {}

    void SetEventsListener(const Ref<support::ISupportDeskListener>&) override {}

    void Login(const Json&) override {}

    void ShowFAQs(const Json&) override {}

    void ShowFAQSection(Text, const Json&) override {}

    void RegisterPushToken(Text) override {}

    void HandlePushNotification(const data::Values&) override {}

    // No count is ever reported back, so callers must not wait for one.
    void RequestUnreadMessageCount(bool) override {}
};

// No advertiser receives anything from a desktop, so no consent is required.
class NoTcfLibrary : public Object, public tcf::ITcfLibrary {
public:
    void SetLoggingEnabled(bool) override {}

    // Reports success before returning, with the status that no consent is required, so a flow
    // that waits for the library can go on.
    void Initialize(bool, Listener listener) override { listener.onSuccess(NOT_REQUIRED); }

    // No dialog can be shown, so this is an error even though the status is still NOT_REQUIRED.
    // Callers that ask IsOptionsDialogRequired first do not get here.
    void ShowDialog(bool, Listener listener) override {
        listener.onError(NOT_REQUIRED, DIALOG_NOT_AVAILABLE, NOT_AVAILABLE);
    }

    bool IsOptionsDialogRequired() override { return false; }

    // Gives the same status as the listener receives, so a caller gets one answer whichever way it
    // asks.
    int GetStatus() override { return NOT_REQUIRED; }

    std::string GetTcfString() override { return ""; }

    std::string GetAdditionalConsentsString() override { return ""; }

    std::string ExportBackup() override { return ""; }

    void ImportBackup(Text) override {}

private:
    static constexpr int NOT_REQUIRED = 1, DIALOG_NOT_AVAILABLE = 3;
};

// The game's own services still inject these interfaces on a desktop, as the crash bridges do with
// IFirebase, so each needs an object here even if it does nothing.
void InstallNoPhoneServices(Container& c) {
    c.Single<NoFirebase, crashes::IFirebase>();
    c.Single<NoPushAdapter, push::IPushAdapter>();
    c.Single<NoFacebook, social::IFacebookClient>();
    // One registration with two interfaces makes both resolve to the same object.
    c.Single<NoGooglePlayGames, social::IGooglePlaySignIn, contracts::IGooglePlayGames>();
    c.Single<NoSignInWithApple, social::ISignInWithApple>();
    c.Single<NoSupportDesk, support::ISupportDesk>();
    c.Single<NoTcfLibrary, tcf::ITcfLibrary>();
}

INSTALLER("App", InstallNoPhoneServices);

}  // namespace
}  // namespace game::desktop
