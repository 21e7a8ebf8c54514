// Turns the level files of content/levels into the packs that the game reads.
#pragma once
#include <string>
#include <vector>

struct PackSource {
    std::string name;
    std::vector<std::string> levels;  // Files of content/levels, such as "basics/Hilltop".
};

// Reads the lists in content/levels/packs, in the order of their numbers.
std::vector<PackSource> FindPacks(const std::string& content);

// Writes the packs into the generated content folder. Throws one error that lists the mistakes of all levels.
void WritePacks(const std::vector<PackSource>& packs, const std::string& content, const std::string& generated);

// Makes the game load the given file as DRAFT_LEVEL, by which every feature is unlocked. The packs for this are
// written to the scratch folder.
constexpr int DRAFT_LEVEL = 115;
void UseDraft(const std::string& level, const std::string& scratch);
