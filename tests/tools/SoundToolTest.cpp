/*
 * Renders sounds from short scripts and measures the result, since samples can't be compared with
 * a fixed text. The first tests go from ReadScript through Render to Measure and check pitch,
 * loudness and length within a tolerance. Others check the messages for faulty scripts, and the
 * last one measures the sound files that the game itself carries.
 */
#include "Support.h"
#include "engine/scene/Content.h"
#include "sounds/Measure.h"
#include "sounds/Script.h"

namespace game {
namespace {
using namespace synth;

class SoundToolTest : public GameTest {
protected:
    // Keeps the samples of the first sound in the script. With no sound at all, at(0) throws
    // instead of reading past the end.
    static Samples Make(const std::string& text) { return Render(ReadScript("test.txt", text)).at(0).second; }

    // Cuts out the time between two moments in seconds. Both must lie within the sound, as the
    // iterators are not checked.
    static Samples Part(const Samples& all, double from, double to) {
        return {all.begin() + ToFrames(from), all.begin() + ToFrames(to)};
    }
};

TEST_F(SoundToolTest, ALineMakesASound) {
    auto m = Measure(Make("ping:\n  sine A5 decay 0.5 attack 0.01\n  noise decay 0.05 high 2000 level 0.2\n"));
    EXPECT_NEAR(m.pitch, 880, 6);
    EXPECT_NEAR(m.loudness, -16, 0.2);
    EXPECT_NEAR(m.seconds, 0.5, 0.15);
    EXPECT_LT(m.peak, -1);
    EXPECT_LT(m.end, 1e-3);
    auto slide = Make("up:\n  sine 200>1600 slide 0.4 hold 0.8 decay 0.1\n");
    // The slide from 200 to 1600 Hz ends after 0.4 seconds and the tone is held until 0.8, so this
    // part has just the final pitch.
    EXPECT_NEAR(Measure(Part(slide, 0.5, 0.8)).pitch, 1600, 10);
    auto notes = Make("run:\n  triangle C5,E5,G5 every 0.3 decay 0.5\n");
    // The notes begin at 0, 0.3 and 0.6 seconds. From 0.62 on the third one leads, and G5 is 784
    // Hz.
    EXPECT_NEAR(Measure(Part(notes, 0.62, 0.9)).pitch, 784, 10);
    EXPECT_EQ(Render(ReadScript("test.txt", "hit: takes 3\n  noise\n")).size(), 3u);
}

TEST_F(SoundToolTest, WavesKeepTheirPitch) {
    for (auto wave : {"sine", "triangle", "saw", "square", "pluck"}) {
        auto m = Measure(Make(std::string("note:\n  ") + wave + " A4 hold 1 decay 0.2\n"));
        EXPECT_NEAR(m.pitch, 440, 6) << wave;
    }
}

TEST_F(SoundToolTest, PatternsFollowTheChords) {
    struct Case {
        const char *chord, *token, *settings;
        float hertz;
    };

    // A number is a step of the chord, counted from its root. In Am the 3 is C4 at 261.6 Hz, so
    // the root is the A below it, while with "close" the 1 is heard at 440. The 10 of C is its 3
    // an octave higher: 2 * 329.6 = 659.2. F#5 is a note by name and ignores the chord G.
    const Case cases[] = {{"C", "1", "octave 4", 261.6f},     {"C", "3", "octave 4", 329.6f},
                          {"Am", "3", "octave 4", 261.6f},    {"F", "5", "octave 4", 261.6f},
                          {"G7", "7", "octave 4", 349.2f},    {"C", "10", "octave 4", 659.3f},
                          {"Am", "1", "octave 4 close", 440}, {"Fm", "3", "octave 4", 207.7f},
                          {"Bb", "1", "octave 4", 233.1f},    {"G", "F#5", "", 740}};
    for (auto& c : cases) {
        std::string song = std::string("instrument flute:\n  sine x1 sustain 1\nsong s: tempo 120\n  section A: ") +
                           c.chord + "\n    flute " + c.settings + ": " + c.token + "\n  order: A\n";
        EXPECT_NEAR(Measure(Make(song)).pitch, c.hertz, 6) << c.chord << " " << c.token;
    }
}

TEST_F(SoundToolTest, ALoopHearsItsOwnTail) {
    // The bell is struck at 3.5 seconds and rings for longer than the half second that is left.
    // What passes the end must be laid over the beginning, where no bell is struck.
    auto song = Make(
        "instrument bell:\n  sine x1 decay 2\nsong s: tempo 120 loop room 0.2 1\n  section A: C C\n    bell: . . . . | "
        ". . . x\n"
        "  order: A\n");
    // At tempo 120 a beat takes 0.5 seconds. Two chords of four beats each make 4 seconds, and the
    // tail must not lengthen the file, or the loop would lose its beat.
    EXPECT_EQ(song.size(), static_cast<std::size_t>(4 * SAMPLE_RATE));
    EXPECT_NEAR(Measure(Part(song, 0, 0.4)).pitch, 261.6, 6);  // It is struck half a second before the end.
    EXPECT_LT(std::fabs(song.front().left - song.back().left), 0.02f);
}

TEST_F(SoundToolTest, MistakesNameFileAndLine) {
    struct Case {
        const char *text, *message;
    };

    // Lines are counted from 1 and empty ones count too, as the third case shows. The last two
    // mistakes are checked without a line.
    const Case cases[] = {
        {"  sine C5\n", "test.txt:1: this belongs to no sound"},
        {"a:\n  sinus C5\n", "test.txt:2: \"sinus\" is no wave"},
        {"a:\n  sine H5\n", "test.txt:2: a note begins with"},
        {"a:\n\n  sine C5 attack\n", "test.txt:3: a number is missing"},
        {"a:\n  sine C5 attack soft\n", "test.txt:2: \"soft\" stands where a number is expected"},
        {"a:\n  sine C5 colour 3\n", "test.txt:2: \"colour\" is no setting here"},
        {"a:\n  noise\na:\n", "test.txt:3: a stands here twice"},
        {"song s:\n  section A: Cx\n", "test.txt:2: \"Cx\" is no chord"},
        {"song s:\n  section A: C\n    flute: x\n  order: A\n", "there is no instrument flute"},
        {"song s:\n  section A: C\n  order: B\n", "song s has no section B"},
    };
    for (auto& c : cases) {
        try {
            Make(c.text);
            ADD_FAILURE() << "accepted: " << c.text;
        } catch (const Error& e) { EXPECT_NE(std::string(e.what()).find(c.message), std::string::npos) << e.what(); }
    }
}

// Nobody hears each sound after every change, so this listens for what hurts.
TEST_F(SoundToolTest, TheGamesSoundsArePleasant) {
    int count = 0;
    for (auto& name : Content::List(".ogg")) {
        if (!name.starts_with("sounds/")) continue;
        SCOPED_TRACE(name);
        // The listed names have no ending, so it is added again to find the file.
        auto samples = ReadFile(Content::Find(name + ".ogg"));
        auto m = Measure(samples);
        ++count;
        EXPECT_LT(m.peak, -0.3f) << "clips";
        EXPECT_LT(m.shrill, 0.25f);
        EXPECT_GT(m.phone, -6.5f) << "is lost on a small speaker";
        EXPECT_LT(std::fabs(m.offset), 0.003f);
        EXPECT_LT(std::fabs(samples.front().left), 0.1f) << "begins with a click, if it is no loop";
        EXPECT_LT(std::fabs(samples.front().left - samples.back().left), 0.05f) << "its ends do not meet";
    }
    // Without this, an empty list of sounds would pass, since the loop would check nothing.
    EXPECT_GT(count, 50);
}

}  // namespace
}  // namespace game
