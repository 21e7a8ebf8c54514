// A tone: layers of waves and noise, each with its own pitch, loudness and colour over time.
#pragma once
#include <vector>

#include "engine/core/Random.h"
#include "engine/sound/Dsp.h"

namespace game::synth {

using Samples = std::vector<Stereo>;

ENUM(Wave, Sine, Triangle, Saw, Square, Noise, Pluck)

struct Pitch {
    float value = 0;  // Hz, or for an instrument a multiple of the note that is played
    bool relative = false;

    float Of(float note) const { return relative ? value * note : value; }
};

using Slide = std::vector<Pitch>;  // It leads from one to the next.

struct Layer {
    Wave wave = Wave::Sine;
    std::vector<Slide> notes;  // They play one after the other, or at once if `every` is 0.
    float every = 0;
    float at = 0;  // In seconds, like all times.
    float level = 1, pan = 0;
    float attack = 0.002f, hold = 0, decay = 0.2f;  // The decay lasts until it is 60 dB lower.
    float sustain = 0, release = 0.1f;  // An instrument falls to this level and keeps it while its note is held.
    float slide = 0;                    // Its pitch and filters move for this time, or always for 0.

    struct {
        float ratio = 0, depth = 0, decay = 0;
    } fm;  // A second sine bends the wave's phase by depth radians.

    struct {
        float hertz = 0, depth = 0;
    } vibrato, tremolo;  // The depth is in semitones, or from 0 to 1.

    struct Filter {
        enum Kind { None, Low, High, Band } kind = None;

        float from = 0, to = 0, resonance = 0.7f;
    };

    std::vector<Filter> filters;
    float drive = 0;
    float wide = 0;  // The cents between left and right. For noise, 1 gives each side its own.
};

constexpr float ENDLESS = 1e9f;

// Adds the layer to the samples, which grow as needed. note: Hz; held: how long the key is down.
void Play(const Layer& layer, float note, float held, float strength, std::size_t start, Random& random, Samples& to);

void AddAt(Samples& to, std::size_t start, const Samples& what, float gain = 1, float pan = 0);
// The caller has made the samples long enough.
void Process(Samples& samples, FilterKind kind, const FilterValues& values);

}  // namespace game::synth
