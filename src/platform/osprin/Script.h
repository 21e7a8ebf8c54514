// A test chooses the SDK's answers here. The defaults are what a player on a desktop gets, and every start of the game
// begins with them.
//   osprin::Script::Current().Fail("identity/restore", osprin::Session::ErrorCode::ErrorBanned);
//   osprin::Script::Current().purchase = osprin::Script::Purchase::Canceled;
#pragma once
#include "platform/osprin/Consents.h"

namespace game::osprin {

struct Script {
    // Pending is approved, and Late is credited, after lateSeconds. Refused begins like Pending and never ends, because
    // the store does not report a refusal. Lost is an error without purchase information.
    ENUM_MEMBER(Purchase, Succeeded, Failed, Canceled, Pending, Refused, Late, Lost)
    enum class Advert { Plays, ClosedEarly, FailsToShow, Unavailable };

    static Script& Current();

    // Makes the next calls of an operation fail with one of its service's error codes. The operations are
    //   "identity/register", "identity/restore", "identity/login", "identity/find", "identity/link", "identity/unlink",
    //   "configuration", "store/catalog", "messages/" + "feeds", "sync", "get", "read", "claim" or "report",
    //   "GetConsents", "UpdateAnswers", "TosDialog.Initialize", "TosDialog.Show", "ErasureDialog.Initialize",
    //   "ErasureDialog.Show", "RegisterDevice", "UnregisterDevice", "NotificationClicked", "LoadMetadata",
    //   "LoadAssets", "RemoveObsoleteAssets" and "GameLogs.Post".
    template <class Code> void Fail(const std::string& operation, Code code, int times = 1) {
        m_failures[operation] = {static_cast<int>(code), times};
    }

    int Calls(const std::string& operation) { return m_calls[operation]; }

    // The SDK calls this for each operation. It returns the code to fail with, which is 0 for no failure.
    template <class Code> Code Begin(const std::string& operation) { return static_cast<Code>(TakeCode(operation)); }

    std::vector<Consent> consents;  // What the player is asked. Stored answers are laid over these.
    TosDialog::TosState tosState = TosDialog::TosState::TosStateAccepted;
    bool acceptsTos = true, isErasureScheduled = false;

    bool hasTracking = false;
    TrackingAuthorization::Status trackingStatus = TrackingAuthorization::Status::Authorized;
    TrackingAuthorization::Status trackingAnswer = TrackingAuthorization::Status::Authorized;

    bool allowsSecondLogin = false;  // A session that already has a player accepts a login with a network.
    Properties networkUserIds;       // The user id that a network gives for a credential.
    std::optional<std::string> storefrontCountry, deferredDeeplink;
    Properties remoteConfiguration;
    Properties publishedAssets;  // The bytes of each remote asset, by name.

    Purchase purchase = Purchase::Succeeded;
    float purchaseSeconds = 0.6f, lateSeconds = 5;
    Advert advert = Advert::Plays;
    bool hasNewsFeed = false;  // With one, its popup follows every level that the player leaves.

    Actions<const std::string&, const contracts::Parameters&> onAnalyticsEvent;

private:
    struct Failure {
        int code = 0, times = 0;
    };

    int TakeCode(const std::string& operation);

    std::map<std::string, Failure> m_failures;
    std::map<std::string, int> m_calls;
};

}  // namespace game::osprin
