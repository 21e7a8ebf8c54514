// Fakes of the phone's libraries. Each writes down the calls that it gets, and answers when the test says so.
#pragma once
#include "framework/signals/Reactive.h"
#include "platform/social/SignInClients.h"
#include "platform/support/ISupportDesk.h"
#include "shared/FakeOsprinServices.h"
#include "shared/Fakes.h"
#include "shared/contracts/IHardwareEventsObservable.h"
#include "shared/parameters/GameParametersBase.h"

namespace game {

using Lines = std::vector<std::string>;

struct CallLog : Object {
    Lines calls;

    // Hands over the calls recorded since the last Take and leaves an empty list, so that each
    // expectation sees just what its own step caused.
    Lines Take() { return std::exchange(calls, {}); }
};

// The test plays the phone here: it invokes one of these events, for example pause.Invoke(true),
// and whoever subscribed through the matching observable hears it.
struct FakeHardwareEvents : Object, contracts::IHardwareEventsObservable {
    signals::ReactiveActionEvent<> back, quit;
    signals::ReactiveActionEvent<bool> pause, focus;

    Ref<signals::IObservableFromEvent<>> OnBackButtonClick() override { return back.AsObservable(); }

    Ref<signals::IObservableFromEvent<bool>> OnAppPause() override { return pause.AsObservable(); }

    Ref<signals::IObservableFromEvent<bool>> OnAppFocus() override { return focus.AsObservable(); }

    Ref<signals::IObservableFromEvent<>> OnAppQuit() override { return quit.AsObservable(); }
};

struct FakeFacebook : CallLog, social::IFacebookClient {
    // Nothing in the fake turns these flags on. A test sets them directly, and LogOut clears
    // isLoggedIn.
    bool isInitialized = false, isLoggedIn = false;
    std::string userId = "fb-1", accessToken = "fb-token";
    Action<> onInitialized, onLogin;
    Action<bool> onGameShown;
    GraphResult graph;

    bool IsAvailable() override { return true; }

    bool IsInitialized() override { return isInitialized; }

    // Keeps the callbacks and runs neither, so the client stays uninitialised until the test sets
    // isInitialized or runs onInitialized itself.
    void Init(Action<> initialized, Action<bool> gameShown) override {
        onInitialized = initialized;
        onGameShown = gameShown;
    }

    void ActivateApp() override { calls.push_back("activate"); }

    void SetDataProcessingOptions(const Lines& options) override {
        // Writes down the first option alone. An empty list gets a text of its own, so that
        // lifting a limit can be told from setting one such as "LDU".
        calls.push_back(options.empty() ? "no options" : options[0]);
    }

    bool IsLoggedIn() override { return isLoggedIn; }

    void LogInWithReadPermissions(const Lines& permissions, Action<> onResult) override {
        // Needs at least one permission: at(0) throws on an empty list.
        calls.push_back("login " + permissions.at(0));
        onLogin = onResult;
    }

    void LogOut() override { isLoggedIn = false; }

    std::string UserId() override { return userId; }

    std::string AccessToken() override { return accessToken; }

    // Answers before it returns, with whatever the test put in graph. The query plays no part in
    // the answer.
    void GraphGet(const std::string&, Action<const GraphResult&> onResult) override { onResult(graph); }
};

struct FakeSupportDesk : CallLog, support::ISupportDesk {
    Ref<support::ISupportDeskListener> listener;

    bool IsAvailable() override { return true; }

    void Install(const std::string&, const std::string&, const Json&) override { calls.push_back("install"); }

    void SetEventsListener(const Ref<support::ISupportDeskListener>& given) override { listener = given; }

    void Login(const Json& user) override { calls.push_back("login " + user.Write()); }

    void ShowFAQs(const Json& configuration) override { calls.push_back("faq " + configuration.Write()); }

    void ShowFAQSection(const std::string& id, const Json&) override { calls.push_back("section " + id); }

    void RegisterPushToken(const std::string& token) override { calls.push_back("token " + token); }

    void HandlePushNotification(const data::Values& data) override {
        // Keeps the alert text of the message and drops its other values.
        calls.push_back("message " + data.Get("alert").Text());
    }

    void RequestUnreadMessageCount(bool) override { calls.push_back("count"); }
};

// A test of one service, with the few others that nearly all of them need.
class PhoneTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        auto parameters = Give<parameters::GameParametersBase>();
        parameters->SetData(m_parameters);
        m_prefs = Give<MemoryPrefs, contracts::IUserPrefs>();
        m_hardware = Give<FakeHardwareEvents, contracts::IHardwareEventsObservable>();
    }

    // Registers a new fake under its own type and under the given contracts, then returns it for
    // the test to steer. Call it before making a service that depends on the fake.
    template <class T, class... Contracts> static Ref<T> Give() {
        auto fake = New<T>();
        Scenes::Services()->Instance<T, Contracts...>(fake);
        return fake;
    }

    // Registers the real service and resolves it at once, so its dependencies must already have
    // been given.
    template <class T, class... Contracts> static Ref<T> Make() {
        Scenes::Services()->Single<T, Contracts...>();
        return Scenes::Services()->Resolve<T>();
    }

    // Counts from the present clock, so that steps add up: one day and then two days leave the
    // clock three days ahead.
    static void LetSecondsPass(double seconds) { Time::UseGivenClock(Time::Utc() + seconds); }

    Ref<parameters::GameParameterData> m_parameters = New<parameters::GameParameterData>();
    Ref<MemoryPrefs> m_prefs;
    Ref<FakeHardwareEvents> m_hardware;
};

}  // namespace game
