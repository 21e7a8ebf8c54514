// The services that want to be initialised, in the order in which they rely on each other.
#pragma once
#include "framework/runtime/Initializable.h"

namespace game::root {

std::vector<Ref<runtime::IInitializable>> StartUpList(Container& services);

}  // namespace game::root
