/*
 * Lets a bird placed by the level join the booster system when the level is about to start.
 * Apply() just stores the level and blast flags, and JoinLevel() uses the flags later, so the data
 * must be applied before BeforeStartLevelEvent arrives.
 */
#include "core/mechanics/spawners/LevelObjectBooster.h"

#include "core/boosters/BoosterManager.h"
#include "core/boosters/explosion/BoosterExplosion.h"
#include "core/level/root/TevikLevel.h"
#include "engine/core/Game.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::mechanics {

using contracts::BeforeStartLevelEvent;

void LevelObjectBoosterData::Describe(Fields& f) {
    f("instanceId", InstanceId)("level", Level)("blastFlag", BlastFlag);
}

void LevelObjectBooster::OnEnabled() {
    BoosterBall::OnEnabled();
    Signals::Connect<BeforeStartLevelEvent>(this, &LevelObjectBooster::JoinLevel);
}

// Undoes OnEnabled() in reverse order. Without the disconnect, a disabled bird would still answer
// the next level start.
void LevelObjectBooster::OnDisabled() {
    Signals::Disconnect<BeforeStartLevelEvent>(this, &LevelObjectBooster::JoinLevel);
    BoosterBall::OnDisabled();
}

// The booster manager did not create this bird, so the bird sets itself up once the manager is ready.
void LevelObjectBooster::JoinLevel() {
    Init(m_blastFlags, GetMatchAmount(), m_boosterManager->Level()->BoosterExplosion(),
         records::BoosterFormType::PrePlaced);
    // The bird enters the manager's list after Init(), so code that walks the list does not meet
    // it half set up.
    m_boosterManager->Boosters().push_back(this);
}

void LevelObjectBooster::Apply(const LevelObjectBoosterData& data) {
    m_boosterLevel = data.Level;
    m_blastFlags = data.BlastFlag;
}

void LevelObjectBooster::SaveTo(LevelObjectBoosterData& data) const {
    data.Level = m_boosterLevel;
    data.BlastFlag = m_blastFlags;
}

COMPONENT(LevelObjectBooster);

}  // namespace game::mechanics
