// Reads the texts in content/sounds that tell how sounds and songs are made.
#pragma once
#include "sounds/Song.h"

namespace game::synth {

struct Script {
    std::vector<Recipe> sounds;
    std::map<std::string, Recipe> instruments;
    std::vector<Song> songs;
};

// file: for messages, which say file and line. Throws Error at the first mistake.
Script ReadScript(const std::string& file, const std::string& text);

// Files to play: a name and its samples.
std::vector<std::pair<std::string, Samples>> Render(const Script& script);

void WriteFile(const std::string& path, const Samples& samples);  // .ogg
Samples ReadFile(const std::string& path);

}  // namespace game::synth
