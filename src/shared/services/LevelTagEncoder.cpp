/*
 * Turns a map from pack name to release tag into a short text for each tag, and back.
 * CompressLevelTags reads the numbers out of the names, groups them by tag and writes them as
 * runs; DecompressLevelTags reads the runs and builds the names again from prefix and number. Both
 * ways need the same prefix. A bad entry is skipped, and the others still count.
 */
#include "shared/services/LevelTagEncoder.h"

#include <set>

#include "engine/core/Game.h"
#include "framework/data/StringUtils.h"

namespace game::services {

using data::StringUtils;

constexpr int MOST_PACKS = 100'000;  // The limit of a run, since a stored text must not fill the memory.

std::vector<int> RunLengthCodec::Encode(std::vector<int> values) {
    // Runs are found among neighbours, so the values must be sorted and their first order is lost:
    // 9, 7, 12, 8 becomes 7, 3, 12, 1. A repeated value opens a run of its own.
    std::sort(values.begin(), values.end());
    std::vector<int> runs;
    for (std::size_t i = 0; i < values.size(); ++i) {
        if (i > 0 && values[i] == values[i - 1] + 1)
            ++runs.back();
        else
            runs.insert(runs.end(), {values[i], 1});
    }
    return runs;
}

std::vector<int> RunLengthCodec::Decode(const std::vector<int>& runs) {
    if (runs.size() % 2) throw ArgumentError("Run list length must be even.");
    std::vector<int> values;
    for (std::size_t i = 0; i < runs.size(); i += 2) {
        if (runs[i + 1] < 1) throw ArgumentError("Each count must be >= 1.");
        // The second check subtracts, because start plus count could overflow. Past it the sum
        // fits an int, so the loop below ends.
        if (runs[i + 1] > MOST_PACKS || runs[i] > INT32_MAX - runs[i + 1]) throw ArgumentError("A run is too long.");
        for (int value = runs[i]; value < runs[i] + runs[i + 1]; ++value) values.push_back(value);
    }
    return values;
}

bool LevelTagEncoder::TryParseNumberFromLevelPackName(const std::string& name, const std::string& prefix, int& number) {
    number = 0;
    auto start = name.rfind(prefix);
    if (name.empty() || start == name.npos) return false;
    start += prefix.size();
    // Without a dot rfind gives npos, the largest value, and the minimum is the end of the name.
    // For "LevelPack12.zip" start is 9 and end is 11, which leaves "12".
    auto end = std::min(name.rfind('.'), name.size());
    auto parsed = start < end ? StringUtils::ParseInt(std::string_view(name).substr(start, end - start)) : std::nullopt;
    if (!parsed) return false;
    number = *parsed;
    return true;
}

LevelTagEncoder::Texts LevelTagEncoder::CompressLevelTags(const Texts& levelTags, const std::string& prefix) {
    OrderedMap<std::string, std::vector<int>> byTag;
    std::set<int> met;
    for (auto& [name, tag] : levelTags) {
        int number;
        if (!TryParseNumberFromLevelPackName(name, prefix, number)) continue;
        // A number can belong to one tag only; the first in the map's order keeps it.
        if (met.insert(number).second)
            byTag[tag].push_back(number);
        else
            LogError("Same level pack number already exists: " + std::to_string(number));
    }
    Texts compressed;
    for (auto& [tag, numbers] : byTag) {
        std::string runs;
        for (int run : RunLengthCodec::Encode(numbers)) runs += (runs.empty() ? "" : ",") + std::to_string(run);
        compressed.Add(tag, runs);
    }
    return compressed;
}

// Returns nothing for a broken text.
static std::vector<int> ReadRuns(const std::string& tag, const std::string& text) {
    std::vector<int> runs;
    for (auto piece : Split(text, ',')) {
        if (piece.empty()) continue;
        auto run = StringUtils::ParseInt(piece);
        if (!run) {
            // One bad number drops the whole text, as leaving it out would turn the counts behind
            // it into starts.
            LogError("Invalid integer '" + std::string(piece) + "' in compressed runs for key '" + tag + "'.");
            return {};
        }
        runs.push_back(*run);
    }
    try {
        return RunLengthCodec::Decode(runs);
    } catch (const Error& e) { LogError("Invalid RLE payload for key '" + tag + "': " + e.what()); }
    return {};
}

LevelTagEncoder::Texts LevelTagEncoder::DecompressLevelTags(const Texts& compressed, const std::string& prefix) {
    Texts tags;
    for (auto& [tag, text] : compressed) {
        if (Trim(text).empty()) continue;
        for (int number : ReadRuns(tag, text)) {
            auto name = prefix + std::to_string(number);
            if (!tags.TryAdd(name, tag)) LogError("Duplicate key '" + name + "': " + tag);
        }
    }
    return tags;
}

}  // namespace game::services
