/*
 * Builds small trees of tones, posts events through Core::PostEvent or the fixture's Play, and
 * judges the player mainly by what is then heard. A test describes its tree with Add, Tone and
 * Event, calls Load, and moves time on with helpers such as Listen and Melody, so the order of
 * those calls and the seconds already heard decide what a check sees. A string such as "ABC" names
 * the tones heard.
 */
#include "audio/player/AudioPlayer.h"

#include "audio/AudioTreeTest.h"
#include "audio/log/Information.h"
#include "engine/files/DeviceSettings.h"
#include "engine/scene/Pool.h"

namespace game::audio {
namespace {

class AudioPlayerTest : public AudioTreeTest {
protected:
    // Adds an event whose three children are the tones A, B and C.
    Ref<AudioNode> Scale(const std::string& name, Type type, Entries entries = {}, Entries ofB = {}) {
        auto node = Add(name, entries);
        Event(node, type);
        // The tones are added as c, A, b, yet the tests expect A, B, C: children must be ordered
        // by name, not by when they were added.
        Tone(name + "/c", C, 0.05);
        Tone(name + "/A", A, 0.05);
        Tone(name + "/b", B, 0.05, ofB);
        return node;
    }

    std::string MelodyOfPosts(const std::string& event, int posts) {
        std::string melody;
        for (int i = 0; i < posts; ++i) {
            Core::PostEvent(event);
            melody += Melody(0.1);
        }
        return melody;
    }
};

// Volumes multiply down the tree: 0.5 * 0.5 = 0.25, which is 20 * log10(0.25) = -12.04 dB. Pitches
// do too, 0.5 * 2 = 1, so the first tone stays at A. The second overrides only the pitch and
// sounds at 2 * B with the inherited volume of 0.5.
TEST_F(AudioPlayerTest, VolumeAndPitchAreInheritedUnlessANodeOverridesThem) {
    Add("Half", {"Volume: 0.5", "Pitch: 0.5"});
    Event(Tone("Half/inherits", A, 1, {"Volume: 0.5", "Pitch: 2"}));
    Event(Tone("Half/overrides", B, 1, {"Pitch: 2", "OverridePitch: 1"}));
    Load();
    Play("inherits");
    Play("overrides");
    auto sound = Settled();
    EXPECT_NEAR(ToDecibels(LevelIn(sound, A)), -12.04, 0.1);
    EXPECT_NEAR(LevelIn(sound, 2 * B), 0.5, 0.01);
}

TEST_F(AudioPlayerTest, ANameWithoutASoundIsReportedAndHarmless) {
    Load();
    auto result = Core::PostEvent("gameplay/not_made_yet");
    ExpectWarning("[Audio] (AudioPlayer) FailedToFindAudioEvent, Audio Event: gameplay/not_made_yet");
    EXPECT_TRUE(result->HasEnded() && result->IsCancelled());
    EXPECT_FALSE(result->GetFirstLaunchedPlaybackInstance());
    result->StopAllPlayback();
}

TEST_F(AudioPlayerTest, ALeafThatCannotPlayCancelsItsPostAndSaysWhy) {
    Event(Add("NoKey", {"_audioClipEnabled: 1"}));
    Event(Add("NoContent", {"_audioClipEnabled: 1", "_audioClipKey: unlisted"}));
    Event(Add("NoFile", {"_audioClipEnabled: 1", "_audioClipKey: lost"}));
    // Lists the key lost, so NoFile gets past the content lookup and fails on the clip instead.
    m_contents.push_back(New<AudioContent>("tones/lost", "", "lost"));
    Event(Tone("Root/NoCategory", A, 1));
    Load();
    for (auto event : {"NoKey", "NoContent", "NoFile", "NoCategory"})
        EXPECT_TRUE(Core::PostEvent(event)->IsCancelled());
    ExpectWarning("FailedToFindAudioClipKey, NoKey");
    ExpectError("FailedToFindAudioContent, Play (NoContent), Audio Event: NoContent, Audio Clip Key: unlisted");
    ExpectError("FailedToFindAudioClip, Play (NoFile)");
    ExpectError("AudioEventCategoryError, Master");
}

TEST_F(AudioPlayerTest, ChildrenPlayTogetherInTurnInSequenceOrNeverTwiceRunning) {
    Scale("together", Type::Play);
    Scale("next", Type::PlayNext);
    Scale("sequence", Type::PlayAllSequentially);
    Scale("varied", Type::PlayRandomAvoidRepeat);
    Load();
    EXPECT_EQ(Core::PostEvent("together")->GetLaunchedPlaybackInstances().size(), 3u);
    Listen(0.1);
    // PlayNext begins with the second child: B, then C, then round to A and B.
    EXPECT_EQ(MelodyOfPosts("next", 4), "BCAB");
    Core::PostEvent("sequence");
    EXPECT_EQ(Melody(0.4), "ABC");
    auto varied = MelodyOfPosts("varied", 20);
    // adjacent_find returns the end when no two neighbours are equal, so no tone may follow
    // itself.
    EXPECT_EQ(std::ranges::adjacent_find(varied), varied.end()) << varied;
    EXPECT_EQ(std::set(varied.begin(), varied.end()).size(), 3u);
}

// Weights 1, 3 and 0 add up to 4, so a gets about 2000 * 1 / 4 = 500 posts and b the other 1500. A
// probability of 0.25 also gives about 500. The standard deviation is about 19, so the margin of
// 60 is roughly three of them.
TEST_F(AudioPlayerTest, WeightsAndProbabilityDecideHowOftenAClipPlays) {
    Event(Add("weighted"), Type::PlayRandom);
    Tone("weighted/a", A, 1, {"RandomWeight: 1"});
    Tone("weighted/b", B, 1, {"RandomWeight: 3"});
    Tone("weighted/never", C, 1, {"RandomWeight: 0"});
    Event(Tone("rare", A, 1, {"Probability: 0.25"}));
    Load();
    // A copy of the game's generator. If both still yield the same next number at the end,
    // choosing clips drew nothing from the shared sequence.
    auto gameRandom = Random::Shared();
    std::map<std::string, int> counts;
    for (int i = 0; i < 2000; ++i) {
        for (auto event : {"weighted", "rare"})
            if (auto instance = Play(event)) {
                ++counts[instance->AudioClipKey()];
                instance->Stop();
            }
        if (i % 100 == 0) RunFrames(1, 0);
    }
    EXPECT_NEAR(counts["weighted/a"], 500, 60);
    EXPECT_EQ(counts["weighted/b"], 2000 - counts["weighted/a"]);
    EXPECT_NEAR(counts["rare"], 500, 60);
    EXPECT_EQ(gameRandom.Next(), Random::Shared().Next());
}

TEST_F(AudioPlayerTest, ALoopWithALimitOfOneAndAFailingChildRepeatsInOrderUntilItIsStopped) {
    Scale("loop", Type::PlayAllSequentially, {"LoopBranch: 1", "MaxActionInstances: 1", "FadeOut: 0.2"},
          {"Probability: 0"});
    Load();
    auto loop = Core::PostEvent("loop");
    // Child b has a probability of 0 and is skipped without ending the round, and the limit of one
    // does not block the loop's own next round. Of the nine tones that fit into 0.45 s, six show
    // the order.
    EXPECT_EQ(Melody(0.45).substr(0, 6), "ACACAC");
    loop->StopAllPlayback();
    Listen(0.25);
    EXPECT_FALSE(AudioManager::ActiveAudioPlayer()->IsPlaying());
}

TEST_F(AudioPlayerTest, AChildThatFailsAtOnceDoesNotLetTheSequenceAboveRunAhead) {
    Event(Add("story"), Type::PlayAllSequentially);
    Add("story/1");
    // Fails at once while its sibling plays for 0.2 s. This must not count as the end of story/1,
    // or B would start beside A instead of after it.
    Tone("story/1/fails", C, 0.1, {"Probability: 0"});
    Tone("story/1/plays", A, 0.2);
    Tone("story/2", B, 0.1);
    Event(Tone("hopeless", A, 1, {"Probability: 0", "LoopBranch: 1"}));
    Load();
    Core::PostEvent("story");
    EXPECT_EQ(Tones(), "A");
    EXPECT_EQ(Melody(0.5), "AB");
    EXPECT_FALSE(Play("hopeless"));
}

TEST_F(AudioPlayerTest, AFadingStopNeverContinuesALoop) {
    Event(Tone("loop", A, 0.2, {"LoopBranch: 1"}));
    Load();
    for (bool fromPause : {false, true}) {
        auto result = Core::PostEvent("loop");
        auto instance = result->GetFirstLaunchedPlaybackInstance();
        Listen(0.1);
        if (fromPause) instance->Pause(0);
        // The fade of 1 s is longer than the 0.1 s left of the clip. Without the pause the clip
        // runs out during the fade, just when a loop would start its next round, and still no
        // second instance may appear.
        instance->Stop(1);
        Listen(0.3);
        EXPECT_EQ(result->GetLaunchedPlaybackInstances().size(), 1u);
        EXPECT_TRUE(instance->HasStopped);
    }
}

TEST_F(AudioPlayerTest, ADelayRunsInRealTimeAndAStopCancelsIt) {
    Event(Tone("late", A, 1, {"Delay: 0.5"}));
    Event(Tone("never", B, 1));
    Load();
    // With game time standing still, only a delay in real time can run out. The post of never is
    // stopped at 0.2 s, before its 0.3 s are over. Silence is then required up to 0.49 s, and the
    // stretch from 0.49 to 0.52 s catches late as it starts at 0.5 s.
    Time::SetScale(0);
    auto late = Core::PostEvent("late"), never = Core::PostEvent("never", nullptr, 0.3f);
    Listen(0.2);
    never->StopAllPlayback();
    EXPECT_FALSE(late->HasPlayback());
    EXPECT_EQ(PeakIn(Listen(0.29)), 0);
    EXPECT_GT(PeakIn(Listen(0.03)), 0.1f);
    EXPECT_EQ(Tones(), "A");
}

TEST_F(AudioPlayerTest, EachCooldownRefusesPostsUntilItHasPassed) {
    Event(Tone("action", A, 0.05, {"NodeActionCooldown: 0.3"}));
    Event(Tone("leaf", A, 0.05, {"LeafNodeCooldown: 0.3"}));
    auto overridden = Event(Tone("overridden", A, 0.05, {"NodeActionCooldown: 9"}));
    overridden->CooldownOverride = true;
    overridden->Cooldown = {0.3f, 0.3f};
    Add("Branch", {"BranchCooldown: 0.3"});
    Event(Tone("Branch/one", A, 0.05));
    Event(Tone("Branch/other", A, 0.05));
    Load();
    for (auto [first, second] :
         {std::pair("leaf", "leaf"), {"action", "action"}, {"overridden", "overridden"}, {"one", "other"}}) {
        // Posts come at 0, 0.2 and 0.35 s against a cooldown of 0.3 s: accepted, refused,
        // accepted. The last one also shows that a refused post does not restart the cooldown,
        // since that would hold until 0.2 + 0.3 = 0.5 s.
        EXPECT_TRUE(Play(first)) << first;
        Listen(0.2);
        EXPECT_FALSE(Play(second)) << first;
        Listen(0.15);
        EXPECT_TRUE(Play(second)) << first;
    }
}

TEST_F(AudioPlayerTest, ALimitDiscardsTheOldestOfThePostsThatItCounts) {
    Event(Add("few", {"MaxActionInstances: 2"}), Type::PlayNext);
    Event(Tone("few/1", A, 2), Type::Play, "other");
    Tone("few/2", B, 2);
    Tone("few/3", C, 2);
    Event(Tone("each", A, 2, {"MaxActionInstancesPerSceneObject: 1"}));
    Load();
    auto other = Play("other");
    std::vector<Ref<PlaybackInstance>> few;
    // The posts play B, C and A in turn, and the third exceeds the limit of two, so B gives way as
    // the oldest. The event other plays a child of few but is not a post of few, so it is left
    // alone.
    for (int i = 0; i < 3; ++i, Listen(0.01)) few.push_back(Play("few"));
    EXPECT_TRUE(other->HasPlayback());
    EXPECT_EQ(Tones().find('B'), std::string::npos);
    EXPECT_TRUE(few[1]->HasPlayback() && few[2]->HasPlayback());

    // The limit holds per object: a second post for Right ends only Right's first one, and posts
    // without an object do not displace each other.
    auto left = Entity::Make("Left"), right = Entity::Make("Right");
    auto ofLeft = Play("each", left), ofRight = Play("each", right), ofNobody = Play("each");
    EXPECT_TRUE(Play("each", right) && Play("each"));
    EXPECT_FALSE(ofRight->HasPlayback());
    EXPECT_TRUE(ofLeft->HasPlayback() && ofNobody->HasPlayback());
}

TEST_F(AudioPlayerTest, ABranchLimitCanRefuseTheNewestPostInstead) {
    Add("Voices", {"MaxBranchInstances: 1", "DefaultLimitMode: 2"});
    Event(Tone("Voices/first", A, 1));
    Event(Tone("Voices/second", B, 1));
    Load();
    Play("first");
    EXPECT_TRUE(Core::PostEvent("second")->IsCancelled());
    EXPECT_EQ(Tones(), "A");
}

TEST_F(AudioPlayerTest, OnlySoManyDiscardedPostsFadeOutAndTheNewestAlwaysPlays) {
    auto node = Tone("one", A, 2, {"MaxActionInstances: 1", "FadeOutForDiscardedInstances: 0.3"});
    Event(node);
    Load();
    for (int fading : {1, 2}) {
        node->SetParameterValueAndEnable(IntParameter::MaxCountOfDiscardedInstancesFading, fading,
                                         /*runtimeOnly=*/true);
        std::vector<Ref<PlaybackInstance>> posts;
        for (int i = 0; i < 5; ++i, Listen(0.02)) posts.push_back(Play("one"));
        for (int i = 0; i < 5; ++i) {
            ASSERT_TRUE(posts[i]);
            // The five posts are 0.02 s apart, well within the 0.3 s fade. With one fading post
            // allowed, indexes 3 and 4 still play; with two, 2, 3 and 4 do. Index 4 is the newest.
            EXPECT_EQ(posts[i]->HasPlayback(), i >= 4 - fading) << i;
        }
        Listen(0.35);
        EXPECT_EQ(AudioManager::ActiveEmitterCount(), 1);
        node->StopAllPlayback();
    }
}

TEST_F(AudioPlayerTest, ThreeHundredPopsAtOnceNeitherClipNorInterruptTheMusic) {
    Event(Tone("Root/music", A, 2, {"Category: 2"}));
    Event(Tone("pop", C, 0.2, {"Priority: 128"}));
    Load();
    auto music = Play("music");
    Listen(0.1);
    int started = 0;
    for (int i = 0; i < 300; ++i) started += !!Play("pop");
    // The music holds one virtual voice, so the pops share the others and the remaining posts are
    // refused.
    EXPECT_EQ(started, AudioOutput::VIRTUAL_VOICES - 1);
    auto sound = Listen(0.15);
    EXPECT_LT(PeakIn(sound), 1);
    // The limiter turns everything down alike, so the ratio shows how many pops are heard beside the music.
    sound.erase(sound.begin(), sound.begin() + ToFrames(0.05));
    // The pops start together on one tone and add up, so the ratio of C to A counts those heard;
    // the music takes one real voice.
    EXPECT_NEAR(LevelIn(sound, C) / LevelIn(sound, A), AudioOutput::REAL_VOICES - 1, 1);
    Listen(0.6);
    EXPECT_NEAR(Level(A), 1, 0.01);
    EXPECT_EQ(AudioManager::ActiveEmitterCount(), 1);
    ExpectWarning("PlaybackUsedMaxVirtualVoices 256");
    EXPECT_EQ(Information::GetRecord(InfoType::PlaybackExceededMaxRealVoices).Count, 1);
}

TEST_F(AudioPlayerTest, StopActionsEndABranchOrOnlyTheSoundsOfOneObject) {
    auto hums = Add("Hums", {"LoopClip: 1"});
    Event(hums, Type::Stop, "stop");
    Event(hums, Type::StopSpecific, "stop_specific");
    Event(Tone("Hums/a", A, 0.1));
    Event(Tone("Hums/b", B, 0.1));
    Event(Tone("c", C, 2));
    Load();
    auto object = Entity::Make("Bomb");
    Play("a", object);
    Play("b");
    Play("c", object);
    // Without an object this ends nothing, not even b, which has no object either. With Bomb it
    // ends a but not c, which lies outside Hums.
    Core::PostEvent("stop_specific");
    EXPECT_EQ(Tones(), "ABC");
    Core::PostEvent("stop_specific", object);
    EXPECT_EQ(Tones(), "BC");
    Core::PostEvent("stop");
    EXPECT_EQ(Tones(), "C");
    Core::StopAudioEvents("c");
    EXPECT_EQ(Tones(), "");
}

TEST_F(AudioPlayerTest, AnObjectTakesItsLoopsWithItButNotAlwaysItsOneShots) {
    Event(Tone("fuse", A, 0.1, {"LoopClip: 1"}));
    Event(Tone("ticks", A, 0.05, {"LoopBranch: 1"}));
    Event(Tone("crack", B, 1));
    Event(Tone("boom", C, 1, {"Indestructible: 1"}));
    Load();
    for (bool pooled : {true, false}) {
        auto object = pooled ? Pool::Take(Entity::Make("Bomb")) : Entity::Make("Bomb");
        for (auto event : {"fuse", "ticks", "crack", "boom"}) Play(event, object);
        // Still waiting when the object leaves at 0.02 s. It would start at 0.1 s, within the time
        // heard below, so the missing A covers this post too.
        Core::PostEvent("fuse", object, /*delay=*/0.1f);
        Listen(0.02);
        pooled ? Pool::Return(object) : Destroy(object);
        Listen(0.15);
        EXPECT_EQ(Tones(), pooled ? "BC" : "C");
        Listen(1);
        EXPECT_FALSE(AudioManager::ActiveAudioPlayer()->IsPlaying());
    }
}

TEST_F(AudioPlayerTest, FireAndForgetPlaysAtOnceAndCannotBeReached) {
    Event(Tone("quick", A, 0.2, {"ControlType: 1", "Delay: 5", "Volume: 0.5", "Pitch: 2"}));
    Event(Tone("raw", B, 0.2, {"ControlType: 2", "Volume: 0.5", "Pitch: 2"}));
    Load();
    EXPECT_FALSE(Play("quick") || Play("raw"));
    auto sound = Settled();
    // quick is heard at once despite its delay of 5 s, with volume and pitch applied. raw keeps
    // its volume, but its pitch has no effect.
    EXPECT_NEAR(LevelIn(sound, 2 * A), 0.5, 0.01);
    EXPECT_NEAR(LevelIn(sound, B), 0.5, 0.01);
    Listen(0.2);
    EXPECT_FALSE(AudioManager::ActiveAudioPlayer()->IsPlaying());
}

TEST_F(AudioPlayerTest, MutingSilencesOneCategoryAtOnceAndHoldsThroughEverything) {
    auto addTree = [&] {
        Event(Tone("Root/music", A, 0.1, {"Category: 2", "LoopClip: 1"}));
        // back() is the tone added on the line before, so this must come before the next Tone.
        m_nodes.back()->AudioMixerGroupName = "Music";
        Event(Tone("sfx", B, 0.1, {"LoopClip: 1"}));
        Event(Tone("Root/ambience", C, 0.1, {"Category: 3", "LoopClip: 1"}));
        Load();
        Play("sfx");
        Play("ambience");
        return Play("music");
    };
    auto music = addTree();
    for (auto [mute, muted] : {std::pair(&Core::MuteMusic, A), {&Core::MuteSfx, B}, {&Core::MuteAmbience, C}}) {
        Listen(0.05);
        mute(true);
        Listen(0.02);
        auto sound = Listen(0.1);
        // The comparison turns into the expected level: 0 for the muted tone, 1 for the other two.
        for (int tone : {A, B, C}) EXPECT_NEAR(LevelIn(sound, tone), tone != muted, 1e-4) << tone;
        mute(false);
    }
    Core::MuteMusic(true);
    AudioOutput::SetSnapshot("Loud", 0);
    music->SetVolume(1);
    EXPECT_EQ(Tones(), "BC");

    // Starts the engine afresh. The stored setting outlives this, so the music of the rebuilt tree
    // is muted too.
    StaticReset::RunAll();
    StartEngine();
    addTree();
    EXPECT_EQ(DeviceSettings::GetInt("CorvaneAudioMuteMusic"), 1);
    EXPECT_EQ(Tones(), "BC");
    Core::MuteMusic(false);
    EXPECT_EQ(Tones(), "ABC");
}

TEST_F(AudioPlayerTest, APlayerThatIsReplacedStopsEverythingAndRefusesPostsMeanwhile) {
    Event(Tone("track", A, 1, {"FadeOut: 2"}));
    Event(Tone("raw", B, 1, {"ControlType: 2"}));
    auto master = Load();
    Play("raw");
    // Due at 0.1 s, but the player is replaced at 0.05 s. The silence checked after 0.15 s shows
    // that the waiting post is gone as well.
    Core::PostEvent("track", nullptr, /*delay=*/0.1f);
    int endings = 0;
    // Runs inside ResetMasterHierarchy, while the old player is being stopped, so a post made here
    // has to be refused.
    Play("track")->OnPlaybackEnded.Add([&] {
        ++endings;
        EXPECT_FALSE(Play("track"));
    });
    Listen(0.05);
    AudioManager::ResetMasterHierarchy(master);
    EXPECT_EQ(endings, 1);
    Listen(0.1);
    EXPECT_EQ(Tones(), "");
    Play("track");
    EXPECT_NEAR(Level(A), 1, 0.01);
}

TEST_F(AudioPlayerTest, AListenerMayReplaceThePlayerWhileALoopRestarts) {
    auto node = Tone("loop", A, 0.02, {"LoopBranch: 1"});
    Event(node);
    auto master = Load();
    // The listener is added after the post, so it hears the loop's restart and replaces the player
    // in the middle of it. The node may keep no instance or action afterwards.
    Core::PostEvent("loop")->PostedActions[0]->OnPlaybackStarted.Add(
        [&](auto&) { AudioManager::ResetMasterHierarchy(master); });
    Listen(0.1);
    EXPECT_TRUE(node->GetBranchPlaybackInstances().empty() && node->GetBranchPostedActions().empty());
    EXPECT_EQ(Tones(), "");
}

}  // namespace
}  // namespace game::audio
