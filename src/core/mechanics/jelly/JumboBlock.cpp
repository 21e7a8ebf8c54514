/*
 * Turns hits on a large block into lost health and released objects. A hit lowers the health first
 * and then picks two release points, because the points depend on the collider that belongs to the
 * new health. A trail flies to each point, and the object appears when the trail lands. The trail
 * count ties the parts together: SpawnAt() raises it, a landing lowers it, Remove() waits for it,
 * and the goal counts add a release while it is above zero. The last hit still releases its
 * objects, so the block outlives its own fall for a moment.
 */
#include "core/mechanics/jelly/JumboBlock.h"

#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/Releasing.h"
#include "core/mechanics/krindle/KrindleJelly.h"
#include "core/rules/safeguard/HeldTemplate.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "engine/tween/Tween.h"
#include "framework/runtime/SceneObjectPool.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::mechanics {

using records::AudioGameplayTrigger;

void JumboBlock::JumboBlockData::Describe(Fields& f) {
    f("m_spawnObject", SpawnObject)("m_spawnScale", SpawnScale);
    f("m_pathParticleSystemTemplate", PathParticleSystem)("m_pathSpeed", PathSpeed);
}

void JumboBlock::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_jumboBlockData", m_jumboBlockData)("m_highlightTransform", m_highlightTransform);
    f("m_damageParticlesState", m_damageParticlesState);
}

void JumboBlock::OnAwake() {
    Destroyable::OnAwake();
    if (!m_health) return;
    // The order of the damage states fixes the order of the colliders, and NextJumboCollider()
    // relies on it to look them up by health.
    for (auto& state : m_health->damageStates) m_subJumboCircleColliders.push_back(state->Find<CircleCollider>());
}

void JumboBlock::OnReset() {
    Destroyable::OnReset();
    m_trailsInFlight = 0;  // Trails that the end of a level has cut off never arrive.
    // Fall() switches the simulation off, so a block that is used again needs it back on.
    if (auto body = RigidBody2D()) body->SetSimulated(true);
}

void JumboBlock::UpdateVisuals() {
    Destroyable::UpdateVisuals();
    // The highlight shrinks with the body: a health of 3 gives a scale of 2.1, and a health of 1
    // gives 1.1.
    if (m_highlightTransform) m_highlightTransform->SetLocalScale(static_cast<float>(CurrentHealth()) * 0.5f + 0.6f);
}

Ref<Entity> JumboBlock::GetLastBody() {
    return m_subJumboCircleColliders.empty() ? nullptr : m_subJumboCircleColliders.front()->Owner();
}

Ref<CircleCollider> JumboBlock::NextJumboCollider() {
    // The health has already dropped when a hit asks for the collider. With three colliders and a
    // health of 2 left, the entry at index 1 is returned. A health of 3 or more gives null, and a
    // health of 0 falls back to the smallest collider.
    if (CurrentHealth() >= std::ssize(m_subJumboCircleColliders)) return nullptr;
    return m_subJumboCircleColliders.at(static_cast<std::size_t>(std::max(0, CurrentHealth() - 1)));
}

Ref<ParticleSystem> JumboBlock::GetCurrentDamageParticle() const {
    // A health of 0 wraps to a huge index, so it fails the range check and yields the general
    // particles.
    auto index = static_cast<std::size_t>(CurrentHealth() - 1);
    return index < m_damageParticlesState.size() ? m_damageParticlesState[index] : m_damageParticles;
}

// --- Hits

void JumboBlock::OnMatchInNeighbor(const OnMatchInNeighborData& data) {
    if (!IsStanding()) return;
    // Damage comes before the release, so that the objects start at the edge of the shrunken body.
    // The release also runs after the last hit.
    TakeDamage(/*blast=*/false);
    SpawnTowardsHit(data.TouchPosition);
}

void JumboBlock::OnBlast(const OnBlastData& data) {
    if (!IsStanding()) return;
    Destroyable::OnBlast(data);
    // Only a booster's blast has a touch position that steers the release. For other blasts the
    // objects go towards the level's spawner.
    if (data.Booster)
        SpawnTowardsHit(data.TouchPosition);
    else
        SpawnOnActiveSpawnPointDirection();
}

