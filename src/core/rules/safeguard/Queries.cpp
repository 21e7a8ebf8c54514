/*
 * Counts what can still serve a goal or collector, one source per query: objects placed in the
 * level, objects already spawned, and what the session's spawn data still allows. A query walks
 * its source, finds the counting hook on each object and asks it with a scope that pairs the
 * wanted target with the object at hand. The answers are added up, and spawn definitions are
 * multiplied by their remaining limit. A source without a limit can make the whole result
 * infinite. Queries on placed objects also test whether the object is within reach of the
 * collector.
 */
#include "core/rules/safeguard/Queries.h"

#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/GoalElement.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/objects/MechanicHooks.h"
#include "core/objects/Spawnable.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/LevelElementEqualityMapping.h"
#include "core/rules/match/MatchManager.h"
#include "core/rules/safeguard/Counting.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/physics/Collider.h"

namespace game::rules {

using objects::LevelObject;
using objects::Spawnable;

// --- Visibility

static bool IsNearCollector(const Ref<level::TevikLevel>& level, float height, int collectorInstanceID) {
    // Only height counts, not sideways distance. With a queue distance limit of 4, an object up to
    // 6 units above or below the collector's centre is near. An id that leads to no collector is
    // never near.
    constexpr float QUEUE_DISTANCES = 1.5f;
    auto object = level->LevelObjectInstances().Get(collectorInstanceID);
    auto collector = object ? object->Find<objects::IGoalCollector>() : nullptr;
    return collector &&
           std::abs(height - collector->GetCenter().y) <= QUEUE_DISTANCES * collector->CollectionQueueDistanceLimit();
}

// Only the edge ahead of the camera limits the height, so whatever lies behind it still passes. A
// dynamic camera is judged by its current edge or by nearness to the collector. A waypoint camera
// ignores the collector's position and uses what is seen or the waypoint it is heading for.
bool QueryUtils::CheckVisible(const Ref<level::TevikLevel>& level, const Ref<Entity>& object, int collectorInstanceID) {
    constexpr float LEAF_PILE_LEEWAY = 2;
    if (collectorInstanceID < 0) return true;
    auto& camera = level->LevelCamera();
    bool goesUp = camera->DoWaypointsGoUp();
    float y = object->Position().y;
    if (camera->Data()->Dynamic)
        return (goesUp ? y < camera->GetCurrentHighestPos() : y > camera->GetCurrentLowestPos()) ||
               IsNearCollector(level, y, collectorInstanceID);

    auto placed = object->Find<LevelObject>();
    float leeway = placed && placed->WasJustReleasedFromLeafPile() ? LEAF_PILE_LEEWAY : 0;
    // An object inside a leaf pile is as visible as the pile that holds it.
    bool isSeen = placed && placed->IsInsideLeafPile() ? IsParentLeafPileVisible(level, object)
                                                       : level->Matcher()->IsVisibleOrCloseToVisible(object, leeway);
    // If the camera goes up and its target waypoint ends at height 20, an unseen object at 12
    // passes, but one at 25 must be seen or close to it.
    return isSeen || (goesUp ? y < camera->GetTargetWaypointHighestPos() : y > camera->GetTargetWaypointLowestPos());
}

bool QueryUtils::IsParentLeafPileVisible(const Ref<level::TevikLevel>& level, const Ref<Entity>& object) {
    for (auto& [id, pile] : level->LevelObjectInstances()) {
        auto outline = pile && pile->Find<objects::ILeafPile>() ? pile->Find<PolygonCollider>() : nullptr;
        // The first pile whose outline contains the object decides, even if another one overlaps
        // it.
        if (outline && outline->Contains(object->Position())) return level->Matcher()->IsVisible(pile->Owner());
    }
    return false;
}

// --- What all queries share

QueryCountSystem& QueryCountSystem::AddNewQuery(Ref<IQueryObjectCounter> query) {
    m_queryObjectCounters.push_back(std::move(query));
    return *this;
}

CountResult QueryCountSystem::Count() {
    CountResult sum;
    // The list is emptied before counting starts, so the next check begins with no queries. The
    // moved-out list lives until the loop ends.
    for (auto& query : std::exchange(m_queryObjectCounters, {})) sum += query->Count();
    return sum;
}

ObjectScope Query::Instantiated(std::optional<std::string> checkerGuid) const {
    auto& templates = m_target.level->TemplateManagerRef();
    return {.TargetGuid = m_target.guid,
            .CheckerGuid = std::move(checkerGuid),
            .TargetMatchIndex = m_target.matchIndex,
            .TemplateManager = templates,
            .ElementEqualityMapping = templates->LevelElementEqualityMapping()};
}

// Builds on Instantiated and adds the index and the health or state of the object asked about,
// which Instantiated leaves at their defaults.
ObjectScope Query::Potential(std::optional<std::string> checkerGuid, int checkerIndex, int hpOrState) const {
    auto scope = Instantiated(std::move(checkerGuid));
    scope.ScopeKind = ObjectScope::Kind::Potential;
    scope.CheckerMatchIndex = checkerIndex;
    scope.HpOrState = hpOrState;
    return scope;
}

bool Query::IsVisible(const Ref<Entity>& object) const {
    return QueryUtils::CheckVisible(m_target.level, object, m_target.collectorId);
}

// For an object out of reach, an answer with a total of 3 becomes 3 out of bounds. The separate
// counts and the infinite flag are dropped.
CountResult Query::Book(const Ref<Entity>& object, const CountResult& answer) const {
    return IsVisible(object) ? answer : CountResult{.FoundOutOfBounds = answer.TotalFound()};
}

template <class Provider, class Ask> static CountResult SumPlaced(const QueryTarget& target, Ask ask) {
    CountResult sum;
    for (auto& [id, object] : target.level->LevelObjectInstances()) {
        // Objects in a leaf pile count even while inactive; other inactive objects are skipped.
        if (!object || !(object->IsInsideLeafPile() || object->Owner()->IsActive())) continue;
        if (auto provider = object->template Find<Provider>()) sum += ask(*provider, *object);
    }
    return sum;
}

// Activity and visibility are not checked here, so a query that cares must do it in its callback.
template <class Provider, class Ask> static CountResult SumSpawned(const QueryTarget& target, Ask ask) {
    CountResult sum;
    for (auto& spawned : target.level->Spawner()->SpawnedObjects())
        if (auto provider = spawned ? spawned->template Find<Provider>() : nullptr) sum += ask(*provider, *spawned);
    return sum;
}

// The counts are scaled, but the infinite flag is passed on as it is.
static CountResult Times(const CountResult& one, int count) {
    return {one.SpawnableFound * count, one.PrePlacedFound * count, one.FoundOutOfBounds * count,
            one.MatchableFound * count, one.IsInfinite};
}

static SessionSpawnData& SessionOf(const QueryTarget& target) {
    return *target.level->SpawnDefinitions()->CurrentSessionSpawnData();
}

// --- Items other than bubbles

CountResult QueryPrePlaced::Count() {
    return SumPlaced<IMechanicCounterProvider>(m_target, [&](auto& provider, LevelObject& object) {
        return Book(object.Owner(), provider.OnCount(Instantiated(object.Data().TemplateGuid)));
    });
}

CountResult QueryPrePlacedSpawners::Count() {
    return SumPlaced<ISpawnerCountProvider>(m_target, [&](auto& provider, LevelObject& object) {
        // What an unreachable holder contains is left out altogether, not booked as out of bounds
        // as QueryPrePlaced does.
        return IsVisible(object.Owner()) ? provider.OnSpawnerCount(Instantiated(object.Data().TemplateGuid))
                                         : CountResult();
    });
}

CountResult QuerySpawnables::Count() {
    return SumSpawned<IMechanicCounterProvider>(m_target, [&](auto& provider, Spawnable& object) {
        return Book(object.Owner(), provider.OnCount(Potential(object.TemplateGuid, object.Index(), /*hpOrState=*/0)));
    });
}

CountResult QuerySpawnableSpawners::Count() {
    return SumSpawned<ISpawnerCountProvider>(m_target, [&](auto& provider, Spawnable& object) {
        auto scope = Instantiated(object.TemplateGuid);
        // The holder is asked with -1 in place of the target's own index.
        scope.TargetMatchIndex = -1;
        return Book(object.Owner(), provider.OnSpawnerCount(scope));
    });
}

CountResult QueryLevelSpawner::Count() {
    auto& session = SessionOf(m_target);
    CountResult sum;
    for (auto& definition : session.SpawnData->Spawnables) {
        auto key = session.KeyOf(definition.SpawnGuid);
        auto scope = Potential(key, definition.AdditionalIndex, definition.Health);
        int* limit = session.FindLimit(key);
        // No limit entry means that the supply never runs out, which matters only if the
        // definition is the wanted element itself.
        if (!limit) sum.IsInfinite |= scope.IsSameElement();
        auto original = limit && *limit > 0 ? scope.TemplateManager->GetSceneObjectByGuid(key) : nullptr;
        if (!original) continue;
        // An item can count both for its contents and for itself. With a limit of 3, contents of 2
        // and 1 for itself, it adds 6 + 3 = 9.
        if (auto contents = original->Find<ISpawnerCountProvider>())
            sum += Times(contents->OnSpawnerCount(scope), *limit);
        if (auto itself = original->Find<IMechanicCounterProvider>()) sum += Times(itself->OnCount(scope), *limit);
    }
    return sum;
}

// --- Bubbles

CountResult QueryPrePlacedMatchables::Count() {
    return SumPlaced<IMatchableCountProvider>(m_target, [&](auto& provider, LevelObject& object) {
        CountResult answer = provider.CountMatchables(Instantiated());
        // This moves the bubble count to out of bounds, where Book would move the total.
        return IsVisible(object.Owner()) ? answer : CountResult{.FoundOutOfBounds = answer.MatchableFound};
    });
}

CountResult QuerySpawnedAndPreplacedMatchables::Count() {
    auto spawned = SumSpawned<IMatchableCountProvider>(m_target, [&](auto& provider, Spawnable& object) {
        // Spawned bubbles need only be active themselves, wherever they are. Placed ones below
        // must be within reach, or they add nothing.
        return object.Owner()->IsActiveSelf() ? provider.CountMatchables(Instantiated()) : CountResult();
    });
    return spawned + SumPlaced<IMatchableCountProvider>(m_target, [&](auto& provider, LevelObject& object) {
               return IsVisible(object.Owner()) ? provider.CountMatchables(Instantiated()) : CountResult();
           });
}

CountResult QueryPrePlacedMatchableSpawners::Count() {
    return SumPlaced<IMatchableSpawnerCountProvider>(m_target, [&](auto& provider, LevelObject& object) {
        return IsVisible(object.Owner()) ? provider.CountSpawnerMatchables(Instantiated()) : CountResult();
    });
}

CountResult QuerySpawnedMatchableSpawner::Count() {
    return SumSpawned<IMatchableSpawnerCountProvider>(
        m_target, [&](auto& provider, Spawnable&) { return provider.CountSpawnerMatchables(Instantiated()); });
}

CountResult QueryLevelSpawnerMatchableSpawners::Count() {
    auto& session = SessionOf(m_target);
    CountResult sum;
    for (auto& definition : session.SpawnData->Spawnables) {
        if (definition.SpawnGuid.empty()) continue;
        auto key = session.KeyOf(definition.SpawnGuid);
        auto original = m_target.level->TemplateManagerRef()->GetSceneObjectByGuid(key);
        auto provider = original ? original->Find<IMatchableSpawnerCountProvider>() : nullptr;
        if (!provider) continue;
        auto each = provider->CountSpawnerMatchables(Potential({}, definition.AdditionalIndex, definition.Health));
        int* limit = session.FindLimit(key);
        // An unlimited holder is endless only if it contains wanted bubbles and has no spawn cap
        // of 1 or more. With such a cap and no limit it adds nothing.
        if (!limit && each.MatchableFound > 0 && definition.SpawnCap < 1) return sum.Infinite();
        if (limit && *limit > 0) sum += Times(each, *limit);
    }
    return sum;
}

CountResult QueryLevelSpawnerMatchables::Count() {
    auto& session = SessionOf(m_target);
    int color = m_target.matchIndex;
    auto& definitions = session.SpawnData->Matchables;
    auto definition = std::ranges::find_if(definitions, [&](auto& d) {
        // A negative colour accepts any definition. One with neither weight nor minimum count is
        // passed over, as it gives no bubbles to count on.
        return (color < 0 || d.MatchIndex == color) && (d.SpawnWeight > 0 || d.MinTotalCount > 0);
    });
    int count = 0;
    if (definition != definitions.end()) {
        int* limit = session.FindLimit(std::to_string(color));
        if (!limit) return {.IsInfinite = true};
        // A limit below zero counts as none left. Each large bubble is worth several small ones.
        count = std::max(0, *limit) * (definition->Large ? objects::Matchable::LARGE_MATCHABLE_COUNTS_AS : 1);
    }
    // Queued bubbles come on top of the limit, even without a matching definition: a limit of 5
    // small ones and 3 queued give 8. The colour must match exactly here, and large ones are not
    // added.
    for (auto& wanted : session.MatchableSpawnQueue)
        if (wanted.color == color && !wanted.isLarge) count += wanted.count;
    return {.MatchableFound = count};
}

}  // namespace game::rules
