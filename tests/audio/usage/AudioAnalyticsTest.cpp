/*
 * Runs the analytics component against a fake device and catches the events it posts. Time passes
 * in simulated frames, and the totals of each period are compared with a tolerance of 2, as
 * sampling does not fall exactly on the second.
 */
#include "audio/AudioTreeTest.h"
#include "audio/usage/Analytics.h"

namespace game::audio {
namespace {

struct FakeDevice : IDeviceStatusSource {
    DeviceStatus GetDeviceStatus() override { return fails ? throw Error("the device is busy") : status; }

    DeviceStatus status{.BluetoothHeadphonesOn = true, .MediaVolume = 7};
    bool fails = false;
};

using AudioAnalyticsTest = AudioTreeTest;

TEST_F(AudioAnalyticsTest, APeriodIsPostedAfterFiftySecondsOrWhenTheContextChanges) {
    std::vector<Analytics::EventParameters> events;
    Analytics::PostAnalyticsEvent = [&](const std::string& name, const Analytics::EventParameters& parameters) {
        EXPECT_EQ(name, "audio_events");
        events.push_back(parameters);
    };
    auto expectInLast = [&](std::map<std::string, int> expected) {
        for (auto& [key, value] : expected) EXPECT_NEAR(std::stoi(events.back().At(key)), value, 2) << key;
    };
    // 16 frames of 0.0625 s make one second.
    auto wait = [](int seconds) { RunFrames(seconds * 16, 0.0625); };
    auto device = New<FakeDevice>();
    Entity::Make("Audio")->Add<Analytics>()->Device = device;

    wait(35);
    Core::MuteMusic(true);
    wait(24);
    EXPECT_TRUE(events.empty());
    wait(2);
    ASSERT_EQ(events.size(), 1u);
    // The event comes at about 60 s but covers 50, so the first ten are not measured. Music plays
    // for 25 of these and is muted for 25, which averages (25 * 100 + 25 * 0) / 50 = 50.
    expectInLast({{"avg_music_volume", 50}, {"avg_sfx_volume", 100}, {"avg_device_media_volume", 7}});
    expectInLast({{"muted_music_time", 25}, {"audio_active_time", 50}, {"headphones_time", 50}, {"cast_time", 0}});

    device->fails = true;
    wait(4);
    ExpectError("the device is busy");
    *device = {};
    device->status = {.HardwareMuted = true};
    wait(24);
    Analytics::AnnounceGameContextChange("menu");
    Analytics::AnnounceGameContextChange("metagame");
    wait(1);
    ASSERT_EQ(events.size(), 2u);
    // Two announcements in a row post one event, which carries the context that metagame replaces.
    EXPECT_EQ(events.back().At("game_context"), "menu");
    expectInLast({{"session_time", 79}, {"audio_measured_time", 29}, {"muted_hardware_time", 21}});
}

}  // namespace
}  // namespace game::audio
