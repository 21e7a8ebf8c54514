// The settings popup, what it leads to, and the small popups that report a choice.
#include "backend/local/LocalBackend.h"
#include "engine/app/Machine.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/popups/PopupHost.h"
#include "journeys/Journey.h"
#include "meta/choices/ChoicePopups.h"
#include "meta/cutscenes/CutsceneManager.h"
#include "meta/prompts/PromptPopups.h"
#include "meta/safety/PlayerSafetyManager.h"
#include "meta/safety/SafetyPopups.h"
#include "meta/signin/SignInPopups.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/contracts/IAudioSettingsService.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/signals/MetaSignals.h"

namespace game {
namespace {

using ui::PopupHost;

class SettingsJourney : public Journey {
protected:
    void ReachHome() {
        WaitForScene("DezeroRava");
        for (Wait(3); View::TopPopup(); Wait(1)) PressBack();
    }

    void BeginAtHome() {
        Begin({.level = 3, .atHome = true});
        ReachHome();
    }

    std::string OtherPlayersTag() {
        backend::LocalBackend::Current()->Get().Handle(
            {.method = HttpMethod::Post, .target = "/identity/register", .body = "{}"});
        auto newestFirst = backend::LocalBackend::Current()->Command({"players"});
        return newestFirst.substr(0, newestFirst.find(' '));
    }

