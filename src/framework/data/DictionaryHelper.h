// Merging and printing maps of any kind, and untyped JSON objects.
#pragma once
#include "engine/core/Fields.h"

namespace game::data {

class DictionaryHelper {
public:
    template <class Map> static void MergeDictionary(Map& mine, const Map& theirs) {  // Their values win.
        for (auto& [key, value] : theirs) mine[key] = value;
    }

    // recursive: an object that meets an object is merged, too; what lies deeper is replaced as a whole.
    static void MergeDictionary(Json& mine, const Json& theirs, bool recursive = false);

    template <class Map> static void MergeDictionaryIfNotNull(Map& mine, const Map* theirs) {
        if (theirs) MergeDictionary(mine, *theirs);
    }

    // For people, not for a reader: {a:1,b:null}
    template <class Map> static std::string DictionaryToJson(const Map& dictionary) {
        return Print(WriteJson(dictionary));
    }

private:
    static std::string Print(const Json& object);
};

}  // namespace game::data
