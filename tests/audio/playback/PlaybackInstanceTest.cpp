/*
 * Checks what is actually heard of a playback, from its first sample to its end. A test posts
 * tones or renders a click, advances time with Listen and measures levels, peaks or positions in
 * the returned samples. Calls made between a post and the first Listen must already shape the
 * first sample. Further tests cover the reuse of emitters and posts, listeners, pausing, filters,
 * position in the view, and numbers that are not finite.
 */
#include "audio/AudioTreeTest.h"
#include "audio/playback/AudioEmitter.h"
#include "engine/render/Camera.h"

namespace game::audio {
namespace {

class PlaybackInstanceTest : public AudioTreeTest {
protected:
    // Plays a sound with the given parameters on its own, and returns all that is heard of it.
    std::vector<Stereo> Render(const std::vector<Stereo>& sound, Entries entries, double seconds) {
        // The counter gives each call its own sound, node and bundle name, so several renderings
        // in one test do not replace each other.
        auto name = "sound" + std::to_string(++m_rendered);
        Assets::Put(name, New<Sound>(sound));
        m_contents.push_back(New<AudioContent>(name, "", name));
        entries.insert(entries.end(), {"_audioClipEnabled: 1", "_audioClipKey: " + name});
        Event(Add(name, entries));
        Load(name + "-bundle");
        Play(name);
        auto heard = Listen(seconds);
        // Lets the rest of the sound and its echoes die away, so that they do not leak into the
        // next rendering.
        Listen(1);
        return heard;
    }

    static std::vector<Stereo> Click() {
        std::vector<Stereo> click(1000);
        click[200] = {0.5f, 0.5f};
        return click;
    }

    // Compares signed samples, so a strong negative peak does not count, and the first of several
    // equal maxima wins.
    static std::ptrdiff_t LoudestFrame(const std::vector<Stereo>& sound, float Stereo::* side) {
        return std::ranges::max_element(sound, {}, side) - sound.begin();
    }

    // Sums squares of the left side only. The rendering must last at least until the second time,
    // or at() throws.
    static float Energy(const std::vector<Stereo>& sound, double from, double to) {
        float sum = 0;
        for (int i = ToFrames(from); i < ToFrames(to); ++i) sum += std::pow(sound.at(i).left, 2.0f);
        return sum;
    }

