// How many more of a kind the level may spawn, so that goals and locks get what they ask for and no more.
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Destroyable.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/objects/SpawnInfo.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/LevelElementEqualityMapping.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "shared/contracts/IRewardManager.h"

namespace game::rules {

using Dispenser = objects::IData<level::ObjectDispenserData>;

// What the dispensers of the level will give of a kind: a template's guid, or a colour as text. One without a limit is
// taken to give all that is asked for.
static int Dispensed(const std::string& id, int amount, float lowest = std::numeric_limits<float>::lowest()) {
    // A dispenser that gives 2 pieces 3 times adds 6, and an unlimited one adds the whole amount.
    // The sum may exceed the amount, so a caller's limit can become negative, which is read as
    // reached.
    int64_t sum = 0;
    for (auto& dispenser : Scenes::FindAll<Dispenser>()) {
        auto& data = dispenser->Data();
        // The kind of target decides what the id is compared with, because colours and guids are
        // both passed as text. A dispenser of any other kind gives nothing here.
        bool gives = data.SpawnType == level::GoalTarget::Matchable   ? std::to_string(data.SpawnIndex) == id
                     : data.SpawnType == level::GoalTarget::Spawnable ? data.SpawnGuid == id
                                                                      : false;
        // Dispensers below the given height are left out. By default the bound is the lowest
        // float, which shuts none out.
        if (!gives || dispenser.As<Component>()->Owner()->Position().y < lowest) continue;
        sum += data.MaxSpawnTimes < 1 ? amount : int64_t{data.MaxSpawnTimes} * data.SpawnAmount;
    }
    // Multiplying and adding in 64 bits and clamping at the end keeps large settings from
    // overflowing. The lower bound matters when a caller passes a negative amount, which would
    // otherwise raise the limit that it computes.
    return static_cast<int>(Clamp<int64_t>(sum, 0, std::numeric_limits<int>::max()));
}

// One that breaks into others serves a goal for several.
static int InWholeTargets(int amount, const Ref<Entity>& sceneTemplate) {
    // Rounds up, so that the goal can still be met: a goal of 10 with pieces worth 4 needs 3 of
    // them. Without a template or nested targets the amount stays the same, and a reported amount
    // below 1 is taken as 1 to keep the division valid.
    auto nested = sceneTemplate ? sceneTemplate->Find<INestedTarget>() : nullptr;
    int each = nested ? std::max(1, nested->GetRecursiveTargetAmount()) : 1;
    return (amount + each - 1) / each;
}

// Counts the components below the level's owner for which the predicate holds. Without a level the
// count is 0, so callers then take nothing off their amounts.
template <class T, class F> static int CountActive(const Ref<level::TevikLevel>& level, F&& counts) {
    if (!level) return 0;
    auto all = level->Owner()->FindAllInChildren<T>();
    return static_cast<int>(std::count_if(all.begin(), all.end(), counts));
}

// What was placed of an element, and what ground that can break holds of it.
int SpawnDefinitions::CountInLevel(const std::string& guid, bool coins) const {
    auto& session = *m_sessionSpawnData;
    if (!session.Level) return 0;
    int count = 0;
    for (auto& object : session.Level->Owner()->FindAllInChildren<objects::LevelObject>()) {
        if (!session.IsSameElement(guid, object->Data().TemplateGuid)) continue;
        // When coins are counted, a holder counts for the coins it has, not for one piece. An
        // object without a holder still counts as one.
        auto holder = coins ? object->Find<ICoinHolder>() : nullptr;
        count += holder ? holder->Coins() : 1;
    }
    for (auto& info : session.Level->Owner()->FindAllInChildren<objects::SpawnInfo>()) {
        auto object = info->Find<objects::CoreSceneObject>();
        // Looks at what breakable ground will release. An empty guid is passed over before the
        // comparison, because such ground names no thing to release.
        if (object && object->HasType(objects::ComponentType::DestroyableGround) && !info->SpawnGuid().empty() &&
            session.IsSameElement(guid, info->SpawnGuid()))
            count += info->SpawnAmount();
    }
    return count;
}

// --- goals

void SpawnDefinitions::SetGoalSpawnLimits(const Ref<records::LevelGoalsData>& goals) {
    // SetData has to come first, as the limits depend on its equality setting. When goals or data
    // are missing, the existing limits stay as they are.
    if (!goals || !Data()) {
        auto text = [](bool missing) { return missing ? "True" : "False"; };
        LogError(std::string("[SpawnDefinitions] Goal spawn limits were not initialised. ") +
                 "Session spawn data null: False, goals null: " + text(!goals) + ", data null: " + text(!Data()) + ".");
        return;
    }
    // Replaces the whole table. Limits from locks, dispensers and events have to be set after
    // this, or they are lost.
    m_sessionSpawnData->GoalSpawnLimits.emplace();
    for (auto& goal : goals->Goals) {
        // A goal without this flag adds no limit of its own here.
        if (!goal.OnlySpawnGoalAmount) continue;
        if (goal.Target == level::GoalTarget::Spawnable) LimitSpawnableGoal(goal);
        if (goal.Target == level::GoalTarget::Matchable) LimitMatchableGoal(goal);
    }
    // Comes last, because it passes over keys that the goals above have already limited.
    SetCoinLimitIfNecessary(goals);
}

void SpawnDefinitions::LimitSpawnableGoal(const records::LevelGoalsData::SingleGoal& goal) {
    if (!m_templateManager) return;
    auto sceneTemplate = m_templateManager->GetSpawnableTemplateSceneObjectByGuid(goal.TargetGuid);
    if (!sceneTemplate) {
        LogError("Spawnable template not found in " + ToString(goal.Type) + " goal with id " + goal.TargetGuid);
        return;
    }
    // Converted to whole pieces before anything is taken off, since the pieces in the level and
    // from dispensers are counted whole. A goal of 12 with pieces worth 3 needs 4; with 1 placed
    // and 2 from a dispenser, the limit is 1.
    int amount = InWholeTargets(goal.Amount, sceneTemplate);
    // Goals for equal elements meet under this key, so their amounts add up in one limit.
    auto key = m_sessionSpawnData->KeyOf(goal.TargetGuid);
    if (int* limit = m_sessionSpawnData->FindLimit(key)) {  // The first such goal has already taken off what is there.
        *limit += amount;
        return;
    }
    if (goal.CountPreplacedInSpawn) amount -= CountInLevel(goal.TargetGuid, /*coins=*/false);
    // The amount handed over is what is still missing, so an unlimited dispenser brings the limit
    // to exactly 0 unless others add to it.
    m_sessionSpawnData->GoalSpawnLimits->Add(key, amount - Dispensed(goal.TargetGuid, amount));
}

// The first goal of a colour takes off the bubbles that are already there, and later ones just add
// their amount, so nothing is taken off twice. A goal of 30 with 12 present leaves 18.
void SpawnDefinitions::LimitMatchableGoal(const records::LevelGoalsData::SingleGoal& goal) {
    auto& session = *m_sessionSpawnData;
    auto key = std::to_string(goal.TargetId);
    if (int* limit = session.FindLimit(key)) {
        *limit += goal.Amount;
        return;
    }
    int present =
        CountActive<objects::Matchable>(session.Level, [&](auto& bubble) { return bubble->Index() == goal.TargetId; });
    // Where the level uses equality, an object that is not a bubble may count as one. It has to
    // have the goal's colour, and the mapping has to accept its template.
    if (auto* equality = session.Equality())
        present += CountActive<objects::LevelObject>(session.Level, [&](auto& object) {
            auto destroyable = object->GetDestroyable();
            return destroyable && destroyable->MatchIndex() == goal.TargetId &&
                   equality->CountsAsMatchable(object->Data().TemplateGuid);
        });
    session.GoalSpawnLimits->Add(key, goal.Amount - present);
}

// A greatest amount below 1 means that coins get no cap. With 50 allowed, 20 in the level and 10
// from dispensers, the limit is 20.
void SpawnDefinitions::SetCoinLimitIfNecessary(const Ref<records::LevelGoalsData>& goals) {
    int most = m_rewardManager ? m_rewardManager->GetMaxCoinsPerLevel() : 0;
    if (!goals || most < 1) return;
    auto& limits = m_sessionSpawnData->GoalSpawnLimits;
    if (!limits) limits.emplace();
    for (auto& goal : goals->Goals) {
        auto key = m_sessionSpawnData->KeyOf(goal.TargetGuid);
        // Keeps a limit that a goal has set, and stops a second reward goal with the same key from
        // being added again.
        if (goal.Type != records::GoalType::Reward || limits->Contains(key)) continue;
        int left = most - CountInLevel(goal.TargetGuid, /*coins=*/true);
        limits->Add(key, left - Dispensed(goal.TargetGuid, left));
    }
}

// --- locks and dispensers that cap what they wait for

void SpawnDefinitions::SetLockSpawnLimit(const std::string& id, int amount) {
    if (amount < 1 || id.empty()) return;
    // Dispensers below the camera's lowest waypoint do not count towards the lock. Without a
    // camera all of them do.
    float lowest = LevelCamera() ? LevelCamera()->GetTargetWaypointLowestPos() : std::numeric_limits<float>::lowest();
    auto& limits = m_sessionSpawnData->GoalSpawnLimits;
    if (!limits) limits.emplace();
    int& limit = (*limits)[m_sessionSpawnData->KeyOf(id)];
    // A lock can raise a limit but not lower it, so that goals and other locks keep what they
    // need. With a limit of 4, a lock that wants 7 and gets 2 from dispensers raises it to 5. A
    // new entry starts from 0, so a key that had no limit gets one.
    limit = std::max(limit, amount - Dispensed(id, amount, lowest));
}

void SpawnDefinitions::SetLockMatchableSpawnLimit(int matchIndex, int amount, bool includePreplaced) {
    if (includePreplaced)
        amount -= CountActive<objects::Matchable>(m_sessionSpawnData->Level, [&](auto& bubble) {
            return bubble->IsPrePlaced && bubble->Index() == matchIndex;
        });
    // If the bubbles already placed cover the amount, it is below 1 and the call returns without
    // touching the limit.
    SetLockSpawnLimit(std::to_string(matchIndex), amount);
}

void SpawnDefinitions::SetDynamicSpawnableSpawnLimit(const std::string& guid, int amount, bool includePreplaced) {
    if (amount < 1 || guid.empty()) return;
    // Has to come before the subtraction below, which counts whole objects.
    if (m_templateManager)
        amount = InWholeTargets(amount, m_templateManager->GetSpawnableTemplateSceneObjectByGuid(guid));
    if (includePreplaced) {
        auto* equality = m_sessionSpawnData->Equality();
        // Of an element with others like it, only the others count.
        auto counted = equality ? equality->GetEqualObjectGuids(guid) : std::vector{guid};
        amount -= CountActive<objects::LevelObject>(m_sessionSpawnData->Level, [&](auto& object) {
            return std::find(counted.begin(), counted.end(), object->Data().TemplateGuid) != counted.end();
        });
    }
    SetLockSpawnLimit(guid, amount);
}

// No entry means no limit, so the answer is false. Values below 0 count as reached, because
// subtractions may go past 0.
bool SpawnDefinitions::IsGoalSpawnLimitReached(const std::string& guid) const {
    int* limit = m_sessionSpawnData->FindLimit(m_sessionSpawnData->KeyOf(guid));
    return limit && *limit <= 0;
}

// Asks whether there is a limit at all, so it stays true when the limit has run down to 0.
bool SpawnDefinitions::IsLimitedToGoalAmount(SessionSpawnData& data, const std::string& key) {
    return data.FindLimit(data.KeyOf(key)) != nullptr;
}

}  // namespace game::rules
