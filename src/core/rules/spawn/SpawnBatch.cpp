/*
 * Turns descriptions of bubbles and other things into spawn units, counts the units of a batch by
 * colour or element, and puts them in order. The shuffle has to come before the sort: it mixes the
 * units and then lets the sequence modifier change them, and the sort is stable, so that mix
 * survives among units of equal order. Both steps read the same static modifier, and without one
 * the sort goes by SpawnOrder alone.
 */
#include "core/rules/spawn/SpawnBatch.h"

#include "core/rules/LevelElementEqualityMapping.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/core/Game.h"

namespace game::rules {

// The order of colours that dynamic difficulty has asked for outlives levels.
static Ref<ISpawnSequenceModifier> s_sequenceModifier;

STATIC_RESET(ForgetSequence) { s_sequenceModifier = nullptr; }

// The reference is to the static itself, so it shows later changes, and it is null while no
// sequence is set.
const Ref<ISpawnSequenceModifier>& SpawnDefinitions::SequenceModifier() { return s_sequenceModifier; }

void SpawnDefinitions::SetSequenceModifier(const Ref<ISpawnSequenceModifier>& modifier) {
    s_sequenceModifier = modifier;
}

static SpawnUnit At(const SpawnPlace& place) {
    SpawnUnit unit;
    // The order becomes a float to leave room for the fractions that a sequence modifier adds
    // between two whole orders.
    unit.SpawnOrder = static_cast<float>(place.order);
    unit.SpawnScreen = place.screen;
    unit.SpawnPoint = place.point;
    return unit;
}

SpawnUnit SpawnUnit::Bubble(const BubbleToSpawn& bubble) {
    auto unit = At(bubble.place);
    unit.Matchable = true;
    unit.Index = bubble.color;
    unit.Guid = bubble.isLarge ? LARGE_MATCHABLE_GUID : MATCHABLE_GUID;
    // Large has no part in this number; the guid and the health carry it.
    unit.AdditionalIndex = (bubble.isMagic ? 2 : 0) + (bubble.isChained ? 1 : 0);
    unit.Health = bubble.isLarge ? 2 : 1;
    return unit;
}

SpawnUnit SpawnUnit::Bubble(int color, BubbleKind kind) {
    // Code 5, for example, is chained and large: AdditionalIndex 1, the large guid and a health of
    // 2. The place stays at its defaults.
    return Bubble({.color = color, .isChained = kind.chained, .isMagic = kind.magic, .isLarge = kind.large});
}

SpawnUnit SpawnUnit::Thing(const std::string& guid, const ThingToSpawn& thing) {
    auto unit = At(thing.place);
    unit.Index = unit.AdditionalIndex = thing.variant;
    unit.Guid = guid;
    unit.Health = thing.health;
    unit.ExtraData = thing.extraData;
    unit.SpawnInfoData = thing.held;
    return unit;
}

int SpawnBatch::GetMatchableCount(int index, const SessionSpawnData& sessionSpawnData) const {
    auto* equality = sessionSpawnData.Equality();
    return static_cast<int>(std::ranges::count_if(SpawnUnits, [&](auto& unit) {
        return unit.Matchable ? unit.Index == index
                              : unit.AdditionalIndex == index && equality && equality->CountsAsMatchable(unit.Guid);
    }));
}

int SpawnBatch::GetSpawnableCount(const std::string& guid, const SessionSpawnData& sessionSpawnData) const {
    // Bubbles carry guids too, so they have to be left out explicitly.
    return static_cast<int>(std::ranges::count_if(
        SpawnUnits, [&](auto& unit) { return !unit.Matchable && sessionSpawnData.IsSameElement(guid, unit.Guid); }));
}

void SpawnBatch::ShuffleSpawnUnits(const std::vector<Ref<objects::Spawnable>>& currentSpawnables) {
    int count = static_cast<int>(SpawnUnits.size());
    for (auto& unit : SpawnUnits)
        std::swap(unit, SpawnUnits[static_cast<std::size_t>(Random::Shared().Range(0, count))]);
    if (auto& sequence = SpawnDefinitions::SequenceModifier())
        sequence->UpdateSpawnSequence(SpawnUnits, currentSpawnables);
}

void SpawnBatch::SortSpawnUnitsByPriority() {
    // With a sequence, bubbles of one order go by colour. That is no order among all units (a bubble may equal another
    // thing that equals a bubble of another colour), so those of one order are sorted apart from the rest.
    auto byOrder = [](const SpawnUnit& a, const SpawnUnit& b) { return a.SpawnOrder < b.SpawnOrder; };
    std::stable_sort(SpawnUnits.begin(), SpawnUnits.end(), byOrder);
    if (!SpawnDefinitions::SequenceModifier()) return;
    for (auto from = SpawnUnits.begin(); from != SpawnUnits.end();) {
        // The units are sorted by order already, so this finds the end of the run that shares the
        // order of the first.
        auto to = std::upper_bound(from, SpawnUnits.end(), *from, byOrder);
        std::vector<SpawnUnit> bubbles;
        std::copy_if(from, to, std::back_inserter(bubbles), [](auto& unit) { return unit.Matchable; });
        std::stable_sort(bubbles.begin(), bubbles.end(), [](auto& a, auto& b) { return a.Index < b.Index; });
        auto next = bubbles.begin();
        // Sorted bubbles go back into the places that bubbles held, and other things stay put:
        // colour 3, a thing, colour 1 becomes colour 1, the thing, colour 3. The loop also moves
        // on to the next run.
        for (; from != to; ++from)
            if (from->Matchable) *from = *next++;
    }
}

}  // namespace game::rules
