// Names with texts, in the order they were added: what analytics events carry.
#pragma once
#include <string>

#include "engine/core/OrderedMap.h"

namespace game::contracts {

using Parameters = OrderedMap<std::string, std::string>;

}  // namespace game::contracts
