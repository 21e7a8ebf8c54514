// The consent flows, in the running game and with the SDK's answers chosen by each test.
#include "engine/app/Machine.h"
#include "platform/PhoneJourney.h"
#include "platform/consent/PlayerConsents.h"
#include "platform/consent/TrackingAuthorizationHandler.h"
#include "platform/social/SignInClients.h"

namespace game::consent {
namespace {

using Answer = contracts::ConsentAnswer;
using Placement = contracts::GdprConsentPlacement;
using Status = osprin::TrackingAuthorization::Status;
using osprin::TosDialog;

class Consents : public PhoneJourney {
protected:
    Ref<PlayerConsents> Records() const { return Service<PlayerConsents>(); }

    // Replaces what the SDK will answer and has the game read it. The short wait lets the answer
    // arrive before a test looks at the records.
    void Refresh(std::vector<osprin::Consent> consents) {
        Sdk().consents = std::move(consents);
        Records()->CheckUserConsents();
        Wait(0.1);
    }

    // Puts a record without an answer in place, chooses the popup's variant and starts the flow.
    // The caller gets the running task, so it can tap while the popup is open.
    Task<> AskForGdpr(int variant, CancelToken ct = {}) {
        // The fourth text of a section is its address. Options has one and the privacy notice has
        // none, which leaves that button dead.
        Refresh({{.Id = "personalised-ads-and-ua",
                  .Sections = {{"title", "Privacy"},
                               {"body", "May we?"},
                               {"button-accept", "Yes"},
                               {"button-decline", "No"},
                               {"button-options", "Options", "", "https://options.example"},
                               {"button-privacy", "Notice"}}}});
        Parameters().GdprConsentDialog = variant;
        return Records()->GdprConsentFlowAsync(Placement::SplashScreen, ct);
    }

    Lines GdprAnswers() const {
        return Events("gdpr_consent_closed", {"response", "response_from_options", "options_viewed"});
    }

    // The level decides whether the question is due, so it is set before the check starts.
    Task<bool> CheckTracking(int level) {
        SetNextLevel(level);
        return Service<TrackingAuthorizationHandler>()->TrackingAuthorizationCheckAsync(
            parameters::PermissionRequestPlacement::AfterLevelComplete);
    }

    // Allows two requests, at levels after 10. Calling it again also puts the system's status back
    // to undecided, as if the system had not been asked.
    void EnableTracking(bool skipCustomPopup) {
        Sdk().hasTracking = true;
        Sdk().trackingStatus = Status::NotDetermined;
        Parameters().trackingAuthorizationParameters = New<parameters::TrackingAuthorizationParameters>(
            /*maximumRequestTimes=*/2, parameters::PermissionRequestPlacement::AfterLevelComplete, /*afterLevel=*/10,
            /*showCloseButton=*/true, skipCustomPopup);
    }

