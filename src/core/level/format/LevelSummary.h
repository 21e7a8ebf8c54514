// What the summary of a level's elements requires of a level document.
#pragma once
#include <string_view>

namespace game::level {

// Returns the list that must hold a record for each placed object of the template. It is empty for most templates.
std::string_view ListCountedFor(std::string_view templateGuid);

}  // namespace game::level
