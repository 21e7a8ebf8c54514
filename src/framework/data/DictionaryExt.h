// Additions to maps of any kind.
#pragma once
#include <algorithm>

#include "framework/data/JsonHelper.h"

namespace game::data {

class DictionaryExt {
public:
    template <class Map>
    static void AddOrSet(Map& dictionary, const typename Map::key_type& key, typename Map::mapped_type val) {
        dictionary[key] = std::move(val);
    }

    // Of texts: a second one follows the first after a comma.
    template <class Map>
    static void AddOrAppend(Map& dictionary, const typename Map::key_type& key, const std::string& val) {
        bool there = std::find_if(dictionary.begin(), dictionary.end(),
                                  [&](auto& entry) { return entry.first == key; }) != dictionary.end();
        auto& text = dictionary[key];
        text = there ? text + ", " + val : val;
    }

    template <class Map> static std::string toJson(const Map& dictionary) { return JsonHelper::Serialize(dictionary); }
};

}  // namespace game::data
