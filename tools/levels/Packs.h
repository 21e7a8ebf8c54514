// Turns the level files of content/levels into the packs that the game reads.
#pragma once
#include <string>
#include <vector>

struct PackSource {
    std::string name;
    std::vector<std::string> levels;  // Files of content/levels, such as "basics/Hilltop".
};

// The levels of a game mode beside the main road are a row of their own, named after their folder in
// content/levels/packs.
constexpr const char *PEAK_ROW = "peak", *EXPERT_ROW = "expert";
constexpr int LEVELS_PER_ROUND = 5;  // Each five levels of such a row climb from an easy one to a very hard one.

// Reads the lists in content/levels/packs, or in the folder of a row, in the order of their numbers.
std::vector<PackSource> FindPacks(const std::string& content, const std::string& row = "");

// These write the packs into the generated content folder. They throw one error that lists the mistakes of all levels.
void WritePacks(const std::vector<PackSource>& packs, const std::string& content, const std::string& generated);
void WriteRows(const std::string& content, const std::string& generated);  // Those of the game modes.

// Makes the game load the given file as DRAFT_LEVEL, by which every feature is unlocked. The packs for this are
// written to the scratch folder.
constexpr int DRAFT_LEVEL = 115;
void UseDraft(const std::string& level, const std::string& scratch);
