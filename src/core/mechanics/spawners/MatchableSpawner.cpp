/*
 * Creates one bubble on request at the spawner's place and registers it as a level object, so that
 * it can be found like a placed one. It gives up quietly without a level or when the spawner
 * returns no object.
 */
#include "core/mechanics/spawners/MatchableSpawner.h"

#include <fmt/format.h>

#include "core/boosters/effects/ParticleManager.h"
#include "core/level/format/ElementRecords.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/objects/PinnedBody.h"
#include "core/rules/spawn/SpawnBatch.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"

namespace game::mechanics {

using level::MatchableSpawnerData;

void MatchableSpawner::SpawnMatchable() {
    if (!Level()) return;
    int color = static_cast<int>(Data().Color);
    auto unit = rules::SpawnUnit::Bubble({.color = color, .isLarge = Data().IsLarge});
    auto object = Level()->Spawner()->SpawnObjectManually(unit, Owner()->Position());
    if (!object) return;

    // Tutorial steps find their targets among the level's objects.
    auto placed = object->FindOrAdd<objects::LevelObject>();
    // The level hands out the id, so registration comes before Init(). The same id goes into the
    // bubble's data below. Two bubbles of colour 3 share the name "spawned_matchable_3" and differ
    // by this id.
    int id = Level()->AddLevelObjectInstance(placed);
    placed->Init(fmt::format("spawned_matchable_{}", color), id);
    auto bubble = object->Find<objects::Matchable>();
    bubble->Data().InstanceId = id;
    bubble->EmitParticles(Level()->ParticleManagerRef());
    if (Data().IsStatic) objects::PinnedBody::Pin(object);
}

COMPONENT(MatchableSpawner);
LEVEL_DATA_KIND(MatchableSpawner, MatchableSpawnerData, MatchableSpawnerDatas, 12, 12, 13);

}  // namespace game::mechanics
