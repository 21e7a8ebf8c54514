/*
 * Works out a shortfall by adding up what several sources can still supply and taking the sum from
 * the required amount. Both checks queue their queries in the same count system, which Count
 * empties, so nothing carries over from one check to the next.
 */
#include "core/rules/safeguard/LevelSafeguardMissingCounter.h"

#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/rules/safeguard/Counting.h"
#include "core/rules/safeguard/Queries.h"
#include "engine/core/Game.h"
#include "foundation/records/Levels.h"
#include "foundation/records/enums/LevelEnums.h"

namespace game::rules {

int LevelSafeguardMissingCounter::CheckForMissingMatchables(int index, int required, int collectorId) {
    QueryTarget target{m_level, {}, index, collectorId};
    auto found = m_queryCountSystem.AddNewQuery(New<QuerySpawnedAndPreplacedMatchables>(target))
                     .AddNewQuery(New<QueryPrePlacedMatchableSpawners>(target))
                     .AddNewQuery(New<QuerySpawnedMatchableSpawner>(target))
                     .AddNewQuery(New<QueryLevelSpawnerMatchables>(target))
                     .AddNewQuery(New<QueryLevelSpawnerMatchableSpawners>(target))
                     .Count();
    // With 10 required and 12 found this gives -2, which means that nothing is missing. An endless
    // supply gives 0.
    return found.IsInfinite ? 0 : required - found.MatchableFound;
}

LevelSafeguardMissingCounter::LevelSafeguardCounterResult LevelSafeguardMissingCounter::CheckForMissingMechanics(
    const records::LevelGoalsData::SingleGoal& goal, int required, int collectorId) {
    // StrandedPieces::IsAskedFor uses the same -1 for rescue goals, so the two must change
    // together.
    QueryTarget target{m_level, goal.TargetGuid, goal.Type == records::GoalType::Rescue ? -1 : goal.TargetId,
                       collectorId};
    auto found = m_queryCountSystem.AddNewQuery(New<QueryPrePlaced>(target))
                     .AddNewQuery(New<QueryPrePlacedSpawners>(target))
                     .AddNewQuery(New<QuerySpawnables>(target))
                     .AddNewQuery(New<QuerySpawnableSpawners>(target))
                     .AddNewQuery(New<QueryLevelSpawner>(QueryTarget{m_level, goal.TargetGuid, goal.TargetId}))
                     .Count();
    // An endless supply reports zero for both figures, even if some items were found out of reach.
    if (found.IsInfinite) return {};
    auto original = m_level->TemplateManagerRef()->GetSceneObjectByGuid(goal.TargetGuid);
    auto provider = original ? original->Find<IMissingCountProvider>() : nullptr;
    // An object can bring its own rule for what is missing. Without one, or without a template for
    // the guid, plain subtraction applies.
    return {provider ? provider->CalculateMissing(found, required) : required - found.TotalFound(),
            found.FoundOutOfBounds};
}

}  // namespace game::rules
