// Localization: the texts of one language, in named groups: "GENERIC/days" is the text "days" of the group "GENERIC".
// Files in content/texts and those that are published later have the same form.
#pragma once
#include <optional>

#include "engine/core/Fields.h"

namespace game::ui {

class Localization {
public:
    std::string name, timestamp;
    Json strings;  // It holds texts and groups of them.

    void Describe(Fields& f) { f("name", name)("timestamp", timestamp)("strings", strings); }

    std::optional<std::string> GetString(std::string_view id) const;  // A group gives nothing, either.
    std::string AllStrings() const;                                   // Returns every text, one after another.
    OrderedMap<std::string, std::string> FlatStrings() const;         // The keys are whole paths.
    const Json* FindGroup(std::string_view id) const;                 // "": all; null for what is no group
    // Copies what another table has in a group; nested groups as a whole. Throws where a text is in the way.
    void AddStringsFromGroup(const std::string& sourceGroup, const Localization& from);
    // Lays another table over this one. What does not fit, a text where this one has a group, is logged and left out.
    void Merge(const Localization& additional);

private:
    const Json* Find(std::string_view id) const;
};

}  // namespace game::ui