void JumboBlock::TakeDamage(bool) {
    if (CurrentHealth() < 1) return;
    Signals::Send<contracts::DestroyableDamagedEvent>();
    SetCurrentHealth(CurrentHealth() - m_matchDamage);
    // The last hit skips the damage effects and the visual update, since Fall() plays its own.
    if (CurrentHealth() < 1) return Fall();
    PostAudio(AudioGameplayTrigger::Damaged);
    OnDamaged();
    UpdateVisuals();
    EmitParticles(GetCurrentDamageParticle());
    SetSelected(false);
}

void JumboBlock::Fall() {
    EmitParticles(GetDestroyParticles());
    SetTargetable(false);
    auto lastBody = GetLastBody();
    if (!lastBody) return runtime::SceneObjectPool::Dispose(Owner());
    // Only the last body is hidden. The owner stays, because it runs Remove() and takes in the
    // trails that are still flying.
    lastBody->SetActive(false);
    if (auto body = RigidBody2D()) body->SetSimulated(false);
    StartRoutine(Remove());
    PostAudio(AudioGameplayTrigger::Destroyed);
}

Routine JumboBlock::Remove() {
    // The listeners are taken out before they are called, so a second call finds an empty list.
    std::exchange(onDestroyed, {})();
    // After the pause the block waits until fewer than two trails are flying. If four are on their
    // way, three must land first.
    co_await Seconds(0.5f);
    while (m_trailsInFlight >= RELEASED_PER_HIT) co_await Frames(1);
    DestroySelf();
}

// The last hit has already played the sound and the particles.
void JumboBlock::DestroySelf() {
    // A second call stops here, so the block leaves and reports its end just once.
    if (std::exchange(m_destroyed, true)) return;
    OnReset();
    Leave();
    if (m_callOnDestroyedEvent) TellDestroyed(/*cleanUp=*/false);
}

void JumboBlock::DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>&) {
    if (!m_gameParameters || !m_gameParameters->Data()->breakDownBigItemsWhenSceneClearing) return;
    // The starting health caps the number of hits, so the loop ends even if a hit takes no health.
    // With a health of 3 and a damage of 1, it releases six objects.
    for (int hits = CurrentHealth(); hits > 0 && IsStanding(); --hits) {
        TakeDamage(/*blast=*/false);
        SpawnOnActiveSpawnPointDirection();
    }
}

// --- Releasing

Vec2 JumboBlock::GetSpawnPoint(Vec2 towards) {
    Vec2 position = Owner()->Position();
    auto collider = NextJumboCollider();
    // The point lies a little outside the body: a radius of 0.5 puts it 0.6 from the centre.
    // Without a collider it is the centre itself.
    return collider ? position + (towards - position).Normalized() * (collider->WorldRadius() * 1.2f) : position;
}

std::array<Vec2, JumboBlock::RELEASED_PER_HIT> JumboBlock::GetSpawnPositions(Vec2 spawnPoint) const {
    // The pair follows the block's own rotation, not the direction of the hit. At angle 0 a
    // distance of 0.6 gives points 0.3 to either side.
    Vec2 half = Vec2(m_jumboBlockData.SpawnScale / 2, 0).Turned(Owner()->Angle());
    return {spawnPoint - half, spawnPoint + half};
}

bool JumboBlock::CanSpawnFrom(Vec2 towards) {
    auto collider = NextJumboCollider();
    // The lines start half a radius above the centre and end 0.25 below each release point. One
    // blocked line is enough to refuse the direction.
    Vec2 start = Owner()->Position() + Vec2(0, collider ? collider->WorldRadius() / 2 : 0);
    return std::ranges::none_of(GetSpawnPositions(GetSpawnPoint(towards)), [&](Vec2 position) {
        return static_cast<bool>(Physics::Line(start, position - Vec2(0, 0.25f), {Layers::Mask({"Chain"})}));
    });
}

