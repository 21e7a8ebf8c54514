// The gates of the splash screen, with the real login and the server inside the game.
#include <filesystem>
#include <fstream>

#include "backend/local/LocalBackend.h"
#include "engine/app/Links.h"
#include "engine/app/Machine.h"
#include "engine/files/Files.h"
#include "engine/ui/Slider.h"
#include "framework/ui/popups/PopupHost.h"
#include "platform/PhoneJourney.h"
#include "platform/consent/AgePopups.h"
#include "platform/osprin/Script.h"
#include "platform/tcf/Consent.h"
#include "platform/tcf/ITcfLibrary.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/bases/NotificationBases.h"

namespace game {
namespace {

class StartUpJourney : public Journey {
protected:
    static void Command(const std::vector<std::string>& words) { backend::LocalBackend::Current()->Command(words); }

    void BeginAtHome() {
        Begin({.level = 3, .atHome = true});
        WaitForScene("DezeroRava");
    }

    void Configure(const std::string& members) {
        Command({"configure", "GameParameters", members});
        Restart();
    }

    static Ref<int> CountReLogins() {
        auto count = New<int>(0);
        bases::GameLoaderBase::LoaderInstance()->ReloggingWasIssuedObservable().Subscribe([count](bool) { ++*count; });
        return count;
    }

    // It waits first, because a flush would only share the answer of one that is under way.
    void Flush() {
        auto queue = Service<server::ClientOperationManager>();
        WaitUntil("the end of the send", [&] { return !queue->IsSending(); });
        queue->Flush();
    }

