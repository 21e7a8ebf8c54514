// The goals and moves of the level that runs: they fall while it is played.
#pragma once
#include "foundation/records/Levels.h"

namespace game::level {

struct SingleGoalRuntime : records::LevelGoalsData::SingleGoal {
    int OriginalAmount = 0;
};

class LevelGoalsDataRuntime {
public:
    explicit LevelGoalsDataRuntime(const records::LevelGoalsData& from);

    const std::vector<Ref<SingleGoalRuntime>>& Goals() const { return m_goals; }

    int SuperBombMovesAmount() const { return m_superBombMovesAmount; }

    int MovesAmount() const { return m_movesAmount; }

    void SetMovesAmount(int moves);  // Before the first move, it also sets the initial amount.

    int MovesAdded() const { return m_movesAdded; }

    void SetMovesAdded(int moves) { m_movesAdded = moves; }

    int InitialMovesAmount() const { return m_initialMovesAmount; }

    int MovesLeft() const { return m_movesAmount + m_movesAdded; }

    int UseMove();  // Returns the moves left, which may be negative.

private:
    std::vector<Ref<SingleGoalRuntime>> m_goals;
    int m_movesAmount = 0, m_superBombMovesAmount = 0, m_movesAdded = 0, m_initialMovesAmount = 0;
    bool m_moveUsed = false;
};

}  // namespace game::level
