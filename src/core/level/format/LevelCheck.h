// Whether a level can be built and played as its document describes it: sections, templates, and numbers within reason.
//   auto problems = FindLevelProblems(*level, [&](auto& guid) { return bool(templates->GetSceneObjectByGuid(guid)); });
//   if (!problems.empty()) return Refuse("the level cannot be played:" + problems);
#pragma once
#include <functional>
#include <string>

namespace game::level {

class LevelData;

// One line for each, the first ten of them. Empty for a sound level.
std::string FindLevelProblems(const LevelData& level, const std::function<bool(const std::string& guid)>& hasTemplate);

}  // namespace game::level
