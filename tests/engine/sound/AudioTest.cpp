#include <cstdlib>
#include <thread>

#include "Support.h"
#include "engine/render/Camera.h"
#include "engine/scene/Pool.h"
#include "engine/sound/Audio.h"
#include "engine/sound/AudioOutput.h"
#include "engine/sound/SoundEvent.h"

namespace game {
namespace {

class AudioTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        events = New<SoundEvents>();
    }

    void TearDown() override {
        events = nullptr;
        GameTest::TearDown();
    }

    static Ref<Sound> Silence(double seconds) {
        return New<Sound>(std::vector<Stereo>(static_cast<std::size_t>(ToFrames(seconds))));
    }

    SoundEvent& Event(const std::string& name, int sounds = 1, double seconds = 1) {
        auto& event = events->events[name];
        for (int i = 0; i < sounds; ++i) event.sounds.push_back(Silence(seconds));
        return event;
    }

    static std::vector<int> Semitones(const char* name, int posts) {
        std::vector<int> all;
        for (int i = 0; i < posts; ++i) {
            auto pitch = Audio::PostEvent(name).Voices().at(0)->Pitch();
            all.push_back(static_cast<int>(std::lround(12 * std::log2(pitch))));
            RunFrames(2);
        }
        return all;
    }

    Ref<SoundEvents> events;
};

TEST_F(AudioTest, UnknownNamesAreSilentAndHarmless) {
    auto object = Entity::Make("Bubble");
    for (auto name : {"", "gameplay/not_made_yet"}) {
        auto sound = Audio::PostEvent(name, object, 0.5f);
        EXPECT_FALSE(sound.IsPlaying());
        sound.SetPitch(2);
        sound.Stop();
        Audio::StopEvent(name);
    }
    RunFrames(5);
}

TEST_F(AudioTest, APopAfterAnotherClimbsTheScale) {
    auto& pop = Event("pop");
    pop.climb = {0, 2, 4, 7};
    pop.climbPause = 0.3f;
    Audio::AddEvents(events);
    EXPECT_EQ(Semitones("pop", 6), (std::vector{0, 2, 4, 7, 7, 7}));
    RunFrames(20);
    EXPECT_EQ(Semitones("pop", 2), (std::vector{0, 2}));
}

TEST_F(AudioTest, PopsOfOneMomentFollowEachOther) {
    auto& pop = Event("pop", 1, 0.05);
    pop.climb = {0, 2, 4, 7};
    pop.apart = 0.1f;
    pop.most = 3;
    Audio::AddEvents(events);
    std::vector<SoundHandle> pops;
    for (int i = 0; i < 6; ++i) pops.push_back(Audio::PostEvent("pop"));
    EXPECT_NEAR(pops[3].Voices().at(0)->Pitch(), SemitonesToPitch(7), 1e-4);
    EXPECT_FALSE(pops[4].IsPlaying());  // enough were heard by then
    RunFrames(4);
    EXPECT_TRUE(pops[1].IsPlaying());
    RunFrames(6);
    EXPECT_FALSE(pops[1].IsPlaying());
    EXPECT_TRUE(pops[2].IsPlaying() && pops[3].IsPlaying());
}

TEST_F(AudioTest, SoundsAreChosenInTurnAtRandomOrTogether) {
    for (auto choice : {SoundChoice::Random, SoundChoice::InTurn, SoundChoice::Together}) {
        auto& event = Event(ToString(choice), 0);
        event.choice = choice;
        event.most = 0;
        for (double length : {0.5, 1.5, 2.5}) event.sounds.push_back(Silence(length));
    }
    Audio::AddEvents(events);
    auto length = [](const SoundHandle& sound) {  // tells which one it was
        auto voice = sound.Voices().at(0);
        int seconds = 0;
        for (; voice->IsPlaying(); ++seconds) RunFrames(10, 0.1);
        return seconds;
    };
    std::vector<int> random, inTurn;
    for (int i = 0; i < 12; ++i) random.push_back(length(Audio::PostEvent("Random")));
    for (int i = 0; i < 4; ++i) inTurn.push_back(length(Audio::PostEvent("InTurn")));
    EXPECT_EQ(std::adjacent_find(random.begin(), random.end()), random.end());
    EXPECT_EQ(std::set(random.begin(), random.end()).size(), 3u);
    EXPECT_EQ(inTurn, (std::vector{1, 2, 3, 1}));
    EXPECT_EQ(Audio::PostEvent("Together").Voices().size(), 3u);
}

