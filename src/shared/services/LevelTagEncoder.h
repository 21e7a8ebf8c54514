// The level tags of hundreds of packs come from a few releases: they are stored by tag, with the numbers of its packs
// as runs of start and count: "1,3,5,1" are the packs 1, 2, 3 and 5.
#pragma once
#include <string>
#include <vector>

#include "engine/core/OrderedMap.h"

namespace game::services {

struct RunLengthCodec {
    static std::vector<int> Encode(std::vector<int> values);
    static std::vector<int> Decode(const std::vector<int>& runLengthEncodedList);  // Throws for a broken list.
};

struct LevelTagEncoder {
    using Texts = OrderedMap<std::string, std::string>;
    static Texts CompressLevelTags(const Texts& levelTags, const std::string& levelPackPrefix);
    static Texts DecompressLevelTags(const Texts& compressed, const std::string& levelPackPrefix);
    static bool TryParseNumberFromLevelPackName(const std::string& levelPackName, const std::string& levelPackPrefix,
                                                int& levelPackNumber);  // 12 for "LevelPack12.zip"
};

}  // namespace game::services
