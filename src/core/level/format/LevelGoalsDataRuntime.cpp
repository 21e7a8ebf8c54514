#include "core/level/format/LevelGoalsDataRuntime.h"

#include "engine/core/Game.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::level {

LevelGoalsDataRuntime::LevelGoalsDataRuntime(const records::LevelGoalsData& from)
    : m_superBombMovesAmount(from.SuperBombMovesAmount) {
    for (auto& goal : from.Goals) {
        auto runtime = New<SingleGoalRuntime>();
        static_cast<records::LevelGoalsData::SingleGoal&>(*runtime) = goal.CopyOf();
        runtime->OriginalAmount = goal.Amount;
        m_goals.push_back(runtime);
    }
    SetMovesAmount(from.MovesAmount);
}

void LevelGoalsDataRuntime::SetMovesAmount(int moves) {
    m_movesAmount = moves;
    if (m_moveUsed || moves == m_initialMovesAmount) return;
    m_initialMovesAmount = moves;
    Signals::Send(
        contracts::MoveCountEvent{.Moves = moves, .Type = records::MoveEventType::Total, .InstantUpdateUI = true});
}

int LevelGoalsDataRuntime::UseMove() {
    m_moveUsed = true;
    --m_movesAmount;
    return MovesLeft();
}

}  // namespace game::level
