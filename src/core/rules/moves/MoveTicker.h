// MoveTicker turns the level's signals into moves: it ticks when a move starts and tocks when it ends.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "framework/signals/Disposables.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::rules {

class MoveTicker : public runtime::SceneBehaviour {
public:
    void OnEnabled() override;

    void OnDisabled() override { m_subscriptions.Clear(); }

    void Tick();
    // Does nothing when no move is open.
    void Tock();

    void Clear() { m_tickCount = m_tockCount = 0; }

    Actions<> OnTick, OnTock;

private:
    void OnMatchableMatched(contracts::MatchablesMatchedEvent* e);
    void OnBoosterActivated(contracts::BoosterActivatedEvent* e);

    int m_tickCount = 0, m_tockCount = 0;
    signals::CompositeDisposable m_subscriptions;
};

}  // namespace game::rules
