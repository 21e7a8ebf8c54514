// The game's records as JSON text and back: what is stored, sent and configured goes through here.
//   auto text = JsonHelper::Serialize(record);                      // members as Describe names them
//   auto bundle = JsonHelper::Deserialize<RewardBundle>(text);      // throws a JsonError that names the place
//   auto state = JsonHelper::DeserializeNoThrow<Ref<State>>(text);  // null when it cannot be read
// Untyped data is a Json, which keeps its members in order. Missing members leave the record's defaults.
#pragma once
#include "engine/core/Fields.h"

namespace game::data {

enum class Formatting : uint8_t { None, Indented };

class JsonHelper {
public:
    template <class T> static std::string Serialize(const T& obj, Formatting formatting = Formatting::None) {
        return ToJson(obj, formatting == Formatting::Indented);
    }

    // For files that people compare: the members of each record by their order, then by name; those of maps stay.
    template <class T>
    static std::string SerializeWithSortedProperties(const T& obj, Formatting formatting = Formatting::None) {
        Json json, scratch;
        Fields f(scratch);
        f.SortMembers();
        FieldTypeOf<T>::value.write(f, json, &obj);
        return json.Write(formatting == Formatting::Indented);
    }

    template <class T> static std::string SerializeInLevelPackStyle(const T& obj, Formatting formatting) {
        return Serialize(obj, formatting);  // Level packs keep the common style.
    }

    template <class T> static T Deserialize(std::string_view value) { return FromJson<T>(value); }

    template <class T> static T DeserializeNoThrow(std::string_view value) {
        try {
            return Deserialize<T>(value);
        } catch (const std::exception&) { return T{}; }
    }

    static std::string Format(std::string_view json) { return Json::Parse(json).Write(true); }
};

}  // namespace game::data
