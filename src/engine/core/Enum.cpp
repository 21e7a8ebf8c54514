/*
 * Parses the text of an enumeration's declaration into two parallel vectors, where names[i]
 * belongs to values[i], and searches them in order to translate either way. The constructor
 * already looks up earlier names through TryParse while the vectors are still growing. Parse and
 * Name add an error and a fallback to TryParse and Find.
 */
#include "engine/core/Enum.h"

#include <algorithm>
#include <charconv>

#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace game {

// The whole text must be a number: "12" gives 12, while "12px" or an empty text fails and leaves
// value as it was.
static bool ReadNumber(std::string_view s, int64_t& value) {
    int base = 10;
    if (s.starts_with("0x") || s.starts_with("0X")) {
        s.remove_prefix(2);
        base = 16;
    }
    int64_t v;
    auto r = std::from_chars(s.data(), s.data() + s.size(), v, base);
    if (r.ec != std::errc() || r.ptr != s.data() + s.size()) return false;
    value = v;
    return true;
}

EnumInfo::EnumInfo(const char* t, std::string_view list) : type(t) {
    auto term = [&](std::string_view s) {
        int64_t v = 0;
        s = Trim(s);
        if (!TryParse(s, v)) throw ArgumentError(std::string(type) + ": ENUM cannot read the value " + std::string(s));
        return v;
    };
    // next is the value of an item that states none. "A, B = 4, C, D = A | 1 << 3" gives 0, 4, 5
    // and 0 | 8 = 8.
    int64_t next = 0;
    for (auto item : Split(list, ',')) {
        if (Trim(item).empty()) continue;
        auto equals = item.find('=');
        if (equals != item.npos) {
            next = 0;
            for (auto part : Split(item.substr(equals + 1), '|')) {
                auto shift = part.find("<<");
                next |= shift == part.npos ? term(part) : term(part.substr(0, shift)) << term(part.substr(shift + 2));
            }
        }
        names.emplace_back(Trim(item.substr(0, equals)));
        values.push_back(next++);
    }
}

EnumInfo EnumInfo::Renamed(std::vector<std::string> newNames) const {
    if (newNames.size() != names.size()) throw ArgumentError(std::string(type) + ": WIRE_NAMES needs a name a value");
    EnumInfo result(*this);
    // The new names go first because Find stops at the first match. The values are repeated so
    // that both halves keep their pairing.
    result.names.insert(result.names.begin(), newNames.begin(), newNames.end());
    result.values.insert(result.values.end(), values.begin(), values.end());
    return result;
}

const std::string* EnumInfo::Find(int64_t v) const {
    auto it = std::find(values.begin(), values.end(), v);
    return it == values.end() ? nullptr : &names[static_cast<std::size_t>(it - values.begin())];
}

bool EnumInfo::TryParse(std::string_view name, int64_t& v) const {
    // A full exact pass comes first, so names that differ only in case stay distinct.
    for (bool exact : {true, false})
        for (std::size_t i = 0; i < names.size(); ++i)
            if (exact ? names[i] == name : EqualsIgnoreCase(names[i], name)) {
                v = values[i];
                return true;
            }
    return ReadNumber(name, v);
}

int64_t EnumInfo::Parse(std::string_view name) const {
    int64_t v;
    if (!TryParse(name, v))
        throw ArgumentError(std::string(type) + " has no value named \"" + std::string(name) + "\"");
    return v;
}

std::string EnumInfo::Name(int64_t v) const {
    auto* n = Find(v);
    return n ? *n : std::to_string(v);
}

}  // namespace game
