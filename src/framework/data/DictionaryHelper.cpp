/*
 * Merges one JSON object into another, member by member, and prints objects in a short form
 * without quotes around names and texts.
 */
#include "framework/data/DictionaryHelper.h"

#include "engine/core/Game.h"

namespace game::data {

void DictionaryHelper::MergeDictionary(Json& mine, const Json& theirs, bool recursive) {
    if (theirs.GetKind() != Json::Object) throw ArgumentError("only an object can be merged, not " + theirs.Write());
    for (auto& [name, value] : theirs.Members()) {
        auto& old = mine[name];
        if (recursive && old.GetKind() == Json::Object && value.GetKind() == Json::Object) {
            Json merged = old;
            // This call leaves recursive at false, which ends the descent after one level:
            // {a:{b:1,c:{d:1}}} merged with {a:{c:{e:2}}} gives {a:{b:1,c:{e:2}}}.
            MergeDictionary(merged, value);
            mine.Set(name, std::move(merged));
        } else {
            mine.Set(name, value);
        }
    }
}

std::string DictionaryHelper::Print(const Json& object) {
    std::string text;
    for (auto& [name, value] : object.Members()) {
        if (!text.empty()) text += ',';
        text += name + ':' + (value.GetKind() == Json::Text ? std::string(value.AsText()) : value.Write());
    }
    return '{' + text + '}';
}

}  // namespace game::data
