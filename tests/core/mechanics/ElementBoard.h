// Helpers for tests that hit the elements of a small board.
#pragma once
#include "core/SmallBoard.h"
#include "core/objects/Destroyable.h"
#include "core/rules/spawn/SpawnableSpawner.h"

namespace game::mechanics {

using rules::SmallBoard;

constexpr int RED = 0, GREEN = 1, BLUE = 2, PINK = 5;

// Returns the level section with one goal: 20 of the template, of any colour unless one is given.
inline std::string GoalOf(const char* path, int color = -1) {
    return fmt::format(R"({{ "levelGoalData": {{ "goals": [
        {{ "goalTarget": "Spawnable", "targetGuid": "core/{}", "targetId": {}, "amount": 20 }} ] }} }})",
                       path, color);
}

// Tells the element that a group of the colour was popped at the position.
template <class T> void MatchBeside(const Ref<T>& element, int color, Vec2 position = {}) {
    element->OnMatchInNeighbor({color, Time::Real(), position});
}

// Only spawned bubbles of a colour that the level refills can be replaced, and only while at least five are in view.
inline void SpawnReplaceableBubbles(const SmallBoard& board, std::size_t count) {
    auto unit = rules::SpawnUnit::Bubble({.color = PINK});
    for (std::size_t i = 0; i < count; ++i)
        board.level->Spawner()->SpawnObjectManually(unit, board.At(i % 2, 2 + i / 2));
}

// Returns all active components of the class in the level, placed or spawned.
template <class T> std::vector<Ref<T>> AllIn(const SmallBoard& board) {
    return board.level->PlayAreaRoot()->FindAllInChildren<T>();
}

}  // namespace game::mechanics
