/*
 * Tests the components that bring audio into a scene, which are created from JSON templates or
 * added to entities. A timeline has to post, ease and stop its clips as time passes, an
 * initializer has to pick the settings without disturbing a player that already uses them, and a
 * new node has to get a fitting name.
 */
#include "audio/AudioTreeTest.h"
#include "audio/log/Information.h"
#include "audio/scene/AudioNodeComponent.h"
#include "engine/tween/ClipPlayer.h"

namespace game::audio {
namespace {

class AudioComponentsTest : public AudioTreeTest {
protected:
    static Ref<Entity> Make(const char* json) { return Instantiate(Assets::Template("Test", Json::Parse(json))); }
};

TEST_F(AudioComponentsTest, ATimelinePostsItsClipsEasesThemAndStopsTheMortalOnes) {
    Event(Tone("a", A, 2));
    Event(Tone("b", B, 1));
    Event(Tone("c", C, 0.1));
    Load();
    Core::LogLevelAudioLog = LogLevel::Debug;
    auto intro = Make(R"({ "ClipPlayer": { "start": "Intro", "clips": { "Intro": { "length": 3 } } },
        "AudioTimelineTrack": { "timeline": "#", "clips": [
            { "start": 0.1, "end": 0.7, "easeIn": 0.4, "AudioEvent": "a", "Immortal": false },
            { "start": 0.2, "end": 0.3, "AudioEvent": "b" },
            { "start": 0.902, "end": 0.904, "AudioEvent": "c" } ] } })");
    EXPECT_EQ(PeakIn(Listen(0.09)), 0);
    Listen(0.2);
    // Covers 0.29 to 0.33 s. Clip a starts at 0.1 s and eases in over 0.4 s, so halfway through
    // the level is (0.31 - 0.1) / 0.4, about 0.5.
    EXPECT_NEAR(LevelIn(Listen(0.04), A), 0.5, 0.05);
    Listen(0.4);
    EXPECT_EQ(Tones(), "B");
    // Clip c spans only 2 ms, from 0.902 to 0.904 s, and has to be posted even if no frame falls
    // inside it. Clip b is not mortal, so its tone goes on past the clip's end at 0.3 s.
    EXPECT_EQ(Melody(0.6), "BC");
    EXPECT_EQ(Information::GetRecord(InfoType::AudioTimelinePlaybackStopped).Count, 3);

    // Jumps back into clip a, which is posted again. The clip of b ended at 0.3 s and stays
    // silent.
    intro->Find<ClipPlayer>()->SetTime(0.5f);
    EXPECT_EQ(Tones(), "A");
    Destroy(intro);
    EXPECT_EQ(Tones(), "");
}

TEST_F(AudioComponentsTest, AnInitializerChoosesTheSettingsAndKeepsThePlayerWhenTheyAreInUse) {
    Event(Tone("a", A, 1));
    auto settings = New<AudioCoreSettings>();
    settings->MasterHierarchy = Bundle("bundles/Master");
    Assets::Put("Audio/Other", settings);
    Make(R"({ "DeviceAudioInitializer": { "AudioCoreSettings": "Other" } })");
    auto playing = Play("a");
    // Names the same settings through another field, so the player and its sound must stay.
    Make(R"({ "DeviceAudioInitializer": { "AudioCoreSettingsResourcesFile": "Other" } })");
    EXPECT_TRUE(playing->HasPlayback());

    Make(R"({ "DeviceAudioInitializer": { "AudioCoreSettings": "Other", "MasterAudioGroup": "Lost" } })");
    ExpectWarning("FailedToFindAudioGroup");
    EXPECT_FALSE(playing->HasPlayback());
    EXPECT_TRUE(settings->MasterHierarchy);
}

TEST_F(AudioComponentsTest, ANewNodeIsNamedAfterItsSiblingsOrChildren) {
    auto show = [](const std::string& name, const Ref<Entity>& parent) {
        auto component = Entity::Make(name, parent)->Add<AudioNodeComponent>();
        component->Node()->SetNodeNameAndSceneObjectName(name);
        return component;
    };
    // Each row holds the existing names, the name for a new node beside them and the name for one
    // above them. Hit007 and Hit008 give Hit009, which keeps the zeros, and Hit00, the start they
    // share.
    const std::tuple<Entries, const char*, const char*> cases[] = {
        {{"Hit007", "Hit008"}, "Hit009", "Hit00"},
        {{"Hit10", "Hit9"}, "Hit10", "Hit"},
        {{"Pop_big", "Pop_small"}, "Pop_", "Pop"},
        {{"Pop_11", "Pop_12"}, "Pop_13", "Pop"},
        {{"Music_Theme"}, "Music_", "Music_Theme"},
        {{"A1", "B2"}, "A1", ""},
        {{}, "Parent_", "AudioNode"},
    };
    for (auto& [names, beside, above] : cases) {
        auto parent = show("Parent", nullptr);
        for (auto& name : names) show(name, parent->Owner());
        // Asked before New is added below, since New would then count among the children.
        EXPECT_EQ(AudioNodeComponent::GetNameForNewAudioNode(*parent), above);
        EXPECT_EQ(AudioNodeComponent::GetNameForNewAudioNode(*show("New", parent->Owner())), beside);
    }
}

}  // namespace
}  // namespace game::audio
