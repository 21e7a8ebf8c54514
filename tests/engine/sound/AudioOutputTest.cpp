#include "engine/sound/AudioOutput.h"

#include <cstdlib>

#include "Support.h"
#include "engine/sound/MixerSetup.h"

namespace game {
namespace {

class AudioOutputTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        auto setup = New<MixerSetup>();
        auto json = Json::Parse(R"({
            "buses": [ { "name": "Music", "volume": 0.8, "exposed": "MusicVolume" } ],
            "snapshots": { "Default": {}, "Popup": { "Music": { "volume": 0.4 } } } })");
        Fields fields(json);
        setup->Describe(fields);
        Assets::Put("sounds/Mixer", setup);
    }

    void TearDown() override {
        AudioOutput::CloseDevice();
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        GameTest::TearDown();
    }

    static Ref<Voice> PlayConstant(double seconds) {
        auto sound = New<Sound>(std::vector<Stereo>(static_cast<std::size_t>(ToFrames(seconds)), {0.5f, 0.5f}));
        auto& mixer = AudioOutput::GetMixer();
        return mixer.Play(sound, {.bus = mixer.FindBus("Music")});
    }
};

TEST_F(AudioOutputTest, AnExposedGainMultipliesTheSnapshotAndActsDuringItsTransition) {
    float level = 0;
    AudioOutput::OnRendered().Add([&](std::span<const Stereo> block) { level = block.back().left; });
    PlayConstant(5);
    AudioOutput::SetSnapshot("Popup", 0.1f);
    EXPECT_TRUE(AudioOutput::SetExposedGain("MusicVolume", ToDecibels(0.5f)));
    EXPECT_FALSE(AudioOutput::SetExposedGain("Other", 0));
    RunFrames(10);
    EXPECT_NEAR(level, 0.5f * 0.4f * 0.5f, 1e-4);

    AudioOutput::SetSnapshot("Default", 1);
    AudioOutput::SetExposedGain("MusicVolume", AudioOutput::SILENCE);
    RunFrames(1);
    EXPECT_EQ(level, 0);

    AudioOutput::SetExposedGain("MusicVolume", 0);
    RunFrames(24);
    EXPECT_NEAR(level, 0.5f * 0.6f, 0.005);
}

TEST_F(AudioOutputTest, WithoutADeviceTheGameSaysSoOnceAndSoundsStillEnd) {
    int warnings = 0;
    LogListener listener([&](LogLevel level, const std::string&) { warnings += level == LogLevel::Warning; });
    setenv("SDL_AUDIODRIVER", "none of that name", 1);
    EXPECT_FALSE(AudioOutput::OpenDevice());
    StaticReset::RunAll();
    auto voice = PlayConstant(0.1);
    RunFrames(10);
    EXPECT_FALSE(voice->IsPlaying());
    EXPECT_EQ(warnings, 1);
}

TEST_F(AudioOutputTest, SoundsEndAndFadeOutWhenNothingIsMixed) {
    int blocksHeard = 0;
    AudioOutput::OnRendered().Add([&](std::span<const Stereo> block) { blocksHeard += block.back().Peak() > 0; });
    AudioOutput::Silence();
    auto brief = PlayConstant(0.1), fading = PlayConstant(5);
    fading->Stop(0.1f);
    RunFrames(10);
    EXPECT_FALSE(brief->IsPlaying());
    EXPECT_FALSE(fading->IsPlaying());
    EXPECT_EQ(blocksHeard, 0);
}

TEST_F(AudioOutputTest, WhenTheDeviceGoesAwayTheGameSaysSoOnceAndPlaysOn) {
    std::vector<std::string> warnings;
    LogListener listener([&](LogLevel level, const std::string& line) {
        if (level == LogLevel::Warning) warnings.push_back(line);
    });
    // This device writes to a file that is always full, so it is disconnected after its first buffers.
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", "/dev/full", 1);
    auto voice = PlayConstant(20);
    ASSERT_TRUE(AudioOutput::OpenDevice());
    for (int i = 0; i < 6000 && AudioOutput::HasDevice(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        RunFrames(1, /*seconds=*/0);
    }
    ASSERT_FALSE(AudioOutput::HasDevice());
    double position = voice->Position();
    RunFrames(50);
    EXPECT_NEAR(voice->Position() - position, 1, 0.02);
    StaticReset::RunAll();
    AudioOutput::GetMixer();
    EXPECT_EQ(warnings, std::vector<std::string>{"The game plays without sound: The sound device has gone away."});
}

TEST_F(AudioOutputTest, ADeviceDrivesTheMixerAndSurvivesANewStart) {
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    ASSERT_TRUE(AudioOutput::OpenDevice());
    StaticReset::RunAll();
    auto voice = PlayConstant(0.05);
    for (int i = 0; i < 6000 && voice->IsPlaying(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        RunFrames(1, /*seconds=*/0);
    }
    EXPECT_FALSE(voice->IsPlaying());
}

}  // namespace
}  // namespace game