    void ExpectToStayOnTheSplashScreen(const std::string& popup) {
        WaitForPopup(popup);
        PressBack();
        Wait(5);
        EXPECT_TRUE(IsOpen(popup));
        EXPECT_EQ(Scenes::Active()->Name(), "Splash");
    }
};

TEST_F(StartUpJourney, ABanKeepsThePlayerOutUntilItIsLifted) {
    BeginAtHome();
    auto tag = PlayerTag();
    auto reLogins = CountReLogins();
    Command({"ban", tag, "No <b>cheating</b>, please."});
    Flush();
    Flush();
    ExpectToStayOnTheSplashScreen("PlayerBanPopup");
    EXPECT_TRUE(Shows("cheating"));
    EXPECT_EQ(*reLogins, 1);

    Command({"pardon", tag});
    Restart();
    reLogins = CountReLogins();
    WaitForScene("DezeroRava");
    Wait(5);
    EXPECT_EQ(*reLogins, 1);
    EXPECT_FALSE(IsOpen("PlayerBanPopup"));
}

TEST_F(StartUpJourney, ASuspensionHasOnePopupThatClosesOnlyWhenItIsOver) {
    BeginAtHome();
    Command({"suspend", PlayerTag(), "1", "Rude words"});
    Flush();
    Flush();
    WaitForText("Rude words");
    Wait(62);
    EXPECT_EQ(ui::PopupHost::GetVisiblePopups().back()->Owner()->Name(), "PlayerBannedPopup");
    Tap("PlayerBannedPopup/Close");
    Wait(1);
    EXPECT_FALSE(HasQuit());
    EXPECT_FALSE(IsOpen("PlayerBannedPopup"));

    Command({"suspend", PlayerTag(), "10", "Again"});
    Flush();
    Tap("PlayerBannedPopup/Close");
    EXPECT_TRUE(HasQuit());
}

TEST_F(StartUpJourney, ATooOldVersionOnlyLeadsToTheStore) {
    BeginAtHome();
    Configure(R"({ "MinVersionNumber": "99.0" })");
    Tap("ForceUpdatePopup/Confirm");
    EXPECT_EQ(Machine::OpenedUrls(), std::vector<std::string>{"https://store.example.com/plimvale"});
    ExpectToStayOnTheSplashScreen("ForceUpdatePopup");
}

TEST_F(StartUpJourney, AnOptionalUpdateIsOfferedTwiceForEachVersion) {
    BeginAtHome();
    const std::pair<std::string, bool> STARTS[] = {{"98.0", true}, {"98.0", true}, {"98.0", false}, {"99.0", true}};
    for (auto& [version, isOffered] : STARTS) {
        Configure(R"({ "SoftUpdateShowCountMax": 2, "MinVersionNumberSoft": ")" + version + "\" }");
        if (isOffered) Tap("SoftUpdatePopup/Close");
        WaitForScene("DezeroRava");
    }
}

TEST_F(StartUpJourney, AKnownPlayerAtLevelOneWaitsForTheFirstSync) {
    Begin();
    WaitForLevel(1);
    Restart();
    auto isServerGone = std::make_shared<bool>(true);
    Transport::SetFilter([isServerGone](HttpRequest request, CancelToken ct) {
        if (*isServerGone && request.url.ends_with("/login")) request.url = "http://gone.example.com";
        return Transport::SendUnfiltered(request, ct);
    });
    for (int tries = 0; tries < 2; ++tries) {
        WaitUntil("the error", [&] { return IsOpen("NetworkErrorPopup"); }, /*seconds=*/120);
        WaitForText("We can't reach the");
        Wait(2);
        EXPECT_TRUE(Shows("Loading")) << "The splash screen stays behind the popup.";
        *isServerGone = tries == 0;
        Tap("NetworkErrorPopup/Confirm");
        WaitForNoPopup();
    }
    WaitForScene("DezeroRava");
}

TEST_F(StartUpJourney, TheAgeMustBeChosenBeforeTheGameBegins) {
    BeginAtHome();
    Configure(R"({ "AgeCheckEnabled": true })");
    osprin::Script::Current().consents = {{.Id = "agecheck"}};
    Tap("AgeCheckPopup/Continue");
    ExpectToStayOnTheSplashScreen("AgeCheckPopup");
    Tap("ExitGamePopup/Confirm");
    Drag("AgeCheckPopup/Age", {250, 0});
    EXPECT_EQ(TextOf("Stage/Number"), "60+");
    Tap("AgeCheckPopup/Continue");
    WaitForScene("DezeroRava");
    EXPECT_EQ(consent::AgeCheckPopup::Age, 60);
    EXPECT_FALSE(osprin::Consents::ShouldPromptForAgeCheck());
}

TEST_F(StartUpJourney, ANewPlayerCanGiveTheAgeAndAcceptTheTermsInOnePopup) {
    Begin();
    Command({"configure", "GameParameters", R"({ "AgeCheckEnabled": true, "CombineAgeCheckWithTos": true })"});
    auto& script = osprin::Script::Current();
    script.tosState = osprin::TosDialog::TosState::TosStateNotAccepted;
    script.consents = {{.Id = "agecheck"},
                       {.Id = "tos",
                        .Sections = {{.Id = "body-embedded-links", .Text = "Read the {TOS} and the {PRIVACY_NOTICE}."},
                                     {.Id = "link-tos", .Text = "rules", .Url = "https://example.com/rules"}}}};
    script.Fail("UpdateAnswers", osprin::Consents::ErrorCode::NetworkError);
    for (int tries = 0; tries < 2; ++tries) {  // An acceptance that was not stored does not count.
        WaitForPopup("AgeAndTosPopup");
        WaitForText("Read the rules and the [Privacy Notice].");
        Drag("AgeAndTosPopup/Age", {40, 0});
        Tap("AgeAndTosPopup/Continue");
        Wait(1);
    }
    WaitForLevel(1);
    ExpectFinding("Combined consent update failed");
    EXPECT_FALSE(osprin::Consents::ShouldPromptForAgeCheck());
}

TEST_F(StartUpJourney, ADamagedServerFileIsReportedAndTheLevelIsKept) {
    BeginAtHome();
    auto folder = Files::UserFolder() + "/server";
    End();
    for (auto& file : std::filesystem::directory_iterator(folder)) std::ofstream(file.path()) << std::string(5000, 'x');
    Restart();
    WaitForText("could not read its data");
    Tap("TroubleMessagePopup/Confirm");
    WaitForScene("DezeroRava");
    EXPECT_EQ(NextLevel(), 3);
    EXPECT_TRUE(Service<contracts::IOsprinServices>()->IsLoggedIn());
    ExpectFinding("ErrorPlayerNotFound");
}

TEST_F(StartUpJourney, TheIntroCanComeBeforeTheFirstLevel) {
    Begin();
    Command({"configure", "GameParameters", R"({ "IntroCutsceneSagaLevel": -1 })"});
    WaitForScene("IntroVideoScene");
    Tap("Skip");
    WaitForLevel(1);
}

TEST_F(StartUpJourney, LinksAddUpToTheCriteriaOfTheConfiguration) {
    Begin();
    osprin::Script::Current().deferredDeeplink = "corvaneplimvale://open?campaign=spring&from=poster";
    WaitForLevel(1);
    Links::Activate("corvaneplimvale://open?campaign=autumn&x=");
    Json fields = Json::Parse(R"({ "deeplink_campaign": "x", "level_max": 1 })");
    Service<bases::DeeplinkManagerBase>()->AddCustomCriteria(fields);
    EXPECT_EQ(fields.Write(), R"({"deeplink_campaign":"autumn","level_max":1,"deeplink_from":"poster"})");
}

// --- The consents that only a phone asks for

struct AgreeableTcfLibrary : CallLog, tcf::ITcfLibrary {
    bool failsToShow = false;

