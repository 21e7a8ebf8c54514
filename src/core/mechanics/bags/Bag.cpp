/*
 * Takes damage until the health falls below one, then scatters copies of a template around the
 * place where the bag stood. TakeDamage lowers the health and passes the last hit to Kill, and
 * CleanUp calls Spawn, so a bag that is cleaned up while the level runs lets its pieces out too.
 * m_spawned is shared by these paths and limits them to one release until OnEnabled or Refill
 * clears it. The counting methods report the pieces while they are still inside, multiplied by
 * m_spawnQuantity.
 */
#include "core/mechanics/bags/Bag.h"

#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Spawnable.h"
#include "core/rules/safeguard/HeldTemplate.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "framework/runtime/SceneObjectPool.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::mechanics {

using objects::SkeletalAnimator;

void Bag::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_skeletalAnimator", m_skeletalAnimator)("m_spawnQuantity", m_spawnQuantity);
    f("m_popcornTemplateRef", m_popcornTemplateRef);
}

void Bag::RegisterComponentTypes() {
    Destroyable::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::Bag);
}

void Bag::OnEnabled() {
    Destroyable::OnEnabled();
    // A bag that comes back from the pool is enabled again, so both flags must be cleared here or
    // it would ignore damage and release nothing.
    m_spawned = m_spawning = false;
}

void Bag::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    // The health is filled before the base class loads, so its load step already works with a
    // whole bag.
    Refill();
    Destroyable::LevelDataLoaded(level);
}

void Bag::OnLevelLoaded(const Ref<level::TevikLevel>&) {
    Refill();
    UpdateVisuals();
}

// A bag always starts whole, whatever its record says.
void Bag::Refill() {
    m_spawned = false;
    SetCurrentHealth(GetMaxHealth());
}

void Bag::SetAnim(const SkeletalAnimator::Animation& animation) {
    if (m_skeletalAnimator) m_skeletalAnimator->SetAnimation(animation, 0, /*clearTracks=*/false);
}

void Bag::PushAnim(const SkeletalAnimator::Animation& animation) {
    if (m_skeletalAnimator) m_skeletalAnimator->PushAnimation(animation, 0, /*clearTracks=*/false);
}

Ref<Entity> Bag::SeparableVisuals() {
    return m_skeletalAnimator ? m_skeletalAnimator->Owner() : Destroyable::SeparableVisuals();
}

// --- Breaking

void Bag::TakeDamage(bool blast) {
    // Bag itself never sets m_spawning to true. A subclass does so when its release begins, and
    // later hits must not reach Kill again.
    if (m_spawning) return;
    Signals::Send<contracts::DestroyableDamagedEvent>();
    SetCurrentHealth(CurrentHealth() - (blast ? m_blastDamage : m_matchDamage));
    // The test is for less than one and not for zero, because a hit may take off more than is
    // left, such as 2 damage on 1 health.
    if (CurrentHealth() < 1) return Kill();
    OnDamaged();
    UpdateVisuals();
    EmitParticles(m_damageParticles);
    SetSelected(false);
}

void Bag::Kill() { runtime::SceneObjectPool::Dispose(Owner()); }

void Bag::Spawn() {
    constexpr int PIECE_HEALTH = 3;
    constexpr float SCATTER = 0.1f;
    // The exchange stands last on purpose. A call that fails an earlier test, for example before
    // the level runs, leaves m_spawned false and does not use up the release.
    if (!m_popcornTemplateRef || !Level() || !Level()->IsLevelRunning() || std::exchange(m_spawned, true)) return;
    auto guid = Level()->TemplateManagerRef()->GetSpawnableTemplateGuid(m_popcornTemplateRef->Owner());
    auto unit = rules::SpawnUnit::Thing(guid, {.health = PIECE_HEALTH});
    for (int i = 0; i < m_spawnQuantity; ++i) {
        Vec2 offset{Random::Shared().Range(-SCATTER, SCATTER), Random::Shared().Range(-SCATTER, SCATTER)};
        Level()->Spawner()->SpawnObjectManually(unit, Owner()->Position() + offset);
    }
}

void Bag::CleanUp() {
    // The pieces come out before the base class cleans up, because Spawn needs the level and the
    // position of the owner. After an earlier release this call does nothing.
    Spawn();
    Destroyable::CleanUp();
}

void Bag::DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>& level) {
    Destroyable::DisconnectWhenMovingToGameArea(level);
    // A bag with exactly one health takes a blast here, if the parameters ask for it. Bags with
    // more health keep it.
    if (m_gameParameters && m_gameParameters->Data()->breakDownBigItemsWhenSceneClearing && CurrentHealth() == 1)
        TakeDamage(/*blast=*/true);
}

// --- Counting for goals

Ref<Entity> Bag::GetOverrideCollectableTemplate() {
    return m_popcornTemplateRef ? m_popcornTemplateRef->Owner() : nullptr;
}

std::vector<Ref<Entity>> Bag::GetPrewarmedObjects() {
    if (!m_popcornTemplateRef) return {};
    // The template is repeated once for each piece. A negative quantity is raised to 0 first,
    // since the cast would turn it into a huge size.
    return std::vector(static_cast<std::size_t>(std::max(0, m_spawnQuantity)), m_popcornTemplateRef->Owner());
}

bool Bag::HoldsWhatGoalAsksFor(const CountOverrideData& data) {
    auto templates = GetTemplateManager(Level());
    if (!templates) {
        LogError("Template Manager is null in " + Owner()->Name());
        return false;
    }
    if (!m_popcornTemplateRef) {
        LogError("You are trying to count for: " + Owner()->Name() + " but you are lacking a SpawnObject!!");
        return false;
    }
    auto guid = templates->GetSpawnableTemplateGuid(m_popcornTemplateRef->Owner());
    return !guid.empty() && CheckOverrideCountGuidValidity(data, Level(), guid);
}

objects::ILevelGoal::OverrideCountResult Bag::OnOverrideCount(const CountOverrideData& data, int& totalFound) {
    using level::GoalTarget;
    // A goal for spawnables counts the contents and a goal for level objects counts the bag
    // itself. With 5 pieces inside, a match adds 5 in the first case and 1 in the second.
    if (data.GoalTarget == GoalTarget::Spawnable && HoldsWhatGoalAsksFor(data)) totalFound += m_spawnQuantity;
    if (data.GoalTarget == GoalTarget::LevelObject && CheckOverrideCountGuidValidity(data, Level())) ++totalFound;
    return OverrideCountResult::Successful;
}

rules::CountResult Bag::OnSpawnerCount(const rules::ObjectScope& scope) {
    // The scope is copied so that the caller's stays unchanged. The copy and the held template
    // both get match index 0, so the index cannot tell them apart.
    auto anyPiece = scope;
    anyPiece.TargetMatchIndex = 0;
    auto result = rules::CountHeldTemplate(GetOverrideCollectableTemplate(), /*matchIndex=*/0, anyPiece);
    // One held piece was counted above, so a result of 1 with a quantity of 4 becomes 4.
    result.SpawnableFound *= m_spawnQuantity;
    return result;
}

}  // namespace game::mechanics
