#include "core/rules/safeguard/Counting.h"

#include <fmt/format.h>

#include "core/rules/LevelElementEqualityMapping.h"
#include "engine/core/Game.h"

namespace game::rules {

bool ObjectScope::IsSameElement() const {
    return TargetGuid && CheckerGuid && rules::IsSameElement(ElementEqualityMapping.Get(), *TargetGuid, *CheckerGuid);
}

std::string CountResult::Print() const {
    return fmt::format(
        "Pre Placed found : {} \nSpawnable found : {} \nMatchables found : {} \nFound Out Of Bounds: {} \n"
        "Is Infinite: {} \nTotal: {} \n",
        PrePlacedFound, SpawnableFound, MatchableFound, FoundOutOfBounds, IsInfinite, TotalFound());
}

}  // namespace game::rules
