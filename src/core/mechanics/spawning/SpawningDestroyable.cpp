#include "core/mechanics/spawning/SpawningDestroyable.h"

#include "core/level/root/TevikLevel.h"
#include "core/mechanics/ElementAnimation.h"
#include "core/mechanics/Releasing.h"
#include "core/objects/Matchable.h"
#include "core/rules/safeguard/HeldTemplate.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/scene/InThisLife.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::mechanics {

void SpawningDestroyable::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_customSpawnPoint", m_customSpawnPoint)("m_spawnCount", m_spawnCount);
    f("m_spawnObjectTemplate", m_spawnObjectTemplate)("m_skeletalAnimation", m_skeletalAnimation);
    f("m_flightParticleTemplate", m_flightParticleTemplate)("m_pathSpeed", m_pathSpeed)("m_spawnAmount", m_spawnAmount);
}

void SpawningDestroyable::RegisterComponentTypes() {
    Destroyable::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::SpawningDestroyable);
}

void SpawningDestroyable::ReadRecord(const level::SpawningDestroyableData& data) {
    m_spawnCount = std::max(0, data.SpawnCount);
    m_spawnAmount = Clamp(data.SpawnAmount, 0, MOST_RELEASED_AT_ONCE);
}

void SpawningDestroyable::WriteRecord(level::SpawningDestroyableData& data) const {
    data.SpawnCount = m_spawnCount;
    data.SpawnAmount = m_spawnAmount;
}

void SpawningDestroyable::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    Destroyable::LevelDataLoaded(level);
    m_currentHealth = m_spawnCount * SpawnIntervalByHealth();
    m_isInfinite = m_currentHealth == 0;
    m_cleanUpSpillHandled = false;
    m_justSpawningCount = 0;
    if (m_isInfinite)
        PlayInfiniteEffect(/*playAudio=*/true);
    else
        UpdateStateAndAnimations(/*wasDamaged=*/false);
}

void SpawningDestroyable::OnReset() {
    Destroyable::OnReset();
    m_isDead = false;
}

Ref<Entity> SpawningDestroyable::SeparableVisuals() { return m_skeletalAnimation->Owner(); }

std::vector<Ref<Entity>> SpawningDestroyable::GetPrewarmedObjects() { return {m_flightParticleTemplate->Owner()}; }

// --- Hits

void SpawningDestroyable::TakeDamage(bool) {
    if (m_isDead) return;
    if (!m_isInfinite) --m_currentHealth;
    Signals::Send<contracts::DestroyableDamagedEvent>();
    OnDamaged();
    SetSelected(false);
    if (m_currentHealth < 1 && !m_isInfinite) Kill();
}

void SpawningDestroyable::OnDamaged() {
    if (m_currentHealth > 0) PostAudio(records::AudioGameplayTrigger::Damaged);
    UpdateVisuals();
    EmitParticles(m_damageParticles);
    if (ShouldSpawnAtHealth(m_currentHealth)) {
        m_justSpawningCount += m_spawnAmount;
        StartRoutine(ReleaseAfterDelay());
    }
    UpdateStateAndAnimations(/*wasDamaged=*/true);
}

// --- Releasing

Routine SpawningDestroyable::ReleaseAfterDelay() {
    m_jumpToEndOfDelay = false;
    for (float time = 0; time < MaxSpawnAndDestroyDelay() && !m_jumpToEndOfDelay; time += Time::Delta())
        co_await Frames(1);
    ReleaseStep();
}

void SpawningDestroyable::ReleaseStep() {
    for (auto& bubble : Level()->Spawner()->GetMatchablesToReplace(m_spawnAmount, Owner()->Position(), MaxRadius))
        FlyAndReplace(bubble);
    PlaySpawnAudio();
}

Vec2 SpawningDestroyable::FlightStart() const {
    return (m_customSpawnPoint ? m_customSpawnPoint : Owner())->Position();
}

