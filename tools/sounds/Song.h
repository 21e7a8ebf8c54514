// A song: instruments that play patterns over chords. The language is told in content/sounds/README.md.
#pragma once
#include <map>
#include <string>

#include "sounds/Tone.h"

namespace game::synth {

struct FilterUse {
    FilterKind kind;
    FilterValues values;
};

struct Recipe {  // It is a sound, or an instrument if its pitches are relative.
    std::string name;
    std::vector<Layer> layers;
    std::vector<FilterUse> filters;
    float louder = 0;     // In dB.
    int takes = 1;        // It makes so many files, each a little different.
    float detune = 0.6f;  // The takes differ by at most so many semitones.
};

struct Chord {
    int root = 0;                // In semitones above C.
    std::array<int, 7> steps{};  // The semitones of its own scale above the root.
    static Chord Parse(std::string_view name);
};

// "A4", "C#5"; throws for anything else. 69 is the A of 440 Hz.
int ParseNote(std::string_view name);

inline float NoteHertz(float note) { return 440 * std::exp2((note - 69) / 12); }

struct Part {
    std::string instrument;
    int octave = 4;
    float level = 1, pan = 0, room = 1;
    bool close = false;  // It brings all notes into one octave, so that chords follow each other by small steps.
    std::vector<std::vector<std::string>> bars;
};

struct Section {
    std::string name;
    std::vector<std::vector<Chord>> bars;
    std::vector<Part> parts;
};

struct Song {
    std::string name;
    float tempo = 100;
    int beats = 4;
    float swing = 0.5f;  // The second half of a beat begins there.
    bool loop = false;
    float room = 0, roomSeconds = 1.5f;
    float louder = 0;
    std::vector<Section> sections;
    std::vector<std::string> order;
};

Samples Render(const Recipe& recipe, int take = 0);
Samples Render(const Song& song, const std::map<std::string, Recipe>& instruments);

}  // namespace game::synth
