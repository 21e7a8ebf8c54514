#include "core/rules/moves/MoveQualityTracker.h"

#include "core/rules/moves/MoveTicker.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "foundation/records/enums/MoveEnums.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::rules {

using namespace contracts;
using records::MoveQualityEvent;

bool MoveQualityHelper::DoLastMovesContainQualityEvents(const std::vector<Events>& moves, int lastN,
                                                        const Events& types) {
    auto first = moves.end() - Clamp(lastN, 0, static_cast<int>(moves.size()));
    return std::any_of(first, moves.end(),
                       [&](auto& move) { return std::ranges::find_first_of(move, types) != move.end(); });
}

void MoveQualityTracker::OnEnabled() {
    auto ticker = Scenes::Find<MoveTicker>();
    if (!ticker) ticker = Owner()->Add<MoveTicker>();
    m_moves.clear();
    m_moveOpen = false;
    m_subscriptions.Add(ticker->OnTick.Add(this, &MoveQualityTracker::OnTick));
    m_subscriptions.Add(ticker->OnTock.Add(this, &MoveQualityTracker::OnTock));
    // A handler without data runs after the ticker's, so a tapped booster counts for the move that it starts.
    m_subscriptions.Add(Signals::Connect<BoosterActivatedEvent>(this, &MoveQualityTracker::OnBoosterActivated));
    m_subscriptions.Add(Signals::Connect<BoosterFormedEvent>(this, &MoveQualityTracker::OnBirdCreated));
    m_subscriptions.Add(Signals::Connect<DestroyableDamagedEvent>(this, &MoveQualityTracker::OnDestroyableDamaged));
    m_subscriptions.Add(
        Signals::Connect<GoalCollectorProgressedEvent>(this, &MoveQualityTracker::OnGoalCollectorProgressed));
}

void MoveQualityTracker::OnTick() {
    m_moves.emplace_back();
    m_moveOpen = true;
    m_progressedGoalCollectors.Clear();
}

void MoveQualityTracker::Record(MoveQualityEvent event) {
    if (m_moveOpen) m_moves.back().push_back(event);
}

void MoveQualityTracker::OnBirdCreated(BoosterFormedEvent& e) {
    if (e.FormType == records::BoosterFormType::Matched) Record(MoveQualityEvent::BirdCreated);
}

void MoveQualityTracker::OnGoalCollectorProgressed(GoalCollectorProgressedEvent* e) {
    if (e && m_moveOpen && m_progressedGoalCollectors.Add(e->ID)) Record(MoveQualityEvent::GoalCollectorProgressed);
}

int MoveQualityTracker::GetLevelEndBadMoveCount() const {
    return static_cast<int>(std::ranges::count_if(m_moves, [](auto& move) { return move.empty(); }));
}

bool MoveQualityTracker::DoLastMovesContainQualityEvents(int lastN, const MoveQualityHelper::Events& types) {
    return MoveQualityHelper::DoLastMovesContainQualityEvents(m_moves, lastN, types);
}

COMPONENT(MoveQualityTracker);

}  // namespace game::rules
