/*
 * A small health count drives this booster: hits lower it, and TurnBased restores it when too many
 * turns pass. Neighbouring matches are held back from BoosterBlock until the count reaches 0,
 * while blasts go to it at once and Activate refuses if the clam is closed. The shell's animations
 * follow the callbacks of TurnBased.
 */
#include "core/mechanics/clams/BoomClam.h"

#include "core/boosters/BoosterManager.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/ElementAnimation.h"
#include "core/mechanics/clams/TurnBased.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"

namespace game::mechanics {

using level::BoomClamData;

void BoomClam::Describe(Fields& f) {
    BoosterBlock::Describe(f);
    m_shell.Describe(f);
    f("m_damagedParticle", m_damagedParticle)("m_birdProofDestroyParticle", m_birdProofDestroyParticle);
}

void BoomClam::OnAwake() {
    BoosterBlock::OnAwake();
    // LevelDataLoaded replaces the particles, so the plain ones are saved here first. Otherwise an
    // object that was once bird-proof could not get them back on a later load.
    m_plainDestroyParticle = Particles();
    m_turnBased = Find<TurnBased>();
    m_turnBased->onStep.Add(this, &BoomClam::OnTurnBasedStep);
    m_turnBased->onMaxStepsReached.Add(this, &BoomClam::OnMaxStepsReached);
}

void BoomClam::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    BoosterBlock::LevelDataLoaded(level);
    m_turnBased->OnReset();
    m_health = MAX_HEALTH;
    m_staticCleaned = false;
    SetParticles(m_shell.isBirdProof ? m_birdProofDestroyParticle : m_plainDestroyParticle);
    m_shell.Load(Owner(), "Boom");
}

// The first match takes the health from 2 to 1 and stops here. The second takes it to 0 and is
// passed on, which sets the bomb off.
void BoomClam::OnMatchInNeighbor(const OnMatchInNeighborData& data) {
    m_turnBased->OnMatchInNeighbor();
    ReduceHealth();
    if (m_health == 0) BoosterBlock::OnMatchInNeighbor({FIRST_TNT_MATCHED, data.TimeKey, data.TouchPosition});
}

void BoomClam::OnBlast(const OnBlastData& data) {
    // The base class runs before the health drops, so it judges the clam as it was when the blast
    // arrived: at 2 CanBeActivated says no, and at 1 it says yes.
    BoosterBlock::OnBlast(data);
    ReduceHealth();
    m_turnBased->OnBlast(data);
    // TurnBased merely notes a booster's blast for later, so the opening is started here to show
    // at once.
    OnTurnBasedStep();
}

void BoomClam::OnTurnBasedStep() {
    if (IsExploding()) return;
    m_shell.PlayOpening();
    EmitParticles(m_damagedParticle);
}

void BoomClam::OnMaxStepsReached() {
    // A spent clam must not come back to life.
    if (m_health < 1) return;
    m_health = MAX_HEALTH;
    m_shell.PlayClosing();
}

bool BoomClam::DelayActivation() {
    PlayAlone(m_shell.animator, {"Closed_Waiting2", /*loop=*/true});
    return BoosterBlock::DelayActivation();
}

bool BoomClam::Activate(bool initial, Action<> callback) {
    // A clam that has closed again since it was triggered is back at 2. It then drops the trigger
    // effect, shuts and returns false without running the callback.
    if (m_health < MAX_HEALTH) return BoosterBlock::Activate(initial, std::move(callback));
    if (m_triggeredParticle) m_triggeredParticle->SetActive(false);
    m_shell.PlayClosing();
    return false;
}

void BoomClam::CleanUp() {
    // Clams that are not static are left alone. The exchange lets the rest run once per load, so
    // the destruction is reported once.
    if (!m_shell.isStatic || std::exchange(m_staticCleaned, true)) return;
    if (IsExploding() && m_boosterManager) m_boosterManager->RemoveActivatedBoosterFromQueue(this);
    TellDestroyed();
    m_activated = true;
}

std::vector<Ref<ParticleSystem>> BoomClam::GetPrewarmedParticles(int, int) {
    return m_damagedParticle ? std::vector{m_damagedParticle} : std::vector<Ref<ParticleSystem>>();
}

COMPONENT(BoomClam);
LEVEL_DATA_KIND(BoomClam, BoomClamData, BoomClamDatas, 26, 30, 27);

}  // namespace game::mechanics
