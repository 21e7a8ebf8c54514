/*
 * Keeps at most one level source per game mode: the constructor looks up each mode among the
 * sources stored so far and throws before a second one is added.
 */
#include "shared/difficulty/GameModeLevelSources.h"

#include "engine/core/Game.h"

namespace game::difficulty {

GameModeLevelSources::GameModeLevelSources(std::vector<Source> sources) {
    for (auto& source : sources) {
        if (For(source->Mode())) throw ArgumentError("Duplicate level source for " + ToString(source->Mode()));
        m_sources.push_back(source);
    }
}

GameModeLevelSources::Source GameModeLevelSources::For(records::LevelType mode) const {
    for (auto& source : m_sources)
        if (source->Mode() == mode) return source;
    return nullptr;
}

}  // namespace game::difficulty