    int m_rendered = 0;
};

TEST_F(PlaybackInstanceTest, WhatACallerSetsAfterThePostHoldsFromTheFirstSample) {
    Event(Tone("pop", A, 1, {"Volume: 0.8", "Pitch: 0.8"}));
    Load();
    auto result = Core::PostEvent("pop");
    result->SetVolume(0.25f);
    result->SetPitch(3);
    EXPECT_LT(PeakIn(Listen(0.03)), 0.2f * AMPLITUDE * 1.01f);
    // The volumes multiply, 0.8 * 0.25 = 0.2, but SetPitch sets the resulting pitch: 3, not 0.8 *
    // 3 = 2.4. A pitch set on the instance node below does multiply, so 2.5 * 0.8 = 2.
    EXPECT_NEAR(Level(3 * A), 0.2, 0.002);

    auto instance = result->GetFirstLaunchedPlaybackInstance();
    instance->InstanceNode()->SetParameterValueAndEnable(FloatParameter::Pitch, 2.5f, /*runtimeOnly=*/true);
    instance->SetPan(1);
    auto sound = Settled();
    EXPECT_NEAR(LevelIn(sound, 2 * A, &Stereo::right), 0.2, 0.002);
    EXPECT_EQ(LevelIn(sound, 2 * A, &Stereo::left), 0);
}

TEST_F(PlaybackInstanceTest, FadesAreHalfwayAtHalfTheirTime) {
    Event(Tone("pad", A, 3, {"FadeIn: 0.5", "FadeOut: 1"}));
    Load();
    auto pad = Play("pad");
    // The window from 0.24 s to 0.28 s covers the middle of the fade of 0.5 s, where half the
    // amplitude is about -6 dB. The fade-out of 1 s is measured the same way around 0.5 s.
    Listen(0.24);
    EXPECT_NEAR(ToDecibels(LevelIn(Listen(0.04), A)), -6, 0.3);
    Listen(0.3);
    EXPECT_EQ(pad->Emitter()->GetState(), AudioEmitter::State::Playing);
    pad->Stop();
    Listen(0.48);
    EXPECT_NEAR(ToDecibels(LevelIn(Listen(0.04), A)), -6, 0.3);
    EXPECT_TRUE(pad->HasPlayback());
    Listen(0.5);
    EXPECT_TRUE(pad->HasStopped);
}

TEST_F(PlaybackInstanceTest, PauseResumeAndStopKeepThePlaceAndNeverClick) {
    Event(Tone("pad", A, 3));
    Load();
    auto pad = Play("pad");
    std::vector<Stereo> all;
    auto levelAfter = [&](double seconds) {
        std::ranges::copy(Listen(seconds), std::back_inserter(all));
        auto sound = Listen(0.05);
        std::ranges::copy(sound, std::back_inserter(all));
        return LevelIn(sound, A);
    };
    EXPECT_NEAR(levelAfter(0.05), 1, 0.01);
    pad->Pause(0.1f);
    EXPECT_EQ(levelAfter(1), 0);
    // About 0.1 s had played before the pause, and its fade of 0.1 s still moves the sound on. The
    // silent second that follows does not count.
    EXPECT_NEAR(pad->PlaybackTime(), 0.19, 0.02);
    pad->Resume(0);
    EXPECT_NEAR(levelAfter(0.02), 1, 0.01);
    EXPECT_EQ(pad->Emitter()->FadeFactor(), 1);
    pad->Stop(0.5f);
    EXPECT_LT(levelAfter(0.2), 0.7);
    // The stop is still fading out, so the playback can be taken back before it ends.
    pad->Resume(0.1f);
    EXPECT_NEAR(levelAfter(0.5), 1, 0.01);
    pad->Stop(0);
    EXPECT_EQ(levelAfter(0.02), 0);

    // A sine changes fastest at its zero crossing, by amplitude * 2 * pi * frequency / sample rate
    // for each frame. A larger step than that, with a margin of 20 percent, would be a click, even
    // where the fade time given is 0.
    float steepestOfTheTone = AMPLITUDE * 2 * PI * A / SAMPLE_RATE;
    for (std::size_t i = 1; i < all.size(); ++i) ASSERT_LT((all[i] - all[i - 1]).Peak(), 1.2f * steepestOfTheTone) << i;
}

TEST_F(PlaybackInstanceTest, AnInstanceThatHasEndedCannotReachTheNextUserOfItsEmitter) {
    Event(Tone("short", A, 0.02, {"LowPassFilter: 1", "LowPassCutoff: 100", "PitchRandomization: 1.2|1.5"}));
    Event(Tone("long", B, 1));
    Load();
    auto ended = Play("short");
    auto emitter = ended->Emitter();
    EXPECT_TRUE(Range(1.2f, 1.5f).Contains(ended->GetCombinedValue(FloatParameter::Pitch)));
    Listen(0.1);
    // The rest of the test has a point only if the emitter is really used again, hence the
    // assertion. A pitch of 1.2 to 1.5 left over from the first sound would move the second away
    // from B.
    ASSERT_EQ(Play("long")->Emitter(), emitter);
    ended->SetVolume(0);
    ended->Stop();
    EXPECT_FALSE(ended->InstanceNode());
    EXPECT_NEAR(Level(B), 1, 0.01);
}

TEST_F(PlaybackInstanceTest, ANewPostInheritsNothingFromAnOldOneAndLeavesAKeptOneAlone) {
    Event(Tone("a", A, 1));
    Event(Tone("b", B, 1));
    Load();
    int notices = 0;
    auto kept = Core::PostEvent("a"), dropped = Core::PostEvent("a", Entity::Make("Thing"));
    dropped->PostedActions[0]->OnPlaybackEnded.Add([&](const Ref<PlaybackInstance>&) { ++notices; });
    dropped->PostedActions[0]->OnPlaybackStarted.Add([&](const Ref<PlaybackInstance>&) { ++notices; });
    dropped->GetFirstLaunchedPlaybackInstance()->OnPlaybackStarted.Add([&] { ++notices; });
    dropped->SetRealtimeParameterInput("Speed", 1);
    kept->StopAllPlayback();
    // Gives up the test's own reference as soon as the playback is stopped, while kept goes on
    // holding its result.
    std::exchange(dropped, nullptr)->StopAllPlayback();
    Listen(0.05);

    // Both posts are held at the same time, so neither can take over the result of the other.
    for (auto& result : {Core::PostEvent("b"), Core::PostEvent("b")}) {
        ASSERT_EQ(result->GetLaunchedPlaybackInstances().size(), 1u);
        EXPECT_FALSE(result->IsCancelled() || result->GetFirstLaunchedPlaybackInstance()->HasStopped);
        EXPECT_FALSE(result->PostedActions[0]->TrackedSceneObject());
        EXPECT_TRUE(result->PostedActions[0]->GetRealtimeParameterInputs().empty());
    }
    // Stopping through the old result once more must not touch the new sounds, even if they use
    // what its playback used before.
    kept->StopAllPlayback();
    EXPECT_EQ(kept->GetFirstLaunchedPlaybackInstance()->AudioEventName(), "a");
    EXPECT_EQ(Tones(), "B");
    Listen(1.1);
    // The wait outlasts the tones of b, so a listener left over from the dropped post would have
    // raised the count.
    EXPECT_EQ(notices, 1);
}

TEST_F(PlaybackInstanceTest, AListenerThatFailsDoesNotKeepOthersFromHearingOfTheEnd) {
    Event(Tone("tick", A, 0.02));
    Load();
    auto result = Core::PostEvent("tick");
    auto instance = result->GetFirstLaunchedPlaybackInstance();
    std::string order;
    result->PostedActions[0]->OnPlaybackEnded.Add([&](auto&) {
        order += "post ";
        throw Error("a broken listener");
    });
    // The flag must already be set when listeners hear of the end. The exception of the post's
    // listener, which runs first, ends up as a logged error.
    instance->OnPlaybackEnded.Add([&] { order += instance->HasStopped ? "instance" : "too early"; });
    Listen(0.1);
    EXPECT_EQ(order, "post instance");
    ExpectError("a broken listener");
}

TEST_F(PlaybackInstanceTest, SoundStandsStillWithTheApplication) {
    Event(Tone("pop", A, 1));
    Load();
    auto pop = Play("pop");
    Listen(0.6);
    Frame::SetPaused(true);
    Listen(2);
    Frame::SetPaused(false);
    // 0.6 + 0.3 = 0.9 s of the tone have passed here; the 2 s of the pause do not count. The next
    // 0.2 s go beyond its length of 1 s.
    Listen(0.3);
    EXPECT_TRUE(pop->HasPlayback());
    Listen(0.2);
    EXPECT_FALSE(pop->HasPlayback());
}

TEST_F(PlaybackInstanceTest, AStereoDelayHoldsBackOneSideAndLowersTheOther) {
    Load();
    auto late = Render(Click(), {"StereoDelayPanning: 0.001"}, 0.1);
    // 0.001 s is 48 frames at 48000 frames per second. A positive value delays the right side and
    // lowers the left to 0.85 of it; a negative one delays the left.
    EXPECT_EQ(LoudestFrame(late, &Stereo::right) - LoudestFrame(late, &Stereo::left), 48);
    EXPECT_NEAR(late[LoudestFrame(late, &Stereo::left)].left / PeakIn(late), 0.85, 1e-3);
    auto early = Render(Click(), {"StereoDelayPanning: -0.001"}, 0.1);
    EXPECT_EQ(LoudestFrame(early, &Stereo::right) - LoudestFrame(early, &Stereo::left), -48);
}

TEST_F(PlaybackInstanceTest, FiltersTakeTheirValuesInTheUnitsOfTheTree) {
    Load();
    auto lagOf = [&](Entries entries) {
        // Rendering the same click without a filter as well cancels any delay that both share. The
        // dry part is turned off in the cases below, so the loudest frame is the delayed one.
        auto dry = Render(Click(), {}, 0.4), wet = Render(Click(), entries, 0.4);
        return static_cast<double>(LoudestFrame(wet, &Stereo::left) - LoudestFrame(dry, &Stereo::left)) / SAMPLE_RATE;
    };
    EXPECT_NEAR(lagOf({"EchoFilter: 1", "EchoDelay: 0.25", "EchoDryMix: 0", "EchoDecayRatio: 0"}), 0.25, 0.004);
    // The chorus delay is in milliseconds, 80 for 0.08 s, while the echo and the reflections take
    // seconds.
    EXPECT_NEAR(lagOf({"ChorusFilter: 1", "ChorusDelay: 80", "ChorusDryMix: 0", "ChorusDepth: 0"}), 0.08, 0.004);
    EXPECT_NEAR(lagOf({"ReverbFilter: 1", "ReverbDryLevel: -10000", "ReverbLevel: -10000", "ReverbReflectionsLevel: 0",
                       "ReverbReflectionsDelay: 0.2"}),
                0.2, 0.004);

    auto tailOf = [&](const std::string& entry) {
        // Starting at 0.05 s leaves out the click itself, which comes at frame 200, and measures
        // the reverberation alone.
        return Energy(Render(Click(), {"ReverbFilter: 1", "ReverbDecayTime: 0.5", entry}, 0.4), 0.05, 0.4);
    };
    float tail = tailOf("ReverbRoom: 0");
    // Levels are in hundredths of a decibel, so -600 lowers the tail by 6 dB. The factor is 10
    // because energies are compared, not amplitudes.
    EXPECT_NEAR(10 * std::log10(tailOf("ReverbRoom: -600") / tail), -6, 0.2);
    EXPECT_LT(tailOf("ReverbRoomHF: -10000"), 0.8f * tail);
    for (auto entry : {"ReverbRoomLF: -10000", "ReverbDensity: 0"})
        EXPECT_GT(std::abs(tailOf(entry) / tail - 1), 0.005) << entry;
    // Diffusion keeps the energy, but spreads it over many small echoes.
    auto loudestEchoOf = [&](const std::string& entry) {
        return PeakIn(Render(Click(), {"ReverbFilter: 1", "ReverbDryLevel: -10000", entry}, 0.4));
    };
    EXPECT_GT(loudestEchoOf("ReverbDiffusion: 0"), 1.5f * loudestEchoOf("ReverbDiffusion: 100"));
}

TEST_F(PlaybackInstanceTest, AFilterWorksFromTheFirstSampleAndFollowsItsNode) {
    auto node = Tone("bright", C, 1, {"LowPassFilter: 1", "LowPassCutoff: 200"});
    Event(node);
    Load();
    auto instance = Play("bright");
    EXPECT_LT(PeakIn(Listen(0.05)), 0.03f * AMPLITUDE);
    Core::SetParameterValue(instance, FloatParameter::LowPassCutoff, C);
    EXPECT_NEAR(Level(C), 1, 0.05);  // At its cutoff, a filter with a resonance of 1 passes everything.
    // Set on the content node, not on the instance, and still heard in the sound that is already
    // playing.
    node->SetParameterValueAndEnable(BoolParameter::HighPassFilter, true, /*runtimeOnly=*/true);
    EXPECT_LT(Level(C), 0.3);
    node->SetParameterValueAndEnable(BoolParameter::BypassEffects, true, /*runtimeOnly=*/true);
    EXPECT_NEAR(Level(C), 1, 0.01);
}

TEST_F(PlaybackInstanceTest, ASoundFollowsItsObjectAcrossTheView) {
    Event(Tone("leans", A, 2, {"SpatialBlend: 0.4"}));
    Event(Tone("fades", B, 2, {"SpatialBlend: 1", "Spread: 180", "MinDistance: 1", "MaxDistance: 5"}));
    Event(Tone("passes", C, 2, {"SpatialBlend: 1", "Spread: 180", "DopplerLevel: 10"}));
    Load();
    auto camera = Entity::Make("Camera")->Add<Camera>();
    auto object = Entity::Make("Bubble");
    object->SetPosition({3, 0});
    Play("leans", object);
    Play("fades", object);
    auto sound = Settled();
    // A blend of 0.4 applies 40 percent of the panning, which leaves the far side at 1 - 0.4 = 0.6
    // of the near one.
    EXPECT_NEAR(LevelIn(sound, A, &Stereo::left) / LevelIn(sound, A, &Stereo::right), 0.6, 0.01);
    // At a distance of 3 between 1 and 5, the level is (5 - 3) / (5 - 1) = 0.5. At a distance of
    // 1, the minimum, it is full again.
    EXPECT_NEAR(LevelIn(sound, B), 0.5, 0.01);
    object->SetPosition({-1, 0});
    sound = Settled();
    EXPECT_GT(LevelIn(sound, A, &Stereo::left), LevelIn(sound, A, &Stereo::right) + 0.1f);
    EXPECT_NEAR(LevelIn(sound, B), 1, 0.01);

    Play("passes", object);
    auto leaving = Frame::Updates().Add([&] { object->SetPosition(object->Position() - Vec2(0.0343f, 0)); });
    // The speed of the object, multiplied by the Doppler level of 10, comes to a tenth of the
    // speed of sound, so the tone drops to C / (1 + 0.1).
    EXPECT_GT(Level(C / 1.1), 0.9);
    // The callback refers to the local variable object, so it has to be removed before the test
    // returns.
    leaving.Dispose();
}

TEST_F(PlaybackInstanceTest, NoNumberFromContentOrACallerCanSpoilTheMix) {
    // The product of two volumes of 3E+38 exceeds the range of a float. The child huge sets its
    // own fade to 0 and is heard at once, while slow inherits a fade that practically never ends.
    Add("Huge", {"Volume: 3E+38", "Pitch: 3E+38", "FadeIn: 3E+38", "StereoDelayPanning: 1E+30", "EchoFilter: 1",
                 "EchoDecayRatio: 50", "EchoWetMix: 3E+38", "ReverbFilter: 1", "ReverbLevel: 1E+9", "LoopClip: 1"});
    Event(Tone("Huge/huge", A, 1, {"Volume: 3E+38", "FadeIn: 0"}));
    Event(Tone("Huge/slow", A, 1));
    Event(Tone("plain", B, 3));
    Load();
    auto huge = Play("huge"), slow = Play("slow"), plain = Play("plain");
    Listen(0.05);
    // NaN is tried along with both infinities, because it compares false with everything and can
    // slip through a simple limit.
    for (float bad : {NAN, INFINITY, -INFINITY}) {
        plain->SetVolume(bad);
        plain->SetPitch(bad);
        plain->SetPan(bad);
        plain->SetEmitterParameterValue(FloatParameter::LowPassCutoff, bad);
        plain->Pause(bad);
        plain->Resume(bad);
        EXPECT_LT(PeakIn(Listen(0.3)), 1);
    }
}

}  // namespace
}  // namespace game::audio