TEST_F(AudioTest, AnEventKeepsItsLimits) {
    Event("few").most = 2;
    Event("rare").cooldown = 0.1f;
    Event("end").stops = {"few"};
    Audio::AddEvents(events);
    auto a = Audio::PostEvent("few"), b = Audio::PostEvent("few"), c = Audio::PostEvent("few");
    RunFrames(5);
    EXPECT_FALSE(a.IsPlaying());
    EXPECT_TRUE(b.IsPlaying() && c.IsPlaying());
    EXPECT_TRUE(Audio::PostEvent("rare").IsPlaying());
    RunFrames(4);
    EXPECT_FALSE(Audio::PostEvent("rare").IsPlaying());
    RunFrames(2);
    EXPECT_TRUE(Audio::PostEvent("rare").IsPlaying());
    EXPECT_TRUE(Audio::PostEvent("rare", nullptr, 0.5f).IsPlaying());
    EXPECT_TRUE(Audio::PostEvent("rare", nullptr, 0.2f).IsPlaying());  // before the one that still waits
    Audio::PostEvent("end");
    RunFrames(5);
    EXPECT_FALSE(b.IsPlaying() || c.IsPlaying());
    auto last = Audio::PostEvent("few");
    Audio::RemoveEvents(events);
    RunFrames(5);
    EXPECT_FALSE(last.IsPlaying());
    EXPECT_FALSE(Audio::HasEvent("few"));
}

TEST_F(AudioTest, ALoopEndsWithTheLifeOfItsObject) {
    Event("fuse").loop = true;
    Event("boom");
    Audio::AddEvents(events);
    auto original = Entity::Make("Bomb");
    auto pooled = Pool::Take(original), bomb = Entity::Make("Bomb");
    auto a = Audio::PostEvent("fuse", pooled), b = Audio::PostEvent("fuse", bomb), c = Audio::PostEvent("fuse");
    auto boom = Audio::PostEvent("boom", bomb);
    RunFrames(10);
    EXPECT_TRUE(a.IsPlaying() && b.IsPlaying());
    Pool::Return(pooled);
    Destroy(bomb);
    RunFrames(10);
    EXPECT_FALSE(a.IsPlaying() || b.IsPlaying());
    EXPECT_TRUE(boom.IsPlaying());
    RunFrames(100);
    EXPECT_FALSE(boom.IsPlaying());
    EXPECT_TRUE(c.IsPlaying());
}

TEST_F(AudioTest, AnObjectSoundsWithoutCode) {
    Event("hum").loop = true;
    Event("tap");
    Audio::AddEvents(events);
    auto lamp = Instantiate(Assets::Template("Lamp", Json::Parse(R"({"PlaySound": {"event": "hum"}})")));
    EXPECT_EQ(AudioOutput::GetMixer().VoiceCount(), 1);
    auto component = lamp->Components()[0];
    Fields::FindOperation(*component, "Post")(Json("tap"));
    EXPECT_EQ(AudioOutput::GetMixer().VoiceCount(), 2);
    Destroy(lamp);
    RunFrames(60);
    EXPECT_EQ(AudioOutput::GetMixer().VoiceCount(), 0);
}

TEST_F(AudioTest, SoundStandsStillWithTheApplication) {
    Event("pop");
    Audio::AddEvents(events);
    auto pop = Audio::PostEvent("pop");
    RunFrames(30);
    Frame::SetPaused(true);
    RunFrames(100);
    double clock = AudioOutput::GetMixer().Clock();
    EXPECT_TRUE(pop.IsPlaying());
    EXPECT_NEAR(clock, 0.6, 0.02);
    Frame::SetPaused(false);
    RunFrames(30);
    EXPECT_FALSE(pop.IsPlaying());
}

}  // namespace
}  // namespace game
