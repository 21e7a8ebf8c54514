// What is in the cache of assets. A content bundle that goes takes its assets out of use together.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Ref.h"

namespace game {

bool IsAssetLoaded(const std::string& path);

// Removes the assets whose path starts so from the cache; the next request loads them again. They live until they are
// given to EndAsset.
std::vector<Ref<Object>> TakeLoadedAssets(const std::string& pathStart);
void EndAsset(const Ref<Object>& asset);

}  // namespace game
