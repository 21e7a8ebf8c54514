// Checks a configuration file once, when the backend reads it. The game gets the checked version too.
#pragma once
#include "engine/core/Json.h"

namespace game::backend {

bool GivesItems(std::string_view fileName);

// Leaves out each item that has no amount or is not among the known ones, and logs one line for all of them.
Json WithoutUnusableItems(std::string_view fileName, const Json& file, const Json& knownItems);

// Logs which feature is off because its list is empty, and which product because it has no price. The game itself
// reports level-up chests and daily rewards.
void ReportWhatIsOff(std::string_view fileName, const Json& file);

}  // namespace game::backend
