/*
 * Plays the real game through the driver and checks the driver itself: that taps fail for the
 * right reason, that the screen check reports planted faults, and that restarts, passing time and
 * recordings behave as in the game. DriverTest starts inside level 5, and the popups with faults
 * come from ShowTestPopup. The last test uses Journey directly because it enters its levels
 * through RunLevel.
 */
#include "audio/Core.h"
#include "driver/LevelRun.h"
#include "driver/Script.h"
#include "engine/files/Files.h"
#include "engine/sound/SoundFile.h"
#include "journeys/Journey.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IUserPrefs.h"
#include "tools/driver/TestPopup.h"

namespace game::driver {
namespace {

class DriverTest : public Journey {
protected:
    // The order matters: a level can be entered only after the game has begun, and its tutorials
    // appear only inside it.
    void SetUp() override {
        Begin({.level = 5});
        EnterLevel();
        PassTutorials();
    }
};

TEST_F(DriverTest, ATapFailsWhenAFingerCannotReachTheControl) {
    // The popups below are faulty on purpose. With the check on, their faults would be reported as
    // findings besides the failed tap.
    Settings().checkScreens = false;
    const std::pair<std::string, std::string> CASES[] = {
        {R"({ "name": "Close", "active": false })", "is hidden"},
        {R"({ "name": "Close", "rect": { "at": [ 900, 0 ] } })", "is off the screen"},
        {COVER_OVER_CLOSE, "is covered by TestPopup/Panel/Cover"},
    };
    for (auto& [children, reason] : CASES) {
        auto popup = ShowTestPopup(children);
        try {
            Tap("TestPopup/Close");
            ADD_FAILURE() << "The tap succeeded although the control " << reason;
        } catch (const StepError& e) { EXPECT_NE(std::string(e.what()).find(reason), std::string::npos) << e.what(); }
        popup->CloseImmediate();
    }
    // The counterpart: on a popup without changes the same tap works, so the failures above come
    // from the children that were added.
    ShowTestPopup("");
    Tap("TestPopup/Close");
    WaitForNoPopup();
}

TEST_F(DriverTest, TheScreenCheckFindsEachKindOfFault) {
    // Makes a label of 300 by 60 without line breaks, so that a long text must overflow. The given
    // fields go into its RichText.
    auto label = [](const std::string& fields) {
        return R"({ "name": "Fault", "rect": { "size": [ 300, 60 ] }, "RichText": { "wrap": false, )" + fields + " } }";
    };
    // Two labels without a position lie on each other. The cover is fully transparent but takes
    // the touch, so Close is "covered". The blue image of the last case is the reverse: it can't
    // be touched but is opaque, so Close is "hidden behind".
    const std::pair<std::string, std::string> CASES[] = {
        {label(R"("text": "HUD/level")"), "shows the key or placeholder HUD/level"},
        {label(R"("text": "Level {n}")"), "shows the key or placeholder {n}"},
        {label(R"("text": "This is far too long for its small box", "overflow": "Ellipsis")"), "has text that is cut"},
        {label(R"("text": "This is far too long for its small box")"), "has text that does not fit"},
        {label(R"("text": "This is far too long for its small box", "leastSize": 5)"), "too small to read"},
        {label(R"("text": "HUD/moves", "markup": false)"), "shows the key or placeholder HUD/moves"},
        {label(R"("text": "Sound")") + ", " + label(R"("text": "Music")"), "has text that lies on"},
        {R"({ "name": "Joined", "rect": { "size": [ 100, 60 ] }, "LocalizedRichText": { "m_key": "CHAT/joined",
              "m_arguments": [ { "name": "name", "value": "Ada" } ], "markup": false, "wrap": false } })",
         "has text that is cut"},
        {R"({ "name": "Fault", "rect": {}, "Image": {} })", "has no sprite"},
        {R"({ "name": "Fault", "use": "ui/kit/GreenButton", "rect": { "at": [ 380, 0 ] } })",
         "is partly off the screen"},
        {R"({ "name": "Fault", "rect": { "size": [ 200, 40 ] }, "Graphic": {}, "Button": {} })",
         "too small for a finger"},
        {COVER_OVER_CLOSE, "Close is covered"},
        {R"({ "name": "Fault", "rect": { "size": [ 1080, 1400 ] }, "Image": { "color": "#336699", "touchable": false } })",
         "Close is hidden behind"},
    };
    for (auto& [children, finding] : CASES) {
        auto popup = ShowTestPopup(children);
        // The popup needs some time on the screen before the check can judge it.
        Wait(2);
        ExpectFinding(finding);
        popup->CloseImmediate();
    }
}

// The 1 is saved by the restart. The 2 is written after it and lost with the kill, so the 1 must
// come back.
TEST_F(DriverTest, ARestartSavesButAKillDoesNot) {
    Service<contracts::IUserPrefs>()->SetInt("Marker", 1);
    Restart();
    Service<contracts::IUserPrefs>()->SetInt("Marker", 2);
    Kill();
    EXPECT_EQ(Service<contracts::IUserPrefs>()->GetInt("Marker"), 1);
}

TEST_F(DriverTest, HoursThatPassedStayPassedAfterARestart) {
    double before = Time::Utc();
    LetHoursPass(30);
    Restart();
    // The tolerance of 5 seconds leaves room for the time that the restart itself takes.
    EXPECT_NEAR(Time::Utc() - before, 30 * 3600, 5);
}

TEST_F(DriverTest, ASoundNameWithoutASoundIsAFinding) {
    audio::Core::PostEvent("ui/never_authored");
    ExpectFinding("ui/never_authored");
}

TEST_F(DriverTest, AScriptWritesWhatWasHeard) {
    ScratchFolder folder;
    auto path = folder.Path() + "/heard.wav";
    double before = SecondsPlayed();
    for (auto& step : {"record " + path, std::string("move"), std::string("wait 1"), std::string("stop-recording")})
        RunStep(*this, step);

    SF_INFO info{};
    auto file = OpenSoundFile(path, SFM_READ, info);
    // A frame holds one sample for each channel, so frames divided by the rate are seconds,
    // whatever the number of channels. The file must be as long as the time that was played
    // between the two steps.
    EXPECT_NEAR(static_cast<double>(info.frames) / info.samplerate, SecondsPlayed() - before, 0.01);
    std::vector<float> samples(static_cast<std::size_t>(info.frames * info.channels));
    sf_readf_float(file.get(), samples.data(), info.frames);
    // A file of the right length could still be silent. One sample above 0.02 shows that sound was
    // written.
    EXPECT_GT(std::ranges::max(samples), 0.02f);
    End();
}

TEST_F(Journey, TheSameSeedPlaysALevelToTheSameEnd) {
    std::vector<uint32_t> checksums;
    Begin({.level = 5});
    // Seed 1 is played twice with another seed between, so what one run leaves behind would show
    // in the third. The 2 must differ, or a checksum that never changes would pass.
    for (uint64_t seed : {1, 2, 1}) {
        Service<server::ClientOperationManager>()->Flush();  // A win that is still queued would raise the level again.
        Wait(0.5);
        // A win moves the player on, so the level is set again before each run.
        SetNextLevel(5);
        checksums.push_back(RunLevel(*this, seed, {.moves = 100}).checksum);
    }
    EXPECT_EQ(checksums[0], checksums[2]);
    EXPECT_NE(checksums[0], checksums[1]);
}

}  // namespace
}  // namespace game::driver