void JumboBlock::SpawnTowardsHit(Vec2 hit) {
    if (CanSpawnFrom(hit))
        SpawnOnPointDirection(hit);
    else
        SpawnOnActiveSpawnPointDirection();
}

void JumboBlock::SpawnOnActiveSpawnPointDirection() { SpawnOnPointDirection(Level()->Spawner()->GetSpawnPosition()); }

void JumboBlock::SpawnAt(Vec2 spawnPoint) {
    for (Vec2 position : GetSpawnPositions(spawnPoint)) {
        // Without a trail the object appears at once, so the number of released objects stays the
        // same.
        if (!m_jumboBlockData.PathParticleSystem) {
            LogError("Failed to create path particle for JumboBlock: " + Owner()->Name());
            SpawnObject(position);
            continue;
        }
        ++m_trailsInFlight;
        SendTrail(Level(), m_jumboBlockData.PathParticleSystem, Owner()->Position(), position,
                  m_jumboBlockData.PathSpeed, [self = Ref(this), position] {
                      // The block can be gone by the time its trail lands.
                      if (!self) return;
                      // OnReset() may have set the count to zero while a trail was flying, so the
                      // count must not drop below zero here.
                      self->m_trailsInFlight = std::max(0, self->m_trailsInFlight - 1);
                      self->SpawnObject(position);
                  });
    }
}

void JumboBlock::SpawnObject(Vec2 position) {
    if (auto spawned = SpawnReleased(Level(), m_jumboBlockData.SpawnObject, position)) OnObjectSpawn(spawned);
}

// An object that appears inside a jelly bar could stay caught between its segments.
void JumboBlock::OnObjectSpawn(const Ref<Entity>& spawned) {
    constexpr float REACH = 0.2f, NUDGE = 0.1f;
    if (!spawned->Find<Body>()) return;
    Physics::Found found;
    Physics::InCircle(spawned->Position(), REACH, found);
    for (auto& collider : found) {
        if (!collider->Find<SubJellyKrindle>()) continue;
        // The direction is worked out anew for each segment, from the position that the previous
        // nudge left.
        Vec2 away = (spawned->Position() - collider->Owner()->Position()).Normalized();
        spawned->SetPosition(spawned->Position() + away * NUDGE);
    }
}

// --- Counting

objects::ILevelGoal::OverrideCountResult JumboBlock::OnOverrideCount(const CountOverrideData& data, int& totalFound) {
    if (data.GoalTarget == level::GoalTarget::LevelObject && CheckOverrideCountGuidValidity(data, Level()))
        ++totalFound;
    if (data.GoalTarget != level::GoalTarget::Spawnable) return OverrideCountResult::Successful;

    // A goal for the released object counts two for each health point that is left. A health of 3
    // gives 6, or 8 while trails are flying, because their objects do not exist yet.
    auto templates = level::TemplateManager::GetTemplateManagerAsset(Level());
    auto& released = m_jumboBlockData.SpawnObject;
    if (!templates)
        LogError("The template manager is missing while " + Owner()->Name() + " is counted.");
    else if (!released)
        LogError("You are trying to count for: " + Owner()->Name() + " but you are lacking a SpawnObject in Data!");
    else if (GoalAsksFor(data, Level(), released))
        totalFound += ReleasesLeft(data.SpawnHealth < 1 ? CurrentHealth() : data.SpawnHealth) * RELEASED_PER_HIT;
    return OverrideCountResult::Successful;
}

rules::CountResult JumboBlock::OnSpawnerCount(const rules::ObjectScope& scope) {
    auto count = rules::CountHeldTemplate(m_jumboBlockData.SpawnObject,
                                          scope.IsPotential() ? scope.CheckerMatchIndex : MatchIndex(), scope);
    // A potential block has no trails, so its health comes straight from the scope. Otherwise the
    // current health and the flying trails decide.
    count.SpawnableFound *= (scope.IsPotential() ? scope.HpOrState : ReleasesLeft(CurrentHealth())) * RELEASED_PER_HIT;
    return count;
}

COMPONENT(JumboBlock);

}  // namespace game::mechanics
