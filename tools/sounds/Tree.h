// Compiles the short files of content/sounds/tree into audio bundles. content/sounds/README.md describes the format.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/core/Json.h"

namespace game::synth {

struct TreeFile {
    std::string name, text;
};

// The files of each sound, by the sound's name: "obstacles/rock_hit" has "obstacles/rock_hit1" and its other takes.
using ClipCatalog = std::map<std::string, std::vector<std::string>>;

// Returns the assets by their names: one AudioBundle for each bundle, and "Local", the radio module that loads the
// bundles which are not remote. Throws an error that names the file and the line of a mistake.
std::map<std::string, Json> CompileTree(const std::vector<TreeFile>& files, const ClipCatalog& clips);

}  // namespace game::synth
