/*
 * Rearranges the units of a batch by adding a fraction below 1 to their SpawnOrder. Units whose
 * whole orders differ keep their sequence, and those with the same order are grouped or spread by
 * colour. The factory picks the way, and UpdateSpawnSequence changes the units in place and
 * returns false when it left them alone.
 */
#include "core/rules/spawn/SpawnSequence.h"

#include "core/objects/Spawnable.h"
#include "engine/core/Game.h"

namespace game::rules {

// Any other type gives null, so callers have to allow for having no modifier.
Ref<ISpawnSequenceModifier> MakeSpawnSequence(records::SpawnDefinitionsAdjustType type) {
    using enum records::SpawnDefinitionsAdjustType;
    if (type == SmallGroups) return New<SpawnSequenceWithSmallGroups>();
    if (type == Grouped) return New<SpawnSequenceGrouped>();
    if (type == Mixed) return New<SpawnSequenceMixed>();
    return nullptr;
}

// Repeats are kept, because the counting by type relies on them.
std::vector<int> SpawnSequenceBase::GetTypesOfEveryMatchable(const Units& units) {
    std::vector<int> types;
    for (auto& unit : units)
        if (unit.Matchable) types.push_back(unit.Index);
    return types;
}

OrderedMap<int, int> SpawnSequenceBase::CountMatchablesPerType(const std::vector<int>& typesOfMatchables) {
    OrderedMap<int, int> counts;
    for (int type : typesOfMatchables) ++counts[type];
    return counts;
}

// The upper end lies just below 1, so a unit cannot slip into the next spawn order.
float SpawnSequenceBase::RandomPlace() { return Random::Shared().Range(0.0f, 0.999999f); }

// --- grouped

static void AddTopLayer(std::vector<int>& types, SpawnSequenceBase::Spawnables existing) {
    constexpr std::size_t DEPTH = 8;  // Only so many pieces from the top count.
    // A copy of the batch's colours from before the additions. Colours that are just on the board
    // stay out, or they would take a rank that no unit uses.
    auto inBatch = types;
    std::stable_sort(existing.begin(), existing.end(),
                     [](auto& a, auto& b) { return a->Owner()->Position().y > b->Owner()->Position().y; });
    // Cut before bubbles are picked out, so other pieces near the top use up the depth too. The
    // list was passed by value, so the caller's order is not disturbed.
    existing.resize(std::min(existing.size(), DEPTH));
    for (auto& spawnable : existing)
        if (spawnable->Type() == objects::Spawnable::SpawnableType::Matchable &&
            std::find(inBatch.begin(), inBatch.end(), spawnable->Index()) != inBatch.end())
            types.push_back(spawnable->Index());
}

bool SpawnSequenceGrouped::UpdateSpawnSequence(Units& spawnUnits, const Spawnables& existingSpawnables) {
    auto types = GetTypesOfEveryMatchable(spawnUnits);
    if (types.empty()) return false;
    AddTopLayer(types, existingSpawnables);
    auto counts = CountMatchablesPerType(types);
    std::vector ranking(counts.begin(), counts.end());
    // Rare colours get the lower places, or the common ones when Flip is set. Colours with equal
    // counts keep the order of the map.
    std::stable_sort(ranking.begin(), ranking.end(),
                     [&](auto& a, auto& b) { return Flip ? a.second > b.second : a.second < b.second; });
    // With counts of 2, 3 and 5 the places are 0, 0.25 and 0.5. Units of one colour share a place
    // and so stay together, while other pieces fall at random between them.
    OrderedMap<int, float> places;  // They are within one spawn order.
    for (auto& [type, count] : ranking)
        places.Add(type, static_cast<float>(places.Size()) / static_cast<float>(ranking.size() + 1));
    for (auto& unit : spawnUnits) unit.SpawnOrder += unit.Matchable ? places.At(unit.Index) : RandomPlace();
    return true;
}

// While the flag is false, a call sets it and returns false without touching the units. Later
// calls group as the base class does.
bool SpawnSequenceWithSmallGroups::UpdateSpawnSequence(Units& spawnUnits, const Spawnables& existingSpawnables) {
    return std::exchange(m_startSkipCompleted, true) &&
           SpawnSequenceGrouped::UpdateSpawnSequence(spawnUnits, existingSpawnables);
}

// --- mixed

using Run = std::vector<SpawnUnit*>;

// Merges two runs evenly by taking from the one that is less far along, with ties going to b. One
// unit of a and three of b give b, b, a, b. A run that is used up has a share of exactly 1 and the
// other is still below it, so no index passes the end.
static Run MixLists(const Run& a, const Run& b) {
    auto share = [](std::size_t taken, const Run& of) {
        return static_cast<double>(taken + 1) / static_cast<double>(of.size() + 1);
    };
    Run mixed;
    for (std::size_t i = 0, j = 0; i + j < a.size() + b.size();)
        mixed.push_back(share(i, a) < share(j, b) ? a[i++] : b[j++]);
    return mixed;
}

bool SpawnSequenceMixed::UpdateSpawnSequence(Units& spawnUnits, const Spawnables&) {
    // The runs point into spawnUnits, so that vector must not grow or be reordered until the
    // orders are written.
    OrderedMap<int, Run> colors;
    for (auto& unit : spawnUnits)
        if (unit.Matchable) colors[unit.Index].push_back(&unit);
    if (colors.Empty()) return false;
    std::vector<Run> runs;
    for (auto& [color, run] : colors) runs.push_back(run);
    // The small runs are merged first, so that rare colours are spread before the largest run is
    // worked in.
    std::stable_sort(runs.begin(), runs.end(), [](auto& a, auto& b) { return a.size() < b.size(); });
    Run mixed = runs.front();
    for (std::size_t i = 1; i < runs.size(); ++i) mixed = MixLists(mixed, runs[i]);
    // Four bubbles get 0, 0.25, 0.5 and 0.75. The index stays below the size, so the fraction
    // stays below 1.
    for (std::size_t i = 0; i < mixed.size(); ++i)
        mixed[i]->SpawnOrder += static_cast<float>(i) / static_cast<float>(mixed.size());
    for (auto& unit : spawnUnits)
        if (!unit.Matchable) unit.SpawnOrder += RandomPlace();
    return true;
}

}  // namespace game::rules
