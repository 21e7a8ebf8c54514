// Takes assets out of use together, as when a content bundle goes.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Ref.h"

namespace game {

// Removes the assets whose path starts so from the cache; the next request loads them again. They live until they are
// given to EndAsset.
std::vector<Ref<Object>> TakeLoadedAssets(const std::string& pathStart);
void EndAsset(const Ref<Object>& asset);

}  // namespace game
