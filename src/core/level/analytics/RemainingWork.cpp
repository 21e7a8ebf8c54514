/*
 * Estimates how much is left to do in a level, as goal items, as all needed items and as hits.
 * RemainingWork::Of fills a ProgressCount with the goals and then with what the placed obstacles
 * ask for. Its total gives the first two figures, and the hit figure adds the extra hits of
 * objects that need more than one. To find those, four steps go from bubbles through placed and
 * spawned objects to objects still to come, and each takes its share out of the needed amounts.
 */
#include "core/level/analytics/RemainingWork.h"

#include "core/boosters/BoosterBlock.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/objects/TrappedMatchable.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"

namespace game::level {

using objects::Destroyable;
using objects::TrappedMatchable;

void ProgressCount::AddGoal(const std::string& key, int amount) {
    m_total += amount;
    m_needed[key] = amount;
    m_goalKeys.insert(key);
}

void ProgressCount::AddColorLock(int matchIndex, int amountLeft) {
    AddObjectLock(std::to_string(matchIndex), amountLeft);
}

void ProgressCount::AddObjectLock(const std::string& targetGuid, int amountLeft) {
    // Objects that are already a goal are not counted again for the lock, which works only if the
    // goals were added first. Several locks on one target add up.
    if (targetGuid.empty() || m_goalKeys.contains(targetGuid) || amountLeft < 1) return;
    m_total += amountLeft;
    m_needed[targetGuid] += amountLeft;
}

void ProgressCount::AddDispenser(const Dispenser& d) {
    std::string color = std::to_string(d.collectIndex);
    bool isGoal = m_goalKeys.contains(d.collectGuid) || (d.collectIndex >= 0 && m_goalKeys.contains(color));
    // The current batch is counted by what is left of it, the later ones in full. With 5 spawns at
    // most, 2 so far, 3 items each and 1 left now, this gives 1 + 2 * 3 = 7.
    int amountLeft = d.currentAmount + std::max(0, d.maxSpawns - d.spawnsSoFar - 1) * d.collectAmount;
    if (d.maxSpawns < 1 || isGoal || amountLeft < 1) return;
    m_total += amountLeft;
    m_needed[d.collectGuid.empty() ? color : d.collectGuid] = amountLeft;
}

void ProgressCount::AddRope(const std::string& templateGuid) {
    if (templateGuid.empty()) return;
    ++m_total;
    m_needed[templateGuid] = 1;
}

// Uses up to the given number of needed items and returns how many it got: with 5 needed and a
// limit of 1 it returns 1 and leaves 4. Unknown keys give 0. The limit must not be negative, since
// std::clamp requires ordered bounds.
int ProgressCount::Take(const std::string& key, int most) {
    auto needed = m_needed.find(key);
    if (needed == m_needed.end()) return 0;
    int taken = std::clamp(needed->second, 0, most);
    needed->second -= taken;
    return taken;
}

namespace {
constexpr int ALL = std::numeric_limits<int>::max();
constexpr std::string_view TRAPPED_BUBBLE_GUID = "701f13b45fcc5774ab5b2e0ec05a311d",
                           TNT_GUID = "95614d4b0dd942446b223b7bb998f2ba",
                           BIRD_IN_BUSH_GUID = "141e5897c4c686145ae0c23f63d9379d";

int TakeColor(ProgressCount& count, int color, int most) { return count.Take(std::to_string(color), most); }

// Bubbles on the board cover the need first, one each, and the spawn definitions cover the rest.
// If 10 are needed, 4 are on the board with 1 chained, and the rest will come chained, the result
// is 1 + 6 = 7.
int ExtraHitsOfBubbles(TevikLevel& level, ProgressCount& count) {
    int hits = 0;
    for (auto& bubble : level.Spawner()->GetMatchables())
        if (TakeColor(count, bubble->Index(), 1) > 0 && bubble->Chained()) ++hits;
    // The need is taken even when the definition is not chained, so the later steps do not count
    // these bubbles again.
    for (auto& definition : level.SpawnDefinitions()->Data()->Matchables)
        if (int needed = TakeColor(count, definition.MatchIndex, ALL); definition.Chained) hits += needed;
    return hits;
}

// Returns nothing for an object that is not removed by hits.
std::optional<int> HitsBeyondTheFirst(const Entity& object) {
    if (auto destroyable = object.Find<Destroyable>()) return std::max(0, destroyable->CurrentHealth() - 1);
    if (auto obstacle = object.Find<IProgressObstacle>()) return obstacle->HitsBeyondTheFirst();
    if (auto block = object.Find<boosters::BoosterBlock>(); block && block->IsTnt())
        return block->CanBeActivated() ? 0 : 1;
    return std::nullopt;
}

// Only objects that are still needed add hits, because Take returns 0 for the others. An object
// with no extra hits still takes its share, since the test asks whether there is a value, not
// whether it is above 0.
int ExtraHitsOfPlacedObjects(TevikLevel& level, ProgressCount& count) {
    int hits = 0;
    for (auto& [id, object] : level.LevelObjectInstances()) {
        if (!object || object->Data().TemplateGuid.empty()) continue;
        if (auto trapped = object->Find<TrappedMatchable>())
            hits += TakeColor(count, trapped->GetMatchIndex(), 1);
        else if (auto extra = HitsBeyondTheFirst(*object->Owner()))
            hits += *extra * count.Take(object->Data().TemplateGuid, 1);
    }
    return hits;
}

int ExtraHitsOfSpawnedObjects(TevikLevel& level, ProgressCount& count) {
    int hits = 0;
    for (auto& spawned : level.Spawner()->SpawnedObjects()) {
        // An object can be both placed and known to the spawner, so those marked as pre-placed are
        // skipped here.
        if (!spawned || spawned->TemplateGuid.empty() || spawned->IsPrePlaced) continue;
        if (spawned->Find<TrappedMatchable>())
            hits += TakeColor(count, spawned->Index(), 1);
        else if (auto destroyable = spawned->Find<Destroyable>())
            hits += std::max(0, destroyable->CurrentHealth() - 1) * count.Take(spawned->TemplateGuid, 1);
    }
    return hits;
}

int ExtraHitsOfObjectsToCome(TevikLevel& level, ProgressCount& count) {
    int hits = 0;
    for (auto& definition : level.SpawnDefinitions()->Data()->Spawnables) {
        auto& guid = definition.SpawnGuid;
        if (guid == TRAPPED_BUBBLE_GUID) {
            hits += TakeColor(count, definition.AdditionalIndex, ALL);
            continue;
        }
        // With a health of 3 and 4 items still needed, this adds 2 * 4 = 8 hits. The two guids
        // tested next replace the value from health with their own.
        int each = std::max(0, definition.Health - 1);
        if (guid == TNT_GUID) each = definition.AdditionalIndex > 0 ? 1 : 0;
        if (guid == BIRD_IN_BUSH_GUID) each = 1;
        hits += each * count.Take(guid, ALL);
    }
    return hits;
}
}  // namespace

RemainingWork RemainingWork::Of(TevikLevel& level) {
    RemainingWork work;
    ProgressCount count;
    // Reward goals are left out, so they raise none of the three figures. A goal without a guid is
    // keyed by its target number, the same form that TakeColor uses.
    for (auto& goal : level.LevelGoals()->Progress()->Goals())
        if (goal->Type != records::GoalType::Reward)
            count.AddGoal(goal->TargetGuid.empty() ? std::to_string(goal->TargetId) : goal->TargetGuid, goal->Amount);
    work.goals = count.Total();

    for (auto& [id, object] : level.LevelObjectInstances())
        if (auto obstacle = object ? object->Find<IProgressObstacle>() : nullptr) obstacle->AddRemainingWork(count);
    work.hp = work.progress = count.Total();

    // Each step uses up objects that are needed, so the order matters.
    for (auto step :
         {ExtraHitsOfBubbles, ExtraHitsOfPlacedObjects, ExtraHitsOfSpawnedObjects, ExtraHitsOfObjectsToCome})
        work.hp += step(level, count);
    return work;
}

}  // namespace game::level