void SpawningDestroyable::FlyAndReplace(const Ref<objects::Matchable>& matchable) {
    Vec2 target = matchable ? matchable->Owner()->Position() : Level()->Spawner()->GetSpawnPosition();
    SendTrail(Level(), m_flightParticleTemplate, FlightStart(), target, m_pathSpeed, ReplacementOf(matchable));
}

// The bubble may be popped during the flight. The object then drops in from above instead.
Action<> SpawningDestroyable::ReplacementOf(const Ref<objects::Matchable>& matchable) {
    return [self = Ref(this), matchable, life = InThisLife(matchable ? matchable->Owner() : nullptr)] {
        if (!self || !self->Level()) return;
        auto spawnee = self->Level()->Spawner()->Replace(life ? matchable : nullptr, self->m_spawnObjectTemplate);
        if (spawnee) self->OnSpawned(spawnee);
    };
}

// --- The end

void SpawningDestroyable::Kill() {
    if (std::exchange(m_isDead, true)) return;
    SetSelected(false);
    SetTargetable(false);
    StartRoutine(Die());
}

Routine SpawningDestroyable::Die() {
    co_await Seconds(MaxSpawnAndDestroyDelay());
    PlayKillAudioAndAnimation();
    std::exchange(onDestroyed, {})();
    co_await Frames(1);
    co_await WaitForAnimation(m_skeletalAnimation);
    DestroySelf();
}

// The kill animation has already played the sound and the particles.
void SpawningDestroyable::DestroySelf() {
    if (std::exchange(m_destroyed, true)) return;
    OnReset();
    Leave();
    if (m_callOnDestroyedEvent) TellDestroyed(/*cleanUp=*/false);
}

void SpawningDestroyable::CleanUp() {
    if (!Level() || !Level()->IsLevelRunning() || std::exchange(m_cleanUpSpillHandled, true)) return;
    if (IsActiveAndEnabled() && !m_isDead) StartRoutine(Spill());
}

Routine SpawningDestroyable::Spill() {
    while (m_currentHealth > 0) {
        co_await Frames(1);
        if (m_isDead) co_return;
        if (ShouldSpawnAtHealth(m_currentHealth)) ReleaseStep();
        --m_currentHealth;
    }
    Kill();
}

// --- Counting

int SpawningDestroyable::RemainingSpawnCount() const {
    int steps = (m_currentHealth + SpawnIntervalByHealth() - 1) / SpawnIntervalByHealth();
    return m_justSpawningCount + m_spawnAmount * steps;
}

objects::ILevelGoal::OverrideCountResult SpawningDestroyable::OnOverrideCount(const CountOverrideData& data,
                                                                              int& totalFound) {
    if (data.GoalTarget == level::GoalTarget::LevelObject && CheckOverrideCountGuidValidity(data, Level()))
        ++totalFound;
    if (data.GoalTarget == level::GoalTarget::Spawnable && GoalAsksFor(data, Level(), m_spawnObjectTemplate)) {
        int health = data.SpawnHealth < 1 ? GetHealth() : data.SpawnHealth;
        if (health == 0) return OverrideCountResult::Unlimited;
        totalFound += std::exchange(m_justSpawningCount, 0) + health / SpawnIntervalByHealth() * m_spawnAmount;
    }
    return OverrideCountResult::Successful;
}

rules::CountResult SpawningDestroyable::OnSpawnerCount(const rules::ObjectScope& scope) {
    auto anyColor = scope;
    anyColor.TargetMatchIndex = 0;
    auto count = rules::CountHeldTemplate(m_spawnObjectTemplate, /*matchIndex=*/0, anyColor);
    if (scope.IsPotential()) {
        count.SpawnableFound *= m_spawnCount;
        return count.SpawnableFound > 0 && m_currentHealth == 0 ? rules::CountResult().Infinite() : count;
    }
    if (count.SpawnableFound < 1) return {};
    if (m_isInfinite) return rules::CountResult().Infinite();
    count.SpawnableFound *= RemainingSpawnCount();
    m_justSpawningCount = 0;
    return count;
}

}  // namespace game::mechanics
