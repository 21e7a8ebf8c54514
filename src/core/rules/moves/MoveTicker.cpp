#include "core/rules/moves/MoveTicker.h"

#include "engine/core/Game.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::rules {

using namespace contracts;

void MoveTicker::OnEnabled() {
    Clear();
    m_subscriptions.Add(Signals::Connect<MatchablesMatchedEvent>(this, &MoveTicker::OnMatchableMatched));
    m_subscriptions.Add(Signals::Connect<BoosterActivatedEvent>(this, &MoveTicker::OnBoosterActivated));
    m_subscriptions.Add(Signals::Connect<PowerUpUsedEvent>(this, &MoveTicker::Tock));
    m_subscriptions.Add(Signals::Connect<BoosterExplosionSequenceEnded>(this, &MoveTicker::Tock));
    m_subscriptions.Add(Signals::Connect<LevelOutOfMovesEvent>(this, &MoveTicker::Tock));
    m_subscriptions.Add(Signals::Connect<LevelCompleted>(this, &MoveTicker::Tock));
}

void MoveTicker::Tick() {
    ++m_tickCount;
    OnTick();
}

void MoveTicker::Tock() {
    if (m_tockCount >= m_tickCount) return;
    ++m_tockCount;
    OnTock();
}

void MoveTicker::OnMatchableMatched(MatchablesMatchedEvent*) {
    Tock();
    Tick();
}

void MoveTicker::OnBoosterActivated(BoosterActivatedEvent* e) {
    if (!e || e->ActivationType != records::BoosterActivationType::UserActivated) return;
    Tock();
    Tick();
}

COMPONENT(MoveTicker);

}  // namespace game::rules
