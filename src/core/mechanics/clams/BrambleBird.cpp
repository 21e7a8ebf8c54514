/*
 * Destroyable keeps the health of this clam, TurnBased counts the turns since it was hit, and
 * ClamShell shows the result. Each hit goes to Destroyable for the damage and to TurnBased for the
 * count. TurnBased calls back to Open on a step and to HealthUp when the count runs out, and
 * subclasses extend those two to change more than the shell.
 */
#include "core/mechanics/clams/BrambleBird.h"

#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/Releasing.h"
#include "core/mechanics/clams/TurnBased.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"

namespace game::mechanics {

using level::BrambleBirdData;

void BrambleBird::Describe(Fields& f) {
    Destroyable::Describe(f);
    m_shell.Describe(f);
    f("m_particleClamDestroyBP", m_particleClamDestroyBP);
}

void BrambleBird::RegisterComponentTypes() {
    Destroyable::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::BrambleBird);
}

void BrambleBird::OnAwake() {
    Destroyable::OnAwake();
    m_turnBased = Find<TurnBased>();
    // Both callbacks are virtual, and a call through a member pointer still dispatches, so
    // HolderClam's overrides run without connecting again.
    m_turnBased->onStep.Add(this, &BrambleBird::Open);
    m_turnBased->onMaxStepsReached.Add(this, &BrambleBird::HealthUp);
}

void BrambleBird::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    SetCurrentHealth(GetMaxHealth());
    Destroyable::LevelDataLoaded(level);
    m_turnBased->OnReset();
    // SkinFamily is virtual, so a subclass loads its own skins through this same call.
    m_shell.Load(Owner(), SkinFamily());
}

Ref<Entity> BrambleBird::SeparableVisuals() { return m_shell.animator->Owner(); }

void BrambleBird::OnMatchInNeighbor(const OnMatchInNeighborData& data) {
    Destroyable::OnMatchInNeighbor(data);
    m_turnBased->OnMatchInNeighbor();
}

void BrambleBird::OnBlast(const OnBlastData& data) {
    if (IsBirdProof() && m_audioGameplaySystem) m_audioGameplaySystem->OnBirdPowerBlocked(Owner());
    Destroyable::OnBlast(data);
    // A destroyed clam has nothing left to open or to count.
    if (Destroyed()) return;
    m_turnBased->OnBlast(data);
    // TurnBased holds a booster's blast back until the explosion is over, so the shell is opened
    // here without waiting.
    Open();
}

void BrambleBird::Open() { m_shell.PlayOpening(); }

void BrambleBird::HealthUp() {
    // One point comes back each time. With a maximum of 2, a clam at 1 returns to 2, and one at 2
    // stays there but still shuts.
    SetCurrentHealth(std::min(CurrentHealth() + 1, GetMaxHealth()));
    UpdateVisuals();
    m_shell.PlayClosing();
}

Ref<ParticleSystem> BrambleBird::GetDestroyParticles() {
    // A bird-proof clam without particles of its own falls back to the common ones.
    return IsBirdProof() && m_particleClamDestroyBP ? m_particleClamDestroyBP : m_destroyParticles;
}

std::vector<Ref<ParticleSystem>> BrambleBird::GetPrewarmedParticles(int index, int extraIndex) {
    auto all = Destroyable::GetPrewarmedParticles(index, extraIndex);
    // The extra particles are added even for a clam that is not bird-proof.
    if (m_particleClamDestroyBP) all.push_back(m_particleClamDestroyBP);
    return all;
}

objects::ILevelGoal::OverrideCountResult BrambleBird::OnOverrideCount(const CountOverrideData& data, int& totalFound) {
    auto clam = data.Goal && data.Targeting ? data.Targeting->Find<BrambleBird>() : nullptr;
    // The clam stays null unless there is both a goal and a target. For a Spawnable goal
    // GoalAsksFor has to agree as well, and for other goal targets the clam is enough.
    bool isAsked =
        clam && (data.GoalTarget != level::GoalTarget::Spawnable || GoalAsksFor(data, Level(), data.Targeting));
    // A HolderClam is a BrambleBird too. Comparing the exact classes keeps each kind from being
    // counted for the other.
    if (isAsked && &clam->Class() == &Class()) ++totalFound;
    return OverrideCountResult::Successful;
}

COMPONENT(BrambleBird);
LEVEL_DATA_KIND(BrambleBird, BrambleBirdData, BrambleBirdDatas, 27, 29, 28);

}  // namespace game::mechanics
