#include "core/rules/safeguard/StrandedPieces.h"

#include "core/level/format/LevelGoalsDataRuntime.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelObject.h"
#include "core/objects/MechanicHooks.h"
#include "core/objects/Spawnable.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/LevelElementEqualityMapping.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/safeguard/Counting.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "foundation/records/enums/LevelEnums.h"

namespace game::rules {

using objects::CoreSceneObject;
using GoalTarget = records::LevelGoalsData::GoalTarget;

void StrandedPieces::FreeAll() {
    constexpr int PATIENCE = 5;  // A player who buys moves gets as many, and must not buy more in vain.
    CountMoves();
    if (m_level->LevelCamera()->IsCameraMoving()) return;
    auto before = std::exchange(m_resting, {});
    auto look = [&](const Ref<CoreSceneObject>& object, const std::string& guid) {
        if (!object->Owner()->IsActive() || !IsAskedFor(*object, guid)) return;
        Vec2 position = object->Owner()->Position();
        auto known = std::ranges::find_if(before, [&](auto& resting) {
            return resting.piece.Get() == object->Owner() && IsStill(*object, position - resting.position);
        });
        if (known == before.end()) return m_resting.push_back({InThisLife(object->Owner()), position, m_moves});
        if (IsLeftBehind(*object->OwnerPtr()) || m_moves - std::max(known->since, m_lastProgress) >= PATIENCE)
            Free(object, guid);
        // A freed piece that has not moved by the next call could not fall. It is then spawned again.
        m_resting.push_back(*known);
    };
    for (auto& [id, placed] :
         std::vector(m_level->LevelObjectInstances().begin(), m_level->LevelObjectInstances().end()))
        if (placed) look(placed, placed->Data().TemplateGuid);
    for (auto& spawned : std::vector(m_level->Spawner()->SpawnedObjects()))
        if (spawned && !spawned->AsMatchable()) look(spawned, spawned->TemplateGuid);
}

// Other pieces can be hit wherever they lie, but a key must reach its lock. On the floor of another shaft it rolls
// about with each move beside it, and is no nearer: only a key that sinks is on its way.
bool StrandedPieces::IsStill(const CoreSceneObject& object, Vec2 way) {
    constexpr float STILL = 0.15f, ROLLING = 0.5f;  // World units.
    if (object.Find<objects::IKey>()) return std::abs(way.x) < ROLLING && way.y > -STILL;
    return way.Length() < STILL;
}

void StrandedPieces::CountMoves() {
    int movesLeft = m_level->LevelGoals()->Progress()->MovesLeft();
    m_moves += std::max(0, std::exchange(m_movesLeft, movesLeft) - movesLeft);
    int workLeft = WorkLeft();
    if (std::exchange(m_workLeft, workLeft) != workLeft) m_lastProgress = m_moves;
}

// It changes with each step towards the end of the level: a goal, a lock, or a hit on what may be in the way. What
// heals again has not brought the player further, nor does the next hit on it.
int StrandedPieces::WorkLeft() {
    int work = 0;
    for (auto& goal : m_level->LevelGoals()->Progress()->Goals()) work += goal->Amount;
    for (auto& [id, placed] : m_level->LevelObjectInstances()) {
        if (!placed || !placed->Owner()->IsActive()) continue;
        if (auto collector = placed->Find<objects::ICollector>()) work += collector->RequiredAmountLeft();
        auto health = placed->Find<objects::IHealth>();
        if (!health) continue;
        int& least = m_leastHealth.try_emplace(id, health->GetHealth()).first->second;
        least = std::min(least, health->GetHealth());
        work += 1 + least;
    }
    return work;
}

// A lock may ask for a key, which no goal does.
bool StrandedPieces::IsAskedFor(const CoreSceneObject& object, const std::string& guid) const {
    if (object.Find<objects::IKey>()) return true;
    return std::ranges::any_of(m_level->LevelGoals()->Progress()->Goals(), [&](auto& goal) {
        if (goal->Amount < 1 || goal->Target == GoalTarget::Matchable || goal->Type == records::GoalType::Reward)
            return false;
        auto& templates = m_level->TemplateManagerRef();
        ObjectScope scope{.TargetGuid = goal->TargetGuid,
                          .CheckerGuid = guid,
                          .TargetMatchIndex = goal->Type == records::GoalType::Rescue ? -1 : goal->TargetId,
                          .TemplateManager = templates,
                          .ElementEqualityMapping = templates->LevelElementEqualityMapping()};
        auto itself = object.Find<IMechanicCounterProvider>();
        auto contents = object.Find<ISpawnerCountProvider>();
        return (itself && itself->OnCount(scope).TotalFound() > 0) ||
               (contents && contents->OnSpawnerCount(scope).TotalFound() > 0);
    });
}

// A camera that goes from waypoint to waypoint never returns.
bool StrandedPieces::IsLeftBehind(const Entity& object) const {
    constexpr float MARGIN = 0.3f;  // From there, a piece can still be hit.
    auto& camera = m_level->LevelCamera();
    if (camera->Data()->Dynamic || camera->GetCurrentWaypointDepth() == 0) return false;
    auto screen = camera->GetCurrentWaypointPosRange();
    float height = object.Position().y;
    return camera->DoWaypointsGoUp() ? height < screen.min - MARGIN : height > screen.max + MARGIN;
}

bool StrandedPieces::HasLooseForm(const std::string& guid) const {
    auto& templates = m_level->TemplateManagerRef();
    return std::ranges::any_of(templates->LevelElementEqualityMapping()->GetEqualObjectGuids(guid), [&](auto& equal) {
        auto original = templates->GetSceneObjectByGuid(equal);
        auto body = original ? original->template Find<Body>() : nullptr;
        return body && body->Type() == BodyType::Dynamic;
    });
}

// A fixed piece becomes loose and falls. A loose piece is spawned again where new pieces enter the level.
void StrandedPieces::Free(const Ref<CoreSceneObject>& object, const std::string& guid) const {
    auto body = object->GetRigidbody2D();
    bool isLeftBehind = IsLeftBehind(*object->OwnerPtr());
    auto anchored = object->Find<objects::IAnchored>();
    bool isFixed = body && body->Type() == BodyType::Static && HasLooseForm(guid);
    if (isFixed) body->SetType(BodyType::Dynamic);
    if ((isFixed || (anchored && anchored->LetGo())) && !isLeftBehind) return;
    if (body && body->Type() == BodyType::Dynamic) {
        Vec2 from = object->Owner()->Position();
        if (!m_level->Spawner()->TryMoveSceneObjectToPlayArea(object->Owner())) return;
        if (object->Find<objects::IKey>()) MoveAboveLock(*object->OwnerPtr(), from);
        if (auto cleanable = object->Find<objects::ICleanable>()) cleanable->DisconnectWhenMovingToGameArea(m_level);
    } else if (isLeftBehind) {
        object->Owner()->SetActive(false);  // The next check misses it, and has another one spawned.
    }
}

// Pieces enter by turns, but a key that came into a shaft without a closed lock would be stranded again.
void StrandedPieces::MoveAboveLock(Entity& key, Vec2 from) const {
    std::optional<Vec2> lock;
    for (auto& [id, placed] : m_level->LevelObjectInstances()) {
        if (!placed || !placed->Owner()->IsActive()) continue;
        auto collector = placed->Find<objects::ICollector>();
        if (!collector || !collector->RequiresKey()) continue;
        Vec2 position = placed->Owner()->Position();
        if (!lock || Distance(position, from) < Distance(*lock, from)) lock = position;
    }
    auto* points = m_level->GetSpawnPoints(m_level->LevelCamera()->CurrentSpawnScreen(), /*pointId=*/0);
    if (!lock || !points || points->empty()) return;
    auto aside = [&](const level::SpawnPoint& point) { return std::abs(point.Node.Position.x - lock->x); };
    key.SetPosition(std::ranges::min_element(*points, {}, aside)->Node.Position.XY());
}

}  // namespace game::rules
