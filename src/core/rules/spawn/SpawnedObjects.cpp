// The spawner's lists of what moves in the level: for the rules, for the camera, and to bring back what has left.
#include "core/boosters/BoosterBlock.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Destroyable.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/objects/PhysicsHelpers.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "framework/runtime/SceneObjectPool.h"

namespace game::rules {

using objects::ComponentType;
using objects::Spawnable;

// --- the lists

void SpawnableSpawner::AddToSpawnedObjects(const Ref<Spawnable>& spawnable) {
    // Without this test, a second call would count the object twice and the board would stay
    // emptier than intended.
    if (std::find(m_spawnedObjects.begin(), m_spawnedObjects.end(), spawnable) != m_spawnedObjects.end()) return;
    m_spawnedObjects.push_back(spawnable);
    // The level is unknown until OnAwake has found it, and objects added before that are not
    // registered with the tracker here.
    if (m_tevikLevel) m_tevikLevel->RegisterObjectWithStabilityTracker(spawnable->Owner());
    // The time starts the grace period that IsAllowedToTriggerDynamicCameraMovement checks.
    // Bubbles need none, since they may always steer the camera.
    if (UseNonMatchableSlipPreventionRespawning() && !spawnable->AsMatchable())
        m_recentNonMatchableSpawns[spawnable->Owner()->Id()] = Time::Unscaled();
}

void SpawnableSpawner::AddToPreplacedMatchables(const Ref<objects::Matchable>& matchable) {
    // Unlike AddToSpawnedObjects, this does not look for duplicates, so the caller must add each
    // bubble only once.
    m_preplacedMatchables.push_back(matchable);
}

void SpawnableSpawner::AddToPreplacedBoosterBlocks(const Ref<boosters::BoosterBlock>& block) {
    m_preplacedBoosterBlocks.push_back(block);
}

void SpawnableSpawner::RemoveFromLists(const Ref<Spawnable>& spawnable) {
    // The object may be in any of the lists, so all are searched. The buffer of GetAllSpawnables
    // is left alone and can still name the object until the next call.
    std::erase(m_spawnedObjects, spawnable);
    std::erase(m_preplacedMatchables, spawnable);
    std::erase(m_preplacedBoosterBlocks, spawnable);
    // Without this, the map would keep an entry for every thing that has ever dropped in under the
    // slip rule.
    if (spawnable) m_recentNonMatchableSpawns.erase(spawnable->Owner()->Id());
}

void SpawnableSpawner::DestroySpawnable(const Ref<Spawnable>& spawnable, bool predisposed) {
    // True means the caller has already returned the object to the pool, so only the lists and the
    // targeting remain to be dealt with.
    if (!predisposed) runtime::SceneObjectPool::Dispose(spawnable->Owner());
    RemoveFromLists(spawnable);
    if (auto destroyable = spawnable->GetDestroyable()) destroyable->SetTargetable(false);
}

template <class From, class To> static void AddLiving(const From& from, To& to) {
    for (auto& spawnable : from)
        if (spawnable) to.push_back(spawnable);
}

const SpawnableSpawner::Spawnables& SpawnableSpawner::GetAllSpawnables() {
    // The buffer is refilled in place to spare an allocation on each call. Another call inside a
    // loop over the result would invalidate that loop.
    m_allSpawnablesBuffer.clear();
    AddLiving(m_spawnedObjects, m_allSpawnablesBuffer);
    AddLiving(m_preplacedMatchables, m_allSpawnablesBuffer);
    AddLiving(m_preplacedBoosterBlocks, m_allSpawnablesBuffer);
    return m_allSpawnablesBuffer;
}

SpawnableSpawner::Spawnables SpawnableSpawner::GetItemsCountedForLevelSpawner() const {
    // Preplaced booster blocks are left out, unlike in GetAllSpawnables. With 30 spawned things, 5
    // preplaced bubbles and 2 preplaced blocks, this gives 35 and the other 37.
    Spawnables counted;
    AddLiving(m_spawnedObjects, counted);
    AddLiving(m_preplacedMatchables, counted);
    return counted;
}

SpawnableSpawner::Matchables SpawnableSpawner::GetMatchables() const {
    Matchables matchables;
    // Dropped bubbles are taken whether active or not, whereas preplaced ones must be active and
    // enabled.
    for (auto& spawnable : m_spawnedObjects)
        if (auto matchable = spawnable ? spawnable->AsMatchable() : nullptr) matchables.push_back(matchable);
    for (auto& matchable : m_preplacedMatchables)
        if (matchable && matchable->IsActiveAndEnabled()) matchables.push_back(matchable);
    return matchables;
}

SpawnableSpawner::Matchables SpawnableSpawner::GetMatchablesByIndex(int matchableIndex) {
    Matchables matchables;
    // This refills the shared buffer, so it must not be called from a loop over GetAllSpawnables.
    // The returned list is a separate copy.
    for (auto& spawnable : GetAllSpawnables())
        if (auto matchable = spawnable->AsMatchable(); matchable && matchable->Index() == matchableIndex)
            matchables.push_back(matchable);
    return matchables;
}

std::optional<SpawnableSpawner::Spawnables> SpawnableSpawner::GetSpawnedObjectsWithGuid(
    const std::vector<std::string>& guids) const {
    // No guids gives no list at all, while guids without a match give an empty list, so callers
    // must tell the two apart. Preplaced objects are not searched.
    if (guids.empty()) return {};
    Spawnables found;
    for (auto& spawnable : m_spawnedObjects)
        if (spawnable && std::find(guids.begin(), guids.end(), spawnable->TemplateGuid) != guids.end())
            found.push_back(spawnable);
    return found;
}

// --- the camera

bool SpawnableSpawner::UseNonMatchableSlipPreventionRespawning() const {
    // The rule needs a time limit and a camera whose data marks it as dynamic. If one is missing,
    // no spawn times are recorded and everything may steer the camera.
    return m_nonMatchableSlippageRespawnTimeLimit > 0 && m_levelCamera && m_levelCamera->Data() &&
           m_levelCamera->Data()->Dynamic;
}

bool SpawnableSpawner::IsAllowedToTriggerDynamicCameraMovement(const Ref<Spawnable>& spawnable) const {
    if (!UseNonMatchableSlipPreventionRespawning() || spawnable->AsMatchable()) return true;
    auto since = m_recentNonMatchableSpawns.find(spawnable->Owner()->Id());
    // An object without a recorded time is allowed. With a limit of 5 seconds, a thing that
    // dropped in at 100 is refused up to 105 and allowed after that.
    return since == m_recentNonMatchableSpawns.end() ||
           Time::Unscaled() - since->second > m_nonMatchableSlippageRespawnTimeLimit;
}

static void RevealWhenSeen(Spawnable& spawnable) {
    auto object = spawnable.LevelObject();
    // The mark is only ever set here, so an object that has been seen once stays revealed after it
    // leaves the view.
    if (object && object->IsVisibleOnPlayArea()) spawnable.HasBeenRevealed = true;
}

float SpawnableSpawner::GetLowestSpawnablePosition(float referenceWidth, Ref<Spawnable>& lowestUnacceptable) {
    lowestUnacceptable = nullptr;
    // Both start at 0, so heights above it have no effect: 2, -3 and -5 give -5, while 2 alone
    // gives 0. A refused object is likewise reported only below 0.
    float lowest = 0, lowestRefused = 0;
    for (auto& spawnable : GetAllSpawnables()) {
        auto block = spawnable->AsBoosterBlock();
        if (block && block->Type() == Spawnable::SpawnableType::Booster && !block->Spawned) continue;
        Vec2 position = spawnable->Owner()->Position();
        if (!spawnable->HasBeenRevealed) {
            // An object seen for the first time here counts only from the next call on.
            RevealWhenSeen(*spawnable);
        } else if (objects::LevelCamera::IsWithinWidth(referenceWidth, position)) {
            if (IsAllowedToTriggerDynamicCameraMovement(spawnable)) {
                lowest = std::min(lowest, position.y);
            } else if (position.y < lowestRefused) {
                lowestRefused = position.y;
                lowestUnacceptable = spawnable;
            }
        }
    }
    return lowest;
}

// The refused one is the same for both ends, the highest: the camera relies on it.
std::pair<float, float> SpawnableSpawner::GetSpawnablePositionMinMax(float referenceWidth,
                                                                     Ref<Spawnable>& lowestUnacceptable,
                                                                     Ref<Spawnable>& highestUnacceptable,
                                                                     bool ignorePreplaced) {
    Ref<Spawnable> refused;
    // If nothing qualifies, the result is 0 and -999, a lowest above the highest. A single object
    // at 3 gives 0 and 3, as the lowest never rises above 0.
    float lowest = 0, highest = -999;
    for (auto& spawnable : GetAllSpawnables()) {
        // Only preplaced objects have to be seen first here, whereas GetLowestSpawnablePosition
        // demands it of all.
        if (spawnable->IsPrePlaced && !spawnable->HasBeenRevealed) {
            RevealWhenSeen(*spawnable);
            continue;
        }
        Vec2 position = spawnable->Owner()->Position();
        if ((spawnable->IsPrePlaced && ignorePreplaced) ||
            !objects::LevelCamera::IsWithinWidth(referenceWidth, position))
            continue;
        if (IsAllowedToTriggerDynamicCameraMovement(spawnable)) {
            lowest = std::min(lowest, position.y);
            highest = std::max(highest, position.y);
        } else if (!refused || refused->Owner()->Position().y < position.y) {
            refused = spawnable;
        }
    }
    lowestUnacceptable = highestUnacceptable = refused;
    return {lowest, highest};
}

// --- back into the play area

// One at a time, the latest first.
void SpawnableSpawner::MoveStraysBack() {
    // The wait is set before the search, so a search that finds nothing also costs a full interval
    // and the list is not walked every frame.
    m_moveSpawnableCooldown = m_tevikLevel->GetWaitTimeForOutOfBoundsMoveObjects();
    auto& all = GetAllSpawnables();
    // Walking backwards meets preplaced booster blocks first, then preplaced bubbles, then the
    // dropped things from the newest on. With an empty list the body never runs.
    for (auto i = all.size(); i-- > 0;) {
        auto spawnable = all[i];  // The loop ends with the first one that is touched, since the list may change then.
        auto object = spawnable->Owner();
        auto cooldown = object->Find<objects::OutOfBoundsCooldownHandler>();
        if (cooldown && cooldown->IsOnCooldown()) continue;
        auto body = spawnable->RigidBody2D();
        // A push cannot bring back something without a body or with a kinematic one. A booster
        // block that was seen and has left is therefore removed, and others of this sort are
        // passed over.
        if (!body || body->Type() == BodyType::Kinematic) {
            auto block = spawnable->AsBoosterBlock();
            if (!block || !block->HasBeenRevealed ||
                !m_tevikLevel->IsSceneObjectOutOfBounds(object, /*allowBelow=*/false))
                continue;
            block->CleanUp();
            runtime::SceneObjectPool::Dispose(object);
            RemoveFromLists(spawnable);
            return;
        }
        if (!TryMoveSceneObjectToPlayArea(spawnable, /*force=*/false)) continue;
        auto cleanable = spawnable.As<objects::ICleanable>();
        // Objects with a manual clean-up routine are left to it. For the rest, the clean-up comes
        // before the disconnecting.
        if (cleanable && !cleanable->HasManualCleanUpRoutine()) {
            if (cleanable->DestroyWhenOutOfView()) cleanable->CleanUp();
            cleanable->DisconnectWhenMovingToGameArea(m_tevikLevel);
        }
        return;
    }
}

bool SpawnableSpawner::TryMoveSceneObjectToPlayArea(const Ref<Spawnable>& spawnable, bool force) {
    if (m_levelCamera && !m_levelCamera->PrelevelScrollComplete()) return false;
    // Force skips only this test of the bounds. The scroll before the level and the object's own
    // cooldown still apply.
    if (!force && !m_tevikLevel->IsSceneObjectOutOfBounds(spawnable->Owner(), /*allowBelow=*/false)) return false;
    return TryMoveObjectToSpawnPosition(spawnable->Owner(), spawnable);
}

bool SpawnableSpawner::TryMoveSceneObjectToPlayArea(const Ref<Entity>& object) {
    if (m_levelCamera && !m_levelCamera->PrelevelScrollComplete()) return false;
    // Without a Spawnable there is no cooldown and no assigned point, so the object goes to point
    // 0 of the current screen even if it is within bounds.
    return TryMoveObjectToSpawnPosition(object);
}

bool SpawnableSpawner::TryMoveObjectToSpawnPosition(const Ref<Entity>& object, const Ref<Spawnable>& spawnable) {
    int screen = CurrentSpawnScreen(), point = 0;
    if (spawnable) {
        if (auto cooldown = object->Find<objects::OutOfBoundsCooldownHandler>()) {
            // Leaving here changes nothing. Otherwise the cooldown starts before the move, so an
            // object that falls out again at once is not moved back and forth without pause.
            if (cooldown->IsOnCooldown()) return false;
            cooldown->SetCooldown(m_tevikLevel->GetOutOfBoundsCooldown());
        }
        int assigned = spawnable->AssignedSpawnScreen;
        // A point number means something only on its own screen. A thing assigned to point 2 of
        // screen 1 goes to point 0 when screen 3 is current, and that 0 is kept for later returns.
        if (assigned >= 1 && assigned != screen) spawnable->AssignedSpawnPoint = 0;
        point = spawnable->AssignedSpawnPoint;
        if (auto matchable = spawnable->AsMatchable()) matchable->DisconnectWhenMovingToGameArea(m_tevikLevel);
    }
    // Position and force use the same counter value, so they agree on the point. The counter moves
    // on only afterwards, which gives the next object another point.
    object->SetPosition(GetSpawnPosition(screen, point));
    ApplySpawnForce(object, screen, point);
    ++m_spawnCounter;
    return true;
}

}  // namespace game::rules
