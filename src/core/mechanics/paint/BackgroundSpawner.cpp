/*
 * Keeps one piece behind the board until the spawner is destroyed or moves to the game area. Both
 * ways out go through Spawn, whose flag lets the piece out once per load. The counting methods let
 * goals include the piece while it is still held.
 */
#include "core/mechanics/paint/BackgroundSpawner.h"

#include "core/level/root/TevikLevel.h"
#include "core/mechanics/Releasing.h"
#include "core/objects/Spawnable.h"
#include "core/rules/safeguard/HeldTemplate.h"
#include "engine/core/Game.h"
#include "framework/runtime/SceneObjectPool.h"

namespace game::mechanics {

void BackgroundSpawner::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_toSpawnTemplate", m_toSpawnTemplate);
}

// In the play area its trigger would take the taps meant for the bubbles in front of it.
void BackgroundSpawner::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    Destroyable::LevelDataLoaded(level);
    level->ChangeObjectLayer(Owner(), level::BACKGROUND_GEOMETRY);
    // Loading arms the spawner again.
    m_spawned = false;
}

void BackgroundSpawner::Spawn() {
    // The template is tested first, so a spawner without one leaves its flag untouched.
    if (!m_toSpawnTemplate || std::exchange(m_spawned, true)) return;
    SpawnReleased(Level(), m_toSpawnTemplate->Owner(), Owner()->Position());
}

void BackgroundSpawner::DestroySelf() {
    // Spawn needs the owner's position and the level, so it runs before the base class takes the
    // object away.
    Spawn();
    Destroyable::DestroySelf();
}

void BackgroundSpawner::DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>&) {
    Spawn();
    // The spawner goes straight to the pool here, without passing through DestroySelf.
    runtime::SceneObjectPool::Dispose(Owner());
}

Ref<Entity> BackgroundSpawner::GetOverrideCollectableTemplate() {
    return m_toSpawnTemplate ? m_toSpawnTemplate->Owner() : nullptr;
}

objects::ILevelGoal::OverrideCountResult BackgroundSpawner::OnOverrideCount(const CountOverrideData& data,
                                                                            int& totalFound) {
    using level::GoalTarget;
    // The two tests ask for different goal targets, so one call adds at most one.
    if (data.GoalTarget == GoalTarget::LevelObject && CheckOverrideCountGuidValidity(data, Level())) ++totalFound;
    if (data.GoalTarget == GoalTarget::Spawnable && data.Targeting && data.Targeting->Find<BackgroundSpawnable>())
        ++totalFound;
    // The result is the same whether or not anything was counted.
    return OverrideCountResult::Successful;
}

rules::CountResult BackgroundSpawner::OnSpawnerCount(const rules::ObjectScope& scope) {
    return rules::CountHeldTemplate(GetOverrideCollectableTemplate(), m_matchIndex, scope);
}

COMPONENT(BackgroundSpawner);
COMPONENT(BackgroundSpawnable);

}  // namespace game::mechanics
