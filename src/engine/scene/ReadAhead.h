// ReadAhead loads assets, and all that their files name, in small portions, so that no frame takes long.
//   co_await ReadAhead({"events/arena/ZodidozUvovo.event"}, ct);
// It ends at once if everything is loaded. A mistake in the files is reported as by Assets.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Task.h"

namespace game {

Task<> ReadAhead(std::vector<std::string> paths, CancelToken ct = {});

}  // namespace game
