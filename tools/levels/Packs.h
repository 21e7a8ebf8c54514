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

// Where a level file is played before it is built: at its own place if a pack of the main road names it already, else
// in the middle of the given pack. Such a pack may still be incomplete.
constexpr int DRAFT_PACK = 12;  // By its levels every feature is unlocked.
int NumberOfDraft(const std::string& level, int pack = DRAFT_PACK);

// Makes the game load the given file as the level of that number. The packs for this are written to the scratch folder.
void UseDraft(const std::string& level, int number, const std::string& scratch);