    Lines TrackingAnswers() const { return Events("idfa_permission_request", {"idfa_response", "idfa_permission"}); }
};

TEST_F(Consents, ARefreshSortsTheRecordsAndLimitsDataUseWithoutAPermission) {
    auto facebook = Give<FakeFacebook, social::IFacebookClient>();
    // The fake does not do this by itself, and the game has to find the client ready to receive
    // the data options.
    facebook->isInitialized = true;
    BeginAtHome();
    // Throws away the calls made while the game started.
    facebook->Take();
    int requests = Sdk().Calls("GetConsents");
    // This check is still running when Refresh starts the next one. The two share one request,
    // which answers with the list that Refresh has just put in place, hence version 7.
    Records()->CheckUserConsents();
    Refresh({{.Id = "tos", .Version = "7"}, {.Id = "sell-personal-info"}});
    EXPECT_EQ(Sdk().Calls("GetConsents"), requests + 1) << "One refresh runs at a time.";
    EXPECT_EQ(Records()->TosConsent->Version, "7");
    // Without this failure the empty list would remove the terms, as the later refresh without
    // them does.
    Sdk().Fail("GetConsents", osprin::Consents::ErrorCode::NetworkError);
    Refresh({});
    EXPECT_TRUE(Records()->TosConsent) << "A failure keeps the records.";
    Refresh({{.Id = "sell-personal-info", .Answer = Answer::No}});
    EXPECT_FALSE(Records()->TosConsent);
    // The first refresh has no refusal and sets no options. The failed one sets nothing, and the
    // answer No limits the data use.
    EXPECT_EQ(facebook->Take(), (Lines{"no options", "LDU"}));
}

TEST_F(Consents, TheTermsReturnUntilTheyAreAcceptedUnlessTheyCannotBeShown) {
    BeginAtHome();
    // Of the three checks here, true comes just for a known player whose account is due to be
    // erased.
    EXPECT_FALSE(Finish(Records()->CheckConsentsAsync(/*isNewUser=*/false)));
    Sdk().isErasureScheduled = true;
    EXPECT_FALSE(Finish(Records()->CheckConsentsAsync(/*isNewUser=*/true)));
    EXPECT_TRUE(Finish(Records()->CheckConsentsAsync(/*isNewUser=*/false)));

    Sdk().tosState = TosDialog::TosState::TosStateNotAccepted;
    // The dialog cannot be shown, so the flow gives up with false after one attempt and does not
    // hold the player in a loop.
    Sdk().Fail("TosDialog.Show", TosDialog::ErrorCode::NetworkError, /*times=*/1);
    EXPECT_FALSE(Finish(Records()->TosDialogAsync()));
    EXPECT_EQ(Sdk().Calls("TosDialog.Show"), 1);

    // A refusal is different from a failure: the dialog comes back and the check stays open until
    // the answer changes.
    Sdk().acceptsTos = false;
    auto check = Records()->TosDialogAsync();
    Wait(0.5);
    EXPECT_FALSE(check.IsDone());
    Sdk().acceptsTos = true;
    EXPECT_TRUE(Finish(check));
}

TEST_F(Consents, TheCombinedPopupStoresTheAgeAndTheTermsAndAFailureIsNoAcceptance) {
    BeginAtHome();
    // Both switches are on, so one popup asks for the age and the terms together.
    Parameters().AgeCheckEnabled = Parameters().CombineAgeCheckWithTos = true;
    Sdk().tosState = TosDialog::TosState::TosStateNotAccepted;
    Refresh({{.Id = "tos", .Sections = {{"title", "Terms"}}}, {.Id = "agecheck"}});
    // The failure meets the first attempt. The popup then has to open again, and the second
    // attempt goes through.
    Sdk().Fail("UpdateAnswers", osprin::Consents::ErrorCode::NetworkError);
    auto check = Records()->TosDialogAsync();
    for (int attempt = 0; attempt < 2; ++attempt) {
        WaitForPopup("AgeAndTosPopup");
        EXPECT_FALSE(check.IsDone());
        Vec2 knob = View::OnScreen(*View::Named("AgeAndTosPopup/Knob").front()).Center();
        // Moves the age away from where it starts, so that there is an age to store.
        Drag(knob, knob + Vec2(100, 0));
        Tap("AgeAndTosPopup/Continue");
        Wait(2);
    }
    EXPECT_TRUE(Finish(check));
    ExpectFinding("Combined consent update failed");
    // Reads the SDK's own list back, so the next lines check what was stored there and not just
    // the game's copy.
    Refresh(Sdk().consents);
    EXPECT_EQ(Records()->TosConsent->Answer, Answer::Yes);
    EXPECT_GT(std::stoi(Records()->AgeCheckConsent->AnswerProperties.at("age")), 0);
    // The SDK's own dialog must stay away when the combined popup does its work.
    EXPECT_EQ(Sdk().Calls("TosDialog.Show"), 0);
}

TEST_F(Consents, TheGdprAnswerIsStoredAndReportedOnce) {
    BeginAtHome();
    // Variant 0 asks nothing, so the flow is over at once.
    EXPECT_TRUE(AskForGdpr(/*variant=*/0).IsDone());
    auto flow = AskForGdpr(/*variant=*/3);
    EXPECT_FALSE(Records()->IsGdprConsentAnswerPending(Placement::BeforeRewardVideoAd));
    WaitForPopup("GdprConsentPopup");
    // Back does not answer this popup. This variant has no button to decline, and closing it
    // counts as No.
    PressBack();
    EXPECT_FALSE(CanTap("GdprConsentPopup/Decline"));
    EXPECT_FALSE(CanTap("GdprConsentPopup/Privacy")) << "Its section has no address.";
    Tap("GdprConsentPopup/Close");
    Finish(flow);
    WaitForNoPopup();
    EXPECT_EQ(Records()->GdprConsent->Answer, Answer::No);
    EXPECT_EQ(GdprAnswers(), Lines{"No 0 0"});
    // The record was replaced by one without an answer, yet the question does not come back.
    EXPECT_TRUE(AskForGdpr(/*variant=*/3).IsDone());
}

TEST_F(Consents, AnAnswerOnTheOptionsPageClosesThePopup) {
    BeginAtHome();
    auto flow = AskForGdpr(/*variant=*/1);
    Tap("GdprConsentPopup/Options");
    Wait(0.5);
    EXPECT_EQ(Machine::OpenedUrls().back(), "https://options.example");
    // Opening the page is no answer, so the popup keeps waiting.
    EXPECT_FALSE(flow.IsDone());
    // Stands for an answer given on the web page: the SDK knows it before the game does. After the
    // next tap on Options the game finds it and reports Yes, taken from the options, with the
    // options viewed.
    Sdk().consents[0].Answer = Answer::Yes;
    Tap("GdprConsentPopup/Options");
    Finish(flow);
    EXPECT_EQ(GdprAnswers(), Lines{"Yes 1 1"});
}

TEST_F(Consents, TheGdprFlowReleasesTheScreenOnEveryWayOut) {
    BeginAtHome();
    // An unknown variant ends the flow with a finding and must leave no popup behind.
    Finish(AskForGdpr(/*variant=*/9));
    ExpectFinding("Invalid popup variant for GDPR consent: 9");
    WaitForNoPopup();

    auto failing = AskForGdpr(/*variant=*/2);
    // The answer cannot be stored. The flow still ends and frees the screen, and the finding names
    // the record, the answer and the cause.
    Sdk().Fail("UpdateAnswers", osprin::Consents::ErrorCode::NetworkError);
    Tap("GdprConsentPopup/Accept");
    Finish(failing);
    ExpectFinding("UpdateConsentAnswer: personalised-ads-and-ua - Yes - NetworkError");
    WaitForNoPopup();

    CancelSource cancel;
    auto cancelled = AskForGdpr(/*variant=*/1, cancel.Token());
    // Cancelling ends the task at once, but the popup stays on the screen until the player answers
    // it.
    cancel.Cancel();
    EXPECT_EQ(cancelled.Status(), TaskStatus::Cancelled);
    Tap("GdprConsentPopup/Decline");
    WaitForNoPopup();
}

TEST_F(Consents, TrackingIsAskedOnceALevelAndOnlySoOften) {
    BeginAtHome();
    EXPECT_FALSE(Finish(CheckTracking(11))) << "A desktop has no tracking.";
    EnableTracking(/*skipCustomPopup=*/false);
    // Level 10 is not yet after level 10, so nothing is asked.
    EXPECT_FALSE(Finish(CheckTracking(10)));
    for (int level : {11, 12}) {
        auto check = CheckTracking(level);
        Tap("TrackingPermissionPopup/Close");
        EXPECT_TRUE(Finish(check));
        WaitForNoPopup();
        // The same level does not ask a second time.
        EXPECT_FALSE(Finish(CheckTracking(level)));
    }
    // Levels 11 and 12 have used up the two requests.
    EXPECT_FALSE(Finish(CheckTracking(13)));
    EXPECT_EQ(Sdk().trackingStatus, Status::NotDetermined) << "The system is not asked after a refusal.";
    EXPECT_EQ(TrackingAnswers(), (Lines{"0 0", "0 0"}));
}

TEST_F(Consents, TheSystemIsAskedAfterThePlayerAgreesOrInPlaceOfThePopup) {
    BeginAtHome();
    // Without the game's own popup the system is asked directly. The report is "0 1": no answer to
    // a popup, but permission from the system.
    EnableTracking(/*skipCustomPopup=*/true);
    EXPECT_TRUE(Finish(CheckTracking(11)));
    // Sets the status back to undecided, so that the system can be asked again after the popup.
    EnableTracking(/*skipCustomPopup=*/false);
    auto check = CheckTracking(12);
    Tap("TrackingPermissionPopup/Confirm");
    EXPECT_TRUE(Finish(check));
    EXPECT_EQ(TrackingAnswers(), (Lines{"0 1", "1 1"}));
    EXPECT_TRUE(Service<TrackingAuthorizationHandler>()->LoadTrackingState().allowTracking);
}

}  // namespace
}  // namespace game::consent
