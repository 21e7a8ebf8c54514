// Takes assets out of use together, as when a content bundle goes.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Ref.h"

namespace game {

// Loaded assets whose path begins so lose their names: who asks next gets them anew from their files. They live until
// they are given to EndAsset.
std::vector<Ref<Object>> TakeLoadedAssets(const std::string& pathStart);
void EndAsset(const Ref<Object>& asset);

}  // namespace game
