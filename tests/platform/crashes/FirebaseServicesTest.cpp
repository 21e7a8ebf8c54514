/*
 * Checks what the Firebase service passes on before consent, after it and when the libraries are
 * missing. The fake keeps all calls in one list, so the order between analytics and crash reports
 * is tested as well. MakeNoise causes the same warning, error, event and pause each time, and the
 * tests compare what gets through.
 */
#include "platform/crashes/FirebaseServices.h"

#include "platform/PhoneFakes.h"
#include "platform/attribution/AttributionSignals.h"
#include "platform/crashes/IFirebase.h"
#include "shared/analytics/Crashlytics.h"

namespace game::crashes {
namespace {

struct FakeFirebase : CallLog, IFirebase {
    using Text = const std::string&;
    DependencyStatus status = DependencyStatus::Available;

    bool IsAvailable() override { return true; }

    // The answer is ready at once, so the tests can look at the calls directly after
    // InitialiseFirebase.
    Task<DependencyStatus> CheckDependenciesAsync() override { return FromResult(status); }

    void SetAnalyticsCollectionEnabled(bool) override { calls.push_back("analytics on"); }

    void SetAnalyticsUserId(Text id) override { calls.push_back("analytics user " + id); }

    void LogEvent(Text name, const Json& parameters) override { calls.push_back(name + parameters.Write()); }

    void SetCrashCollectionEnabled(bool on) override { calls.push_back(on ? "crashes on" : "crashes off"); }

    void SetCrashUserId(Text id) override { calls.push_back("crash user " + id); }

    void SetCustomKey(Text key, Text value) override { calls.push_back(key + "=" + value); }

    // Leaves no trace, so the expected lists in these tests say nothing about breadcrumbs.
    void AddBreadcrumb(Text) override {}

    void LogHandledException(Text message) override { calls.push_back("report " + message); }
};

class FirebaseServicesTest : public PhoneTest {
protected:
    void SetUp() override {
        // The hardware events and the fake have to be given before the services that use them are
        // made. Start comes last, when all of them are registered.
        PhoneTest::SetUp();
        m_firebase = Give<FakeFirebase, IFirebase>();
        Make<CrashlyticsIntegration, contracts::ICrashlyticsIntegration>();
        Make<analytics::CrashlyticsKeys>();
        m_services = Make<CorvaneFirebaseServices>();
        Scenes::Services()->Start();
    }

    void MakeNoise() {
        LogWarning("A warning.");
        LogError("An error.");
        // Tells the test that the error was meant, so that it does not count as a failure.
        ExpectError("An error.");
        Signals::Send(attribution::SingularEventSent{"is_payer"});
        m_hardware->pause.Invoke(true);
    }

    Ref<FakeFirebase> m_firebase;
    Ref<CorvaneFirebaseServices> m_services;
};

TEST_F(FirebaseServicesTest, NothingIsSentBeforeTheConsentAndEverythingOnceAfterIt) {
    m_services->InitialiseFirebase(/*hasConsent=*/false, "abc");
    // A repeated refusal must change nothing, and the noise after it must not be kept for later:
    // the list after the consent holds set-up calls alone.
    m_services->InitialiseFirebase(/*hasConsent=*/false, "abc");
    MakeNoise();
    EXPECT_EQ(m_firebase->Take(), Lines());
    EXPECT_TRUE(CorvaneFirebaseServices::WasDisabled());

    m_services->InitialiseFirebase(/*hasConsent=*/true, "abc");
    // The user is named by a hash of the id in capital hex digits. The plain "abc" is in none of
    // the expected calls.
    const std::string hash = "900150983CD24FB0D6963F7D28E17F72";
    EXPECT_EQ(m_firebase->Take(),
              (Lines{"analytics on", "crash user " + hash, "analytics user " + hash, "Environment=Production"}));
    EXPECT_FALSE(CorvaneFirebaseServices::WasDisabled());
    MakeNoise();
    // The error becomes a report and the signal a custom event, while the warning gives no call.
    // The pause comes last and switches the crash collection off.
    EXPECT_EQ(m_firebase->Take(), (Lines{"report An error.", R"(custom_event{"is_payer":1})", "crashes off"}));

    // The value is divided by a thousand: 2.5 becomes 0.0025 dollars.
    Signals::Send(attribution::SingularAdImpression{"chest", "video", "network", "bid", 2.5});
    EXPECT_EQ(m_firebase->Take(),
              Lines{R"(ad_impression{"ad_platform":"network","ad_source":"video","ad_format":"bid",)"
                    R"("ad_unit_name":"chest","value":0.0025,"currency":"USD"})"});
}

TEST_F(FirebaseServicesTest, MissingDependenciesLeaveItOffEvenWhenItIsForced) {
    // Forcing stands in for the missing consent but not for the dependencies, so nothing is sent
    // here either.
    CorvaneFirebaseServices::SetForceEnable(true);
    m_firebase->status = DependencyStatus::Unavailable;
    m_services->InitialiseFirebase(/*hasConsent=*/false, "abc");
    ExpectError("Could not resolve all Firebase dependencies: Unavailable");
    MakeNoise();
    EXPECT_EQ(m_firebase->Take(), Lines());
}

}  // namespace
}  // namespace game::crashes
