// TurnBased counts the player's turns from the moment its element is hit, and tells the element when they are up.
// While it is idle, only a hit on the element counts. Once it runs, every turn counts, but never more than once.
#pragma once
#include "core/objects/LevelElement.h"
#include "engine/core/Enum.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::mechanics {

ENUM_OF(TurnBasedFlags, int, None = 0, BlastHasBlastedSomewhere = 1, MatchablesHasMatchedSomewhere = 2,
        HitByBlaster = 8, HitByMatched = 16, HitByPowers = 32, HitByMagicMatchable = 64)
FLAGS(TurnBasedFlags)

class TurnBased : public Component {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

    int Steps() const { return m_steps; }

    bool HasFlag(TurnBasedFlags flags) const { return (m_turnBasedFlags & flags) == flags; }

    void AddFlag(TurnBasedFlags flags) { m_turnBasedFlags |= flags; }

    void RemoveFlag(TurnBasedFlags flags);

    // The element forwards its hits to these two.
    void OnMatchInNeighbor() { AddFlag(TurnBasedFlags::HitByMatched); }

    void OnBlast(const objects::IBlastable::OnBlastData& data);

    void IncreaseStep();
    void HealthUp();
    void OnReset();

    Actions<> onStep, onMaxStepsReached;

private:
    void OnMatchableMatched();
    void OnMatchablesBlasted(contracts::BoosterActivatedEvent& e);
    void UpdateWithMagicMatchable();
    void UpdateWithoutMagicMatchable();
    void CheckFor(TurnBasedFlags hit, TurnBasedFlags somewhere);

    TurnBasedFlags m_turnBasedFlags = TurnBasedFlags::None;
    int m_steps = 0, m_maxSteps = 0;
    bool m_couldNotRunBecauseOfMagic = false;
    bool m_forceUpdate = false;       // The turn is judged once the board rests.
    bool m_increasedPrevious = true;  // This turn has counted its step.
    Ref<level::TevikLevel> m_level;
};

}  // namespace game::mechanics
