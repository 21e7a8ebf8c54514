#include "shared/sound/SoundTest.h"

#include "framework/ui/popups/PopupHost.h"
#include "journeys/Journey.h"
#include "shared/contracts/IAudioSettingsService.h"

namespace game {
namespace {

using sound::Playing;

class SoundJourney : public Journey {
protected:
    // Plays a level, and returns the moves that were left after each turn with the time at which it ended.
    std::vector<std::pair<int, int64_t>> Play(int level, bool muted) {
        Begin({.level = level});
        Service<contracts::IAudioSettingsService>()->SetSfxMute(muted, /*save=*/false);
        Service<contracts::IAudioSettingsService>()->SetMusicMute(muted, /*save=*/false);
        EnterLevel();
        std::vector<std::pair<int, int64_t>> turns;
        while (MakeMove()) turns.emplace_back(MovesLeft(), Time::Frame());
        End();
        return turns;
    }
};

TEST_F(SoundJourney, AWholeLevelIsHeardWithoutAHoleOrClipping) {
    Begin({.level = 3});
    EnterLevel();
    Wait(2);
    EXPECT_EQ(Playing("music/level") + Playing("music/stroll") + Playing("music/picnic"), 1);
    EXPECT_EQ(Playing("event/default_enter_menu"), 1);
    synth::Samples heard;
    auto ear = AudioOutput::OnRendered().Add(
        [&](std::span<const Stereo> block) { heard.insert(heard.end(), block.begin(), block.end()); });
    WinLevel();
    Wait(1);
    ear.Dispose();
    EXPECT_EQ(Playing("music/victory"), 1);
    EXPECT_LT(synth::Measure(heard).peak, -0.1f);
    for (auto from = heard.begin(); heard.end() - from > SAMPLE_RATE / 2; from += SAMPLE_RATE / 2)
        EXPECT_GT(synth::Loudness({from, from + SAMPLE_RATE / 2}, 0), -42)
            << (from - heard.begin()) / SAMPLE_RATE << " s";
}

TEST_F(SoundJourney, LevelsPlayAlikeWhenMutedAndLogNoAudioWarning) {
    LogListener listener([](LogLevel level, const std::string& line) {
        if (level >= LogLevel::Warning && line.starts_with("[Audio]")) ADD_FAILURE() << line;
    });
    for (int level = 1; level <= 10; ++level) {
        auto heard = Play(level, /*muted=*/false);
        EXPECT_FALSE(heard.empty());
        EXPECT_EQ(heard, Play(level, /*muted=*/true)) << "Level " << level;
    }
}

TEST_F(SoundJourney, AButtonClicksUnlessItsPopupIsHeardInstead) {
    Begin({.level = 2});
    EnterLevel();
    WaitForTurn();
    Tap("Pause");
    EXPECT_EQ(Playing("ui/ui_popup_open"), 1);
    EXPECT_EQ(Playing("ui/ui_select"), 0);
    Tap("PausePopup/Music");
    EXPECT_EQ(Playing("ui/ui_select"), 1);
    EXPECT_FALSE(CanTap("PausePopup/Vibration")) << "This machine cannot vibrate.";
}

TEST_F(SoundJourney, TheMusicIsMuffledUntilTheLastPopupHasGoneInAnyWay) {
    auto isMuffled = [&] {
        Wait(1);
        return AudioOutput::GetMixer().FindBus("Tracks")->Find(FilterKind::LowPass)->Get(FilterValue::Cutoff) < 5000;
    };
    auto show = [] { return ui::PopupHost::Show(Assets::Get<ui::Popup>("ui/popups/MessagePopup"), {}); };
    Settings().checkScreens = false;  // The message is empty.
    Begin({.level = 5});
    EnterLevel();
    PassTutorials();
    EXPECT_FALSE(isMuffled());
    Tap("Pause");
    auto upper = show();
    EXPECT_TRUE(isMuffled());
    upper->Close();
    EXPECT_TRUE(isMuffled()) << "The pause popup is still open.";
    Tap("PausePopup/Continue");
    EXPECT_FALSE(isMuffled());

    auto only = show();
    EXPECT_TRUE(isMuffled());
    only->CloseImmediate();
    EXPECT_FALSE(isMuffled());
    show()->CloseImmediate();
    EXPECT_FALSE(isMuffled());
}

TEST_F(SoundJourney, AVideoIsShownInSilenceAndTheMusicReturnsAfterIt) {
    auto loudness = [&] {
        Wait(0.6);
        synth::Samples heard;
        auto ear = AudioOutput::OnRendered().Add(
            [&](std::span<const Stereo> block) { heard.insert(heard.end(), block.begin(), block.end()); });
        Wait(0.6);
        ear.Dispose();
        return synth::Loudness(heard, 0);
    };
    auto expectSilentVideo = [&](const std::string& button) {
        Wait(3);  // The tune of a popup that has just opened is over.
        EXPECT_GT(loudness(), -42) << button;
        Tap(button);
        WaitForPopup("TestAdCard");
        EXPECT_LT(loudness(), -80) << button;
    };
    Begin({.level = 6});
    EnterLevel();
    LoseLevel();
    expectSilentVideo("OutOfMovesPopup/Video");
    WaitUntil("the level goes on", [this] { return IsPlaying(); });
    Wait(2);
    EXPECT_GT(loudness(), -42);
    End();

    Begin({.level = 6, .atHome = true});
    GoHome();
    expectSilentVideo("VideoAdChest/Badge");
    Tap("TestAdCard/Close");
    WaitForNoPopup();
    EXPECT_GT(loudness(), -42);
}

TEST_F(SoundJourney, TheNextLevelHasItsOwnMusicAgain) {
    Begin({.level = 2});
    EnterLevel();
    WinLevel();
    EnterLevel();
    Wait(2);
    EXPECT_EQ(Playing("music/level") + Playing("music/stroll") + Playing("music/picnic"), 1);
    EXPECT_EQ(Playing("music/victory"), 0);
}

TEST_F(SoundJourney, TheSwitchesHoldAfterACrash) {
    Begin({.level = 2});
    EXPECT_TRUE(Service<contracts::IAudioSettingsService>()->ToggleMusicMute());
    Kill();
    EnterLevel();
    EXPECT_TRUE(audio::Core::IsMusicMuted());
    EXPECT_FALSE(audio::Core::IsSfxMuted());
}

}  // namespace
}  // namespace game