    void SetLoggingEnabled(bool) override {}

    void Initialize(bool, Listener listener) override { listener.onSuccess(GetStatus()); }

    void ShowDialog(bool isOptionsDialog, Listener listener) override {
        calls.push_back(isOptionsDialog ? "options" : "dialog");
        if (failsToShow) return listener.onError(GetStatus(), /*error=*/77, "The dialog broke.");
        listener.onSuccess(static_cast<int>(tcf::Status::Obtained));
    }

    bool IsOptionsDialogRequired() override { return true; }

    int GetStatus() override { return static_cast<int>(tcf::Status::Required); }

    std::string GetTcfString() override { return "CAAAAABxyz"; }

    std::string GetAdditionalConsentsString() override { return ""; }

    std::string ExportBackup() override { return "{}"; }

    void ImportBackup(const std::string&) override {}
};

class ConsentGateJourney : public PhoneJourney {
protected:
    void RestartWith(const std::string& members) {
        backend::LocalBackend::Current()->Command({"configure", "GameParameters", members});
        Restart();
        Sdk().consents = {{.Id = "tcf"}};
    }
};

TEST_F(ConsentGateJourney, TheTcfDialogFollowsOnlyAnAllowedTracking) {
    using Status = osprin::TrackingAuthorization::Status;
    auto library = Give<AgreeableTcfLibrary, tcf::ITcfLibrary>();
    Begin({.level = 3, .atHome = true});
    for (auto answer : {Status::Denied, Status::Authorized}) {
        RestartWith(R"({ "TcfConsentDialogEnabled": true, "TCFSkipATTCheck": false })");
        Sdk().hasTracking = true;
        Sdk().trackingStatus = answer;
        WaitForScene("DezeroRava");
        EXPECT_EQ(library->Take(), answer == Status::Authorized ? Lines{"dialog"} : Lines{});
    }
}

TEST_F(ConsentGateJourney, AFailedDialogOfAdChoicesReleasesTheScreen) {
    auto library = Give<AgreeableTcfLibrary, tcf::ITcfLibrary>();
    Begin({.level = 3, .atHome = true});
    RestartWith(R"({ "TcfConsentDialogEnabled": false })");
    WaitForScene("DezeroRava");
    for (Wait(3); View::TopPopup(); Wait(1)) PressBack();
    library->failsToShow = true;
    Tap("Settings");
    Tap("AdChoices");
    WaitForNoPopup();
    EXPECT_EQ(library->Take(), Lines{"options"});
    ExpectFinding("The dialog broke.");
}

}  // namespace
}  // namespace game
