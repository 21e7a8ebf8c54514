// Turns what happens in a level into counts of the level's statistics.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::parameters {
class EventSpawnDefinitions;
}

namespace game::player {

class LevelActionsStatistics : public Object {
public:
    std::vector<Token> Connect();

    const contracts::IPlayerStatistics::Sequences& BoosterSequencesList() const { return m_boosterSequencesList; }

private:
    void OnLevelStart();
    void OnDestroyed(contracts::DestroyedEvent* e);
    void OnMoveCount(contracts::MoveCountEvent& e);
    void OnMovesAdded(int moves, records::MoveEventSource source);
    void OnBoosterFormed(contracts::BoosterFormedEvent* e);
    void OnBoosterActivated(contracts::BoosterActivatedEvent* e);
    void OnSequenceEnded(contracts::BoosterExplosionSequenceEnded* e);
    void OnPowerUpUsed(contracts::PowerUpUsedEvent& e);
    void OnBlasted(contracts::MatchablesBlastedEvent* e);
    void OnMatched(contracts::MatchablesMatchedEvent* e);
    void Count(records::StatType type, int amount = 1);

    Inject<contracts::IPlayerStatistics> m_playerStatistics;
    Inject<contracts::IEventQuery> m_events;
    Inject<contracts::IEventConfigurationProvider> m_eventConfigurationProvider;
    Ref<parameters::EventSpawnDefinitions> m_eventSpawnDefinitions;
    contracts::IPlayerStatistics::Sequences m_boosterSequencesList;
};

}  // namespace game::player