    void BeginInSettings() {
        BeginAtHome();
        Tap("Settings");
        WaitForPopup("SettingsPopup");
    }
};

TEST_F(SettingsJourney, MutedMusicAndAnotherLanguageSurviveARestart) {
    BeginInSettings();
    Tap("SettingsPopup/Music");
    Tap("SettingsPopup/Language");
    WaitForPopup("LanguagePopup");
    EXPECT_EQ(View::ReachableControls().size(), 15u + 1) << "There are 15 languages and the close button.";
    Tap("en-EN");
    Tap("ja-JP");
    WaitForPopup("SettingsPopup");

    Restart();
    ReachHome();
    EXPECT_EQ(ui::Localizer::Instance()->CurrentLocale(), "ja-JP");
    EXPECT_TRUE(Service<contracts::IAudioSettingsService>()->IsMusicMuted());
    EXPECT_FALSE(Service<contracts::IAudioSettingsService>()->IsSfxMuted());
}

TEST_F(SettingsJourney, ATickShowsForAMomentThatTheProgressWasSent) {
    BeginInSettings();
    auto tick = View::TopPopup()->Owner()->FindChild("Panel/Card/Queue/Sent");
    EXPECT_FALSE(tick->IsActive());
    Sync();
    EXPECT_TRUE(tick->IsActive());
    Wait(3);
    EXPECT_FALSE(tick->IsActive());
}

TEST_F(SettingsJourney, EveryPageOpensAndLeadsBack) {
    BeginInSettings();
    WaitForText("Progress saved");
    EXPECT_TRUE(TextOf("SettingsPopup/Code").starts_with("15000-1-")) << "The server has answered the ping.";
    Tap("PlayerId");
    EXPECT_EQ(Machine::Clipboard(), Service<contracts::IOsprinServices>()->GetCustomerId());
    for (std::string page : {"Accessibility", "Credits"}) {
        Tap("SettingsPopup/" + page);
        Tap(page + "Popup/Close");
    }
    Tap("Reminders/Help");
    WaitForText("lives are full");
}

TEST_F(SettingsJourney, ThePrivacyPagesEndInANewLogin) {
    BeginInSettings();
    Tap("EraseData");
    ASSERT_EQ(Machine::OpenedUrls().size(), 1u);
    EXPECT_NE(Machine::OpenedUrls().front().find("scrollToErasure=true"), std::string::npos);
    WaitForScene("Splash");
    ReachHome();
    EXPECT_EQ(NextLevel(), 3);
    Tap("Settings");
}

TEST_F(SettingsJourney, TheStoryCanBeWatchedAgainOrSkipped) {
    BeginAtHome();
    for (bool skips : {false, true}) {
        Tap("Settings");
        Tap("Story");
        WaitForScene("IntroVideoScene");
        double start = SecondsPlayed();
        Wait(0.1);
        if (skips) PressBack();
        WaitForScene("DezeroRava");
        EXPECT_EQ(SecondsPlayed() - start < 5, skips);
        ReachHome();
    }
}

TEST_F(SettingsJourney, ACutsceneThatCannotBeLoadedStillLeadsOn) {
    BeginAtHome();
    auto closed = New<int>(0);
    for (int i = 0; i < 2; ++i) {
        Signals::Send(contracts::OpenCutsceneEvent{
            .AnalyticsEventName = "", .SceneName = "Nowhere", .OnClose = [closed] { ++*closed; }});
        Wait(0.2);
    }
    EXPECT_EQ(*closed, 2);
    ExpectFinding("Nowhere");
}

TEST_F(SettingsJourney, APopupCutsceneAlwaysAnswersAndTellsWhetherItWasSkipped) {
    BeginAtHome();
    auto answers = New<std::string>();
    auto show = [&](const std::string& bundle) {
        Service<cutscenes::CutsceneManager>()->ShowCutscenePopup(
            bundle, [answers](bool skipped) { *answers += skipped ? "skipped " : "seen "; });
    };
    show("cutscene-insert-cloud");
    Wait(1);
    EXPECT_EQ(*answers, "");
    WaitForNoPopup();
    show("cutscene-insert-vortex");
    Wait(1);
    Drag(Settings().size / 2, Settings().size / 2);  // The finger stays down for a moment.
    WaitForNoPopup();
    show("avatarbundle");
    EXPECT_EQ(*answers, "seen skipped seen ");
    ExpectFinding("No popup found in asset bundle avatarbundle.");
}

TEST_F(SettingsJourney, AReportNeedsAReasonAndACommentAndCountsOnceADay) {
    BeginAtHome();
    auto safety = Service<safety::PlayerSafetyManager>();
    auto tag = PlayerTag();  // The server refuses a report of oneself.
    auto fillIn = [&] {
        PopupHost::Show<safety::ReportPlayerPopup>()->Setup("Pip", tag, "");
        Tap("Profanity");
        Tap("Submit");
        Tap("ReportPlayerReasonNeededPopup/Confirm");
        Tap("Comment");
        Type("Rude name");
        Tap("Submit");
    };
    fillIn();
    WaitForText("We couldn't send");
    EXPECT_TRUE(safety->IsReportAllowed(tag));
    Tap("TroubleMessagePopup/Confirm");

    tag = OtherPlayersTag();
    fillIn();
    WaitForText("We have received");
    Tap("MessagePopup/Confirm");
    fillIn();
    WaitForText("You can do so again in");
    EXPECT_TRUE(safety->IsReportAllowed("another"));

    // The list holds only the day of the month, so the start on the next day must clear it.
    LetHoursPass(24);
    Restart();
    ReachHome();
    LetHoursPass(30 * 24);
    EXPECT_TRUE(Service<safety::PlayerSafetyManager>()->IsReportAllowed(tag));
}

TEST_F(SettingsJourney, OnlyTheLastSaveThatWasChosenIsConfirmed) {
    BeginAtHome();
    auto answers = New<std::string>();
    auto popup = PopupHost::Show<signin::ChooseSaveFilePopup>();
    popup->SetSaveFileInfos({"Here", 1, 2, 3}, {"There", 2, 20, 300});
    popup->Callback1().Add([answers] { *answers += "device"; });
    popup->Callback2().Add([answers] { *answers += "account"; });
    popup->ConfirmSelection();
    Tap("KeepDevice");
    Tap("Confirmation/Back");
    Tap("LoadAccount");
    EXPECT_EQ(TextOf("Selected/Name"), "There");
    EXPECT_EQ(*answers, "");
    Wait(1);
    Vec2 knob = View::OnScreen(*View::Named("Slider/Knob").front()).Center();
    Drag(knob, knob + Vec2(320, 0));
    WaitForNoPopup();
    EXPECT_EQ(*answers, "account");
}

TEST_F(SettingsJourney, EachChoiceIsReportedExactlyOnce) {
    BeginAtHome();
    auto answers = New<std::vector<std::string>>();
    auto finish = [&](const std::string& control) {
        if (!control.empty()) Tap(control);
        for (auto& popup : View::Popups()) popup->BackButtonPress(), popup->BackButtonPress();
        WaitForNoPopup();
    };
    for (auto control : {"RatingPromptPopup/Confirm", ""}) {
        PopupHost::Show<prompts::RatingPromptPopup>()->RateAction.Add(
            [=](bool rates) { answers->push_back(rates ? "yes" : "no"); });
        finish(control);
    }
    for (auto control : {"RegionAR/Row", ""}) {
        PopupHost::Show<choices::ChooseRegionPopup>()->Setup("FI", /*showAny=*/true,
                                                             [=](std::string code) { answers->push_back(code); });
        finish(control);
    }
    for (auto control : {"Badge1", "Badge14"}) {  // The second one is locked.
        PopupHost::Show<choices::ChooseImagePopup>()->Setup(
            Service<assets::BadgeSpriteMapping>()->PlayerBadges,
            [=](int id) { answers->push_back(std::to_string(id)); }, /*showNextUnlock=*/true);
        finish(control);
    }
    EXPECT_EQ(*answers, (std::vector<std::string>{"yes", "no", "AR", "FI", "1", "-1"}));
}

}  // namespace
}  // namespace game
