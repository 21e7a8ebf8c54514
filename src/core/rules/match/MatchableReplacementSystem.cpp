#include "core/rules/match/MatchableReplacementSystem.h"

#include "core/level/root/TevikLevel.h"
#include "core/objects/Matchable.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"

namespace game::rules {

using objects::Matchable;
using Matchables = MatchableReplacementSystem::Matchables;

// Whether the level spawns this colour, and as much of it as it likes.
static bool SpawnsFreely(const level::TevikLevel& level, int color) {
    auto& session = *level.SpawnDefinitions()->CurrentSessionSpawnData();
    auto& definitions = session.SpawnData->Matchables;
    return std::any_of(definitions.begin(), definitions.end(),
                       [&](auto& d) { return d.MatchIndex == color && d.SpawnWeight > 0; }) &&
           !SpawnDefinitions::IsLimitedToGoalAmount(session, std::to_string(color));
}

bool MatchableReplacementSystem::ReplacementSpecifications::IsApplicable(const Ref<Matchable>& matchable) const {
    if (unallowedColor >= 0 && unallowedColor == matchable->Index()) return false;
    if (origin && Distance(*origin, matchable->Owner()->Position()) > maxRange) return false;
    if (additionalCondition && !additionalCondition(matchable)) return false;
    return level && SpawnsFreely(*level, matchable->Index());
}

bool MatchableReplacementSystem::IsPositionInsideGround(Vec2 position) {
    Physics::Found ground;
    Physics::AtPoint(position, ground, {Layers::Mask({"Ground"})});
    return !ground.empty();
}

int MatchableReplacementSystem::GetNeighbourMatchableCount(const Ref<Matchable>& matchable,
                                                           const Matchables& matchables, bool ignoreChained) {
    constexpr float NEAR = 0.75f;
    Vec2 at = matchable->Owner()->LocalPosition();
    return static_cast<int>(std::count_if(matchables.begin(), matchables.end(), [&](auto& other) {
        return other && other != matchable && !(ignoreChained && other->Chained()) &&
               Distance(other->Owner()->LocalPosition(), at) < NEAR;
    }));
}

std::pair<Matchables, int> MatchableReplacementSystem::GetMatchables(const ReplacementSpecifications& specs) {
    if (!specs.level || specs.amount < 1) return {};
    auto all = specs.level->Spawner()->GetMatchables();
    Area view = specs.level->LevelCamera()->Camera()->View();
    int enough = std::max(specs.amount, specs.minVisibleMatchables);

    Matchables candidates;
    for (auto& bubble : all) {
        Vec2 at = bubble->Owner()->Position();
        if (bubble->Selected() || bubble->ColorLocked() || !view.Contains(at) || !specs.IsApplicable(bubble) ||
            IsPositionInsideGround(at))
            continue;
        candidates.push_back(bubble);
        if (!specs.checkNeighborCount && static_cast<int>(candidates.size()) >= enough) return {candidates, 0};
    }
    if (static_cast<int>(candidates.size()) < specs.minVisibleMatchables) return {{}, specs.amount};

    if (specs.checkNeighborCount) {
        int limit = specs.overrideNeighborLimit >= 1 ? specs.overrideNeighborLimit : NEIGHBOR_LIMIT;
        std::erase_if(candidates, [&](auto& bubble) {
            return GetNeighbourMatchableCount(bubble, all, /*ignoreChained=*/true) < limit;
        });
    }
    Random::Shared().Shuffle(candidates);
    auto chosen = std::min(candidates.size(), static_cast<std::size_t>(std::max(specs.amount, 0)));
    candidates.resize(chosen);
    return {candidates, specs.amount - static_cast<int>(chosen)};
}

Ref<Matchable> MatchableReplacementSystem::GetMatchable(ReplacementSpecifications specs) {
    specs.amount = 1;
    auto chosen = GetMatchables(specs).first;
    return chosen.empty() ? nullptr : chosen[0];
}

Matchables MatchableReplacementSystem::GetMatchablesWithNullForAmountNotFound(const ReplacementSpecifications& specs) {
    auto [chosen, missing] = GetMatchables(specs);
    chosen.resize(chosen.size() + static_cast<std::size_t>(std::max(missing, 0)));
    return chosen;
}

}  // namespace game::rules
