/*
 * Creates a booster bird from level data in answer to a signal. LevelDataLoaded() connects one of
 * two signals, for the camera or for the level start, and OnDisabled() drops the connection. Both
 * paths check m_spawned before they call SpawnBooster(), while a direct call skips that check.
 */
#include "core/mechanics/spawners/BoosterSpawner.h"

#include "core/boosters/BoosterManager.h"
#include "core/level/format/ElementRecords.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/PinnedBody.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/match/MatchManager.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "framework/data/ListExt.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/parameters/BuildConfig.h"

namespace game::mechanics {

using level::BoosterSpawnerData;
using parameters::BoosterConstraints;
using records::BlastFlag;

void BoosterSpawner::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    SetLevel(level);
    m_spawned = false;
    m_subscriptions.Add(
        Data().SpawnWithCamera
            ? Signals::Connect<objects::LevelCamera::WaypointReached>(this, &BoosterSpawner::OnCameraWaypointReached)
            : Signals::Connect<contracts::BeforeStartLevelEvent>(this, &BoosterSpawner::OnBeforeStartLevel));
}

Routine BoosterSpawner::InitNextFrame() {
    // The start signal gives this path a single try, so the booster manager must be ready one
    // frame later.
    co_await Frames(1);
    Init();
}

void BoosterSpawner::Init() {
    if (!Data().OnlySpawnWhenTriggered && !Data().SpawnWithCamera && !m_spawned) SpawnBooster();
}

void BoosterSpawner::OnCameraWaypointReached() {
    // The camera can reach several waypoints, so this runs until the spawner is visible at one of
    // them and a bird has been requested.
    if (!Data().OnlySpawnWhenTriggered && !m_spawned && Level()->IsLevelRunning() &&
        Level()->Matcher()->IsVisible(Owner()))
        SpawnBooster();
}

void BoosterSpawner::SpawnBooster() {
    static const std::vector BLASTS{BlastFlag::Horizontal, BlastFlag::FourWay, BlastFlag::Circle};
    static const std::vector MATCHES{BoosterConstraints::NormalMatch, BoosterConstraints::MediumMatch,
                                     BoosterConstraints::BigMatch};
    // Returning here leaves m_spawned false, so a later waypoint can try again.
    if (!Level() || !Level()->Boosters()->InitDone()) return;
    auto pick = [](auto& table, auto choice) {
        // The level value is an index into a table of three, so the order of the tables matters.
        // Clamping keeps bad data in range: 5 gives the last entry and -1 the first.
        return data::ListExt::At(table, Clamp(static_cast<int>(choice), 0, 2));
    };
    auto bird = Level()->Boosters()->CreateBooster(pick(BLASTS, Data().Type), pick(MATCHES, Data().Size),
                                                   Owner()->Position(), records::BoosterFormType::PrePlaced,
                                                   /*isBrandedSpell=*/false, /*isMergeable=*/true);
    if (bird && Data().IsStatic) objects::PinnedBody::Pin(bird);
    m_spawned = true;
}

COMPONENT(BoosterSpawner);
LEVEL_DATA_KIND(BoosterSpawner, BoosterSpawnerData, BoosterSpawnerDatas, 11, 11, 12);

}  // namespace game::mechanics
