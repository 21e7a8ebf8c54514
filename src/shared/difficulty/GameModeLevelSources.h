// GameModeLevelSources: where the levels of each game mode come from.
#pragma once
#include <vector>

#include "shared/contracts/IGameMode.h"

namespace game::difficulty {

class GameModeLevelSources {
public:
    using Source = Ref<contracts::IGameModeLevelSource>;
    explicit GameModeLevelSources(std::vector<Source> sources);  // Throws if a mode has two.
    Source For(records::LevelType mode) const;                   // Returns null if there is none.

private:
    std::vector<Source> m_sources;
};

}  // namespace game::difficulty
