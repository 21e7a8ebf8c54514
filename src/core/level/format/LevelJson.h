// Level documents as text. Stored ones have short keys in the place of the longest ones.
#pragma once
#include <span>
#include <string>

#include "engine/core/Ref.h"

namespace game::level {

class LevelData;

class LevelJson {
public:
    static std::string DecompressJson(std::string_view text);  // It replaces the short keys by the long ones.
    // Both throw a JsonError for a text that is no level document.
    static Ref<LevelData> DeserializeLevelDataFromJson(std::string_view text);
    static Ref<LevelData> DeserializeLevelDataFromUncompressedJson(std::string_view text);

    // For those who write documents.
    static std::string CompressJson(std::string_view text);
    // Cuts off further decimals.
    static std::string RoundValues(std::string_view text, std::string_view fieldName, int decimalCount);

    struct ShortKey {
        std::string_view longKey, shortKey;
    };

    static std::span<const ShortKey> ShortKeys();
};

}  // namespace game::level
