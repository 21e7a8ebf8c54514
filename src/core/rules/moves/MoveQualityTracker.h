// MoveQualityTracker notes what useful things happened during each move. A move with none is a bad move.
#pragma once
#include <vector>

#include "engine/scene/Component.h"
#include "foundation/records/enums/MoveEnums.h"
#include "framework/signals/Disposables.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::rules {

struct MoveQualityHelper {
    using Events = std::vector<records::MoveQualityEvent>;

    static bool DoLastMovesContainQualityEvents(const std::vector<Events>& moves, int lastN, const Events& types);
};

class MoveQualityTracker : public Component, public contracts::IMoveQualityTracker {
public:
    void OnEnabled() override;

    void OnDisabled() override { m_subscriptions.Clear(); }

    int GetLevelEndBadMoveCount() const override;
    bool DoLastMovesContainQualityEvents(int lastN, const MoveQualityHelper::Events& types) override;

private:
    void OnTick();

    void OnTock() { m_moveOpen = false; }

    void Record(records::MoveQualityEvent event);
    void OnBirdCreated(contracts::BoosterFormedEvent& e);

    void OnBoosterActivated() { Record(records::MoveQualityEvent::BoosterActivated); }

    void OnDestroyableDamaged() { Record(records::MoveQualityEvent::DestroyableDamaged); }

    void OnGoalCollectorProgressed(contracts::GoalCollectorProgressedEvent* e);

    std::vector<MoveQualityHelper::Events> m_moves;
    bool m_moveOpen = false;
    OrderedSet<int> m_progressedGoalCollectors;
    signals::CompositeDisposable m_subscriptions;
};

}  // namespace game::rules
