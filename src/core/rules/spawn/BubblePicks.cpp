// The spawner picks bubbles that something is to happen to, and puts other things in their places.
#include "core/boosters/BoosterManager.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Matchable.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/match/MatchableReplacementSystem.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"

namespace game::rules {

using objects::Matchable;

// --- picks

SpawnableSpawner::Matchables SpawnableSpawner::MatchablesInView() {
    // Without a camera the bound is the lowest float there is, so height rules no bubble out.
    float lowest = m_levelCamera ? m_levelCamera->GetCurrentLowestPos() : std::numeric_limits<float>::lowest();
    Matchables candidates;
    for (auto& spawnable : GetAllSpawnables())
        if (auto matchable = spawnable->AsMatchable(); matchable && matchable->Owner()->Position().y > lowest)
            candidates.push_back(matchable);
    return candidates;
}

Ref<Matchable> SpawnableSpawner::GetRandomMatchable(Vec2 origin, float radius) {
    auto candidates = MatchablesInView();
    // The neighbours are counted later within what this filter leaves, so a bubble near the edge
    // of the radius can have fewer of them here than on the board.
    std::erase_if(candidates, [&](auto& matchable) {
        return !matchable->IsActiveAndEnabled() || matchable->Selected() ||
               Distance(matchable->Owner()->Position(), origin) > radius;
    });
    return GetRandomMatchableFromList(candidates);
}

Ref<Matchable> SpawnableSpawner::GetRandomMatchable() { return GetRandomMatchableFromList(MatchablesInView()); }

// Each round is content with fewer neighbours; the one that is drawn to begin with is left out.
Ref<Matchable> SpawnableSpawner::GetRandomMatchableFromList(const Matchables& matchables) {
    // An empty list has to stop here, because the steps below draw an index from its size and
    // divide by that size.
    if (matchables.empty()) return nullptr;
    // The first round asks for at least 5 neighbours, the next for 4, and the last for 1. A bubble
    // without neighbours is therefore not picked, and the result can be null although the list has
    // entries.
    for (int neighbours = 4; neighbours >= 0; --neighbours) {
        auto start = static_cast<std::size_t>(Random::Shared().Range(0, static_cast<int>(matchables.size())));
        for (std::size_t i = 1; i < matchables.size(); ++i) {
            // The index wraps around the end: with 5 bubbles and a start of 3, the round looks at
            // 4, 0, 1 and 2.
            auto& matchable = matchables[(start + i) % matchables.size()];
            if (matchable && !matchable->Chained() && !matchable->Large() &&
                GetNeighbourMatchableCount(matchable, matchables) > neighbours)
                return matchable;
        }
    }
    return nullptr;
}

int SpawnableSpawner::GetNeighbourMatchableCount(const Ref<Matchable>& matchable, const Matchables& matchables) const {
    return MatchableReplacementSystem::GetNeighbourMatchableCount(matchable, matchables, /*ignoreChained=*/true);
}

Ref<Matchable> SpawnableSpawner::GetCenterMatchable() {
    auto candidates = MatchablesInView();
    Vec2 center;
    // The shares add up to the mean position. Without candidates the loop does not run, so nothing
    // is divided by zero.
    for (auto& matchable : candidates) center += matchable->Owner()->Position() / static_cast<float>(candidates.size());
    auto nearest = std::min_element(candidates.begin(), candidates.end(), [&](auto& a, auto& b) {
        return Distance(a->Owner()->Position(), center) < Distance(b->Owner()->Position(), center);
    });
    // For an empty list min_element gives the end, which must not be dereferenced.
    return nearest == candidates.end() ? nullptr : *nearest;
}

// --- something else in the place of a bubble

static MatchableReplacementSystem::ReplacementSpecifications Specify(const Ref<level::TevikLevel>& level, int amount,
                                                                     Vec2 origin, float radius) {
    MatchableReplacementSystem::ReplacementSpecifications specs;
    specs.amount = amount;
    specs.level = level;
    // With a radius of zero or less the origin keeps its default, while maxRange still gets the
    // radius as it came.
    if (radius > 0) specs.origin = origin;
    specs.maxRange = radius;
    specs.overrideNeighborLimit = 1;
    specs.checkNeighborCount = true;
    // Pre-placed bubbles are ruled out for single replacements as well as for
    // GetMatchablesToReplace.
    specs.additionalCondition = [](const Ref<Matchable>& matchable) { return !matchable->IsPrePlaced; };
    specs.minVisibleMatchables = 5;
    return specs;
}

SpawnableSpawner::Matchables SpawnableSpawner::GetMatchablesToReplace(int amountToGet, Vec2 origin, float radius) {
    return MatchableReplacementSystem::GetMatchablesWithNullForAmountNotFound(
        Specify(m_tevikLevel, amountToGet, origin, radius));
}

Ref<Entity> SpawnableSpawner::ReplaceRandomMatchableWithTemplate(const Ref<Entity>& sceneTemplate, Vec2 origin,
                                                                 float radius) {
    if (auto matchable = MatchableReplacementSystem::GetMatchable(Specify(m_tevikLevel, 1, origin, radius))) {
        // The position is read and the event is sent while the bubble still exists; both need it,
        // so DestroySpawnable has to come last.
        Vec2 position = matchable->Owner()->Position();
        SendSingleMatchableMatchEventForCollection(matchable);
        DestroySpawnable(matchable, /*predisposed=*/false);
        if (auto object = m_tevikLevel->InstantiateTemplateToLevel(sceneTemplate, position)) {
            object->SetParent(m_tevikLevel->PlayAreaRoot());
            return object;
        }
    }
    // This is reached when no bubble was found, and also when the template gave no object. In the
    // second case the bubble is already destroyed.
    return InstantiateTemplateAtSpawnPosition(sceneTemplate);
}

// A null bubble is allowed and leads to a safe spawn position. The new object goes through a spawn
// unit made from the guid alone, so it has variant -1 and health 1.
Ref<Entity> SpawnableSpawner::Replace(const Ref<Matchable>& replaced, const Ref<Entity>& sceneTemplate) {
    Vec2 position = replaced ? replaced->Owner()->Position() : GetSafeSpawnPosition();
    if (replaced) {
        SendSingleMatchableMatchEventForCollection(replaced);
        DestroySpawnable(replaced, /*predisposed=*/false);
    }
    auto guid = m_templateManager->GetSpawnableTemplateGuid(sceneTemplate);
    return SpawnObjectManually(SpawnUnit::Thing(guid), position);
}

void SpawnableSpawner::SendSingleMatchableMatchEventForCollection(const Ref<Matchable>& matchable,
                                                                  std::optional<int> overrideIndex) {
    auto color = static_cast<std::size_t>(overrideIndex.value_or(matchable->Index()));
    auto colors = static_cast<std::size_t>(MatchableColorCount());
    // A negative index turns into a huge unsigned number, so this one comparison refuses both -1
    // and indices past the last colour before they are used below.
    if (color >= colors) return;
    std::vector<int> amounts(colors);
    // Both lists have one entry for each colour and share their index: the amount of 1 and the
    // bubble itself stand at the same place.
    boosters::BoosterExplosion::BlastedObjects sources(colors);
    amounts[color] = 1;
    sources[color].push_back(matchable);
    m_tevikLevel->Boosters()->SendCustomBlastEvent(amounts, matchable->Owner()->Position(), sources);
}

}  // namespace game::rules
