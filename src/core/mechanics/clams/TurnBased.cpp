/*
 * This component counts turns for its clam and reports through onStep and onMaxStepsReached.
 * Events during a turn only set flags or take an early step. OnFrame judges the turn once the
 * board has settled and no explosion is active. The count starts with a hit and then grows with
 * turns in which something happened elsewhere. With m_maxSteps at 3, a hit and two such turns
 * bring it to 3, which calls HealthUp and starts again from 0.
 */
#include "core/mechanics/clams/TurnBased.h"

#include "core/boosters/Booster.h"
#include "core/boosters/explosion/BoosterExplosion.h"
#include "core/level/root/TevikLevel.h"
#include "core/rules/magic/MagicManager.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"

namespace game::mechanics {

using enum TurnBasedFlags;

void TurnBased::Describe(Fields& f) { f("m_maxSteps", m_maxSteps); }

void TurnBased::OnEnabled() {
    if (!m_level) m_level = Scenes::Find<level::TevikLevel>();
    Signals::Connect<contracts::MatchablesMatchedEvent>(this, &TurnBased::OnMatchableMatched);
    Signals::Connect<contracts::BoosterActivatedEvent>(this, &TurnBased::OnMatchablesBlasted);
}

void TurnBased::OnDisabled() {
    Signals::Disconnect<contracts::MatchablesMatchedEvent>(this, &TurnBased::OnMatchableMatched);
    Signals::Disconnect<contracts::BoosterActivatedEvent>(this, &TurnBased::OnMatchablesBlasted);
}

void TurnBased::RemoveFlag(TurnBasedFlags flags) {
    // Several flags can be removed in one call, because the argument is treated as a mask.
    m_turnBasedFlags = static_cast<TurnBasedFlags>(Bits(m_turnBasedFlags) & ~Bits(flags));
}

void TurnBased::OnReset() {
    m_turnBasedFlags = None;
    m_steps = 0;
    m_couldNotRunBecauseOfMagic = m_forceUpdate = m_increasedPrevious = false;
}

void TurnBased::IncreaseStep() {
    // A turn can give several reasons for a step, such as two hits. The first one counts, and the
    // rest are ignored until the turn has been judged.
    if (std::exchange(m_increasedPrevious, true)) return;
    ++m_steps;
    onStep();
}

void TurnBased::HealthUp() {
    m_steps = 0;
    onMaxStepsReached();
}

// --- What happens during a turn

void TurnBased::OnMatchableMatched() {
    m_forceUpdate = true;
    RemoveFlag(HitByPowers);
    AddFlag(MatchablesHasMatchedSomewhere);
}

void TurnBased::OnMatchablesBlasted(contracts::BoosterActivatedEvent& e) {
    // Only a booster that the user activates clears the earlier hit by powers. Other activations
    // just leave their mark.
    if (e.ActivationType == records::BoosterActivationType::UserActivated) RemoveFlag(HitByPowers);
    AddFlag(BlastHasBlastedSomewhere);
}

void TurnBased::OnBlast(const objects::IBlastable::OnBlastData& data) {
    // A booster's hit is only noted. Its step is taken in CheckFor, after the explosion has ended.
    if (data.Booster) return AddFlag(HitByBlaster);
    AddFlag(data.HitByMagicMatchable ? HitByMagicMatchable : HitByPowers);
    if (!data.HitByMagicMatchable) m_forceUpdate = true;
    // Hits without a booster take their step at once, so onStep fires during the turn.
    IncreaseStep();
}

// --- Judging a turn

void TurnBased::OnFrame() {
    if (!m_level) return;
    // Nothing is judged while magic runs. The two flags make sure that a judgement follows
    // afterwards.
    if (m_level->MagicManager() && m_level->MagicManager()->IsMagicRunning())
        m_couldNotRunBecauseOfMagic = m_forceUpdate = true;
    else if (m_couldNotRunBecauseOfMagic)
        UpdateWithMagicMatchable();
    else
        UpdateWithoutMagicMatchable();
}

void TurnBased::UpdateWithMagicMatchable() {
    if (!m_level->CanMakeMoveExcludePowerUpsAndMovement()) return;
    // A magic hit has already taken its step in OnBlast. Without one, a count that has started
    // still moves on by one.
    if (!HasFlag(HitByMagicMatchable) && m_steps != 0) IncreaseStep();
    RemoveFlag(HitByMagicMatchable);
    // The limit is not checked here. m_forceUpdate is still set, so the ordinary pass does that on
    // a following frame, and m_increasedPrevious stops it from counting the same turn twice.
    m_couldNotRunBecauseOfMagic = false;
}

void TurnBased::UpdateWithoutMagicMatchable() {
    if (!m_level->CanMakeMoveExcludePowerUpsAndMovement()) {
        // A busy board means that a turn is under way, so it is marked for judging once moves are
        // possible again.
        m_forceUpdate = true;
        return;
    }
    if (!m_forceUpdate || m_level->BoosterExplosion()->ExplosionActive()) return;
    CheckFor(HitByMatched, MatchablesHasMatchedSomewhere);
    CheckFor(HitByBlaster, BlastHasBlastedSomewhere);
    // The limit is compared after both checks, so that the step of this turn is included.
    if (m_steps >= m_maxSteps) HealthUp();
    m_forceUpdate = m_increasedPrevious = false;
}

void TurnBased::CheckFor(TurnBasedFlags hit, TurnBasedFlags somewhere) {
    // Events elsewhere count only after the first hit. At 0 steps a match on the far side of the
    // board changes nothing.
    if (HasFlag(hit) || (HasFlag(somewhere) && m_steps != 0)) IncreaseStep();
    // Both flags are dropped whether or not they led to a step, so they cannot carry over into the
    // next turn.
    RemoveFlag(hit | somewhere);
}

COMPONENT(TurnBased);

}  // namespace game::mechanics
