// What spawns next. A batch is filled in stages: what the safeguards and the least counts ask for, what mechanics asked
// for, and then a draw by weight for each place that is left.
#include "core/level/root/TemplateManager.h"
#include "core/objects/Destroyable.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/LevelElementEqualityMapping.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "core/rules/spawn/SpawnSequence.h"
#include "engine/core/Game.h"

namespace game::rules {
namespace {

using level::MatchableDefinition;
using level::SpawnableDefinition;
using objects::Spawnable;

bool IsSeen(const Ref<Spawnable>& spawnable) {  // It is or was on the screen.
    auto object = spawnable->LevelObject();
    // Once revealed, a spawnable counts as seen even after it has left the play area.
    return spawnable->HasBeenRevealed || (object && object->IsVisibleOnPlayArea());
}

SpawnPlace PlaceOf(const auto& definition) {
    return {definition.SpawnOrder, definition.SpawnScreen, definition.SpawnPoint};
}

// Builds a single batch. It works on the session itself: queued requests are used up and limits
// are lowered as units are added. The references are not owned and must outlive the builder.
class BatchBuilder {
public:
    BatchBuilder(SessionSpawnData& session, const SpawnDefinitions::LevelObjects& levelObjects,
                 const SpawnDefinitions::Spawnables& spawnables, int screenIndex)
        : m_session(session),
          m_data(*session.SpawnData),
          m_levelObjects(levelObjects),
          m_spawnables(spawnables),
          m_spawnScreen(screenIndex + 1) {
        // The next batch brings the rest, so that a broken document cannot fill the memory.
        constexpr int64_t MOST = 1000;
        // The subtraction is done in 64 bits so that it cannot overflow. It gives a negative
        // number when the board holds more than it should keep, which is why the stages test for
        // amounts of zero or less.
        int64_t missing =
            int64_t{session.AmountToKeep(screenIndex)} - SpawnDefinitions::CountSpawned(spawnables, m_data);
        m_amount = static_cast<int>(std::min(missing, MOST));
    }

    // The safeguards come first, whatever the amount. If the next two stages use the amount up,
    // the batch is returned as it was filled, without the shuffle and the sort. The batch is moved
    // out, so a builder serves for one call.
    SpawnBatch Build(bool useNewSpawnBatching) {
        AddForSafeguards();
        FillMinimums();
        if (m_amount > 0) AddForMechanics();
        if (m_amount <= 0) return std::move(m_batch);
        if (useNewSpawnBatching)
            FillByWeight();
        else
            FillByWeightInTries();
        m_batch.ShuffleSpawnUnits(m_spawnables);
        m_batch.SortSpawnUnitsByPriority();
        return std::move(m_batch);
    }

private:
    void AddForSafeguards();
    void FillMinimums();
    void AddForMechanics();
    void FillByWeight();
    void FillByWeightInTries();

    // Definitions count screens from 1, and lower numbers mean any screen. With screen index 0,
    // those for screens 0 and 1 fit.
    bool FitsScreen(int spawnScreen) const { return spawnScreen < 1 || spawnScreen == m_spawnScreen; }

    bool IsFull(const SpawnableDefinition& definition, int most) const;
    bool IsFull(const MatchableDefinition& definition, int most) const;
    bool IsExhausted(const SpawnableDefinition& definition) const;
    bool IsExhausted(const MatchableDefinition& definition) const;
    bool CanAdd(const SpawnableDefinition& definition) const;
    bool CanAdd(const MatchableDefinition& definition) const;
    void Add(const SpawnableDefinition& definition);
    bool Add(const MatchableDefinition& definition);  // Returns false if it became magic or large.

    std::optional<std::string> ColorKey(const SpawnableDefinition& definition) const;
    Ref<Spawnable> TemplateOf(const SpawnableDefinition& definition) const;
    int CountOnBoard(const SpawnableDefinition& definition, Spawnable::SpawnableType type) const;
    int CountOnBoard(const MatchableDefinition& definition) const;
    int DrawColorByWeight() const;
    SpawnPlace MostCommonPlace() const;

    // Takes one from a queued count and tells whether there was one. The first test keeps the
    // count from falling below zero: 1 gives true and becomes 0, and 0 gives false and stays.
    static bool Take(int& queued) { return queued > 0 && queued-- > 0; }

    SessionSpawnData& m_session;
    const level::SpawnDefinitionData& m_data;
    const SpawnDefinitions::LevelObjects& m_levelObjects;
    const SpawnDefinitions::Spawnables& m_spawnables;  // They are in the level.
    const int m_spawnScreen;
    int m_amount;  // The batch should still get this many.
    SpawnBatch m_batch;
};

// --- stages

void BatchBuilder::AddForSafeguards() {  // These come on top of the amount.
    int screen = m_session.LevelCamera ? m_session.LevelCamera->CurrentSpawnScreen() : m_spawnScreen;
    auto points = m_session.FindSafePoints(screen);
    int point = points ? points->front().PointId : 0;
    // The exchange empties the queue before it is worked through, so a request is met by one batch
    // and not again by the next.
    for (auto& wanted : std::exchange(m_session.SafeguardMatchableSpawnQueue, {}))
        for (int i = 0; i < wanted.count; ++i)
            m_batch.Add(SpawnUnit::Bubble({.color = wanted.color, .place = {.screen = screen, .point = point}}));
    for (auto& definition : std::exchange(m_session.SafeguardSpawnableSpawnQueue, {}))
        m_batch.Add(SpawnUnit::Thing(definition.SpawnGuid, {.variant = definition.AdditionalIndex,
                                                            .health = definition.Health,
                                                            .place = {.order = -1, .point = point}}));
}

void BatchBuilder::FillMinimums() {
    // Serves both kinds of definition through the overloads of IsFull, IsExhausted and Add. If
    // what is missing is zero or negative, nothing is added.
    auto fill = [&](auto& definition, int missing) {
        for (; missing > 0 && m_batch.TotalCount() < m_amount; --missing) {
            // The least count may exceed the limit of a batch by one.
            if (IsFull(definition, definition.MaxBatchCount + 1) || IsExhausted(definition)) return;
            Add(definition);
            --m_amount;
        }
    };
    for (auto& definition : m_data.Spawnables) {
        if (definition.MinTotalCount == 0 || m_amount <= 0 || !FitsScreen(definition.SpawnScreen)) continue;
        // The type of the template is needed to count what is on the board, so a definition
        // without a template is passed over.
        if (auto sceneTemplate = TemplateOf(definition))
            fill(definition, definition.MinTotalCount - CountOnBoard(definition, sceneTemplate->Type()));
    }
    for (auto& definition : m_data.Matchables)
        if (definition.MinTotalCount != 0 && m_amount > 0 && FitsScreen(definition.SpawnScreen))
            fill(definition, definition.MinTotalCount - CountOnBoard(definition));
}

void BatchBuilder::AddForMechanics() {
    auto& queue = m_session.MatchableSpawnQueue;
    if (queue.empty()) return;
    // The place is drawn once, so the bubbles that mechanics asked for in this batch share it.
    auto place = MostCommonPlace();
    // Each round takes one bubble from every request that has some left, which mixes the requests.
    // The amount is tested between rounds only: with 3 open requests and an amount of 1, all 3 are
    // added and the amount ends at -2, which Build treats as used up.
    for (bool added = true; added && m_amount > 0;) {
        added = false;
        for (auto& wanted : queue) {
            if (wanted.count < 1) continue;
            // A negative colour leaves the choice to the weights.
            int color = wanted.color < 0 ? DrawColorByWeight() : wanted.color;
            bool large = wanted.isLarge, magic = Take(m_session.QueuedMagic);
            // A bubble that is still plain may take from the second queue, which makes it magic
            // and large at once. A large one can become magic through the first queue but does not
            // use up the second.
            if (!magic && !large) magic = large = Take(m_session.QueuedMagicLarge);
            m_batch.Add(SpawnUnit::Bubble({.color = color, .isMagic = magic, .isLarge = large, .place = place}));
            --wanted.count;
            --m_amount;
            added = true;
        }
    }
}

void BatchBuilder::FillByWeight() {
    auto candidates = [&](auto& definitions) {
        // The lists hold pointers into the level's definitions, which stay unchanged while the
        // batch is built.
        std::vector<const typename std::decay_t<decltype(definitions)>::value_type*> found;
        for (auto& definition : definitions)
            if (definition.SpawnScreen == 0 || definition.SpawnScreen == m_spawnScreen) found.push_back(&definition);
        return found;
    };
    auto things = candidates(m_data.Spawnables);
    auto bubbles = candidates(m_data.Matchables);
    // This runs again before each draw, because an added unit can use up a limit. What is dropped
    // need not come back, since limits only fall and counts only rise during this loop.
    auto weigh = [&](auto& all) {  // Only those that can still come have a weight.
        std::erase_if(all, [&](auto* definition) { return !CanAdd(*definition); });
        int weight = 0;
        for (auto* definition : all) weight += definition->SpawnWeight;
        return weight;
    };
    for (int i = 0; i < m_amount; ++i) {
        int total = weigh(things) + weigh(bubbles);
        // When nothing can come any more, the batch stays smaller than the amount.
        if (total <= 0) return;
        // One number is drawn for both lists. With a thing of weight 2 and bubbles of weights 3
        // and 5, a draw of 4 passes the thing, becomes 2 and falls to the first bubble.
        int drawn = Random::Shared().Range(0, total);
        // The number is captured by reference, so what the things leave of it goes on to the
        // bubbles. The order of the two calls below matters for that.
        auto pick = [&](auto& all) {
            for (auto* definition : all) {
                if (drawn < definition->SpawnWeight) {
                    Add(*definition);
                    return true;
                }
                drawn -= definition->SpawnWeight;
            }
            return false;
        };
        if (pick(things)) return;  // A batch gets at most one, and nothing after it.
        pick(bubbles);
    }
}

// The older way: each place is drawn anew until something fits, for so many tries.
void BatchBuilder::FillByWeightInTries() {
    // This total knows nothing of screens or of the limits in the session, so a draw can land on
    // something that may not come. That is what the repeated tries are for.
    int total = m_data.GetTotalWeight();
    // Five tries for each definition: 4 bubbles and 2 things give 30 tries for a place. If none
    // succeeds, the place stays empty.
    auto tries = 5 * (m_data.Matchables.size() + m_data.Spawnables.size());
    // Small batches come in runs of one colour: the draw is carried to the next place.
    bool smallGroups = m_amount <= 5 && SpawnDefinitions::SequenceModifier().As<SpawnSequenceWithSmallGroups>();
    int carried = -1;
    auto isLastPlace = [&] { return m_batch.TotalCount() >= m_amount - 1; };
    auto fillPlace = [&] {
        int drawn = Random::Shared().Range(0, total);
        for (auto& definition : m_data.Spawnables) {
            // A thing that may not come is passed over without lowering the draw, so its share
            // falls to the entries after it.
            if (!CanAdd(definition)) continue;
            if (definition.SpawnWeight > 0 && drawn < definition.SpawnWeight && FitsScreen(definition.SpawnScreen)) {
                Add(definition);
                return true;
            }
            drawn -= definition.SpawnWeight;
        }
        // The things have had their chance with the fresh number by now, so a thing can still come
        // in the middle of a run of one colour.
        if (smallGroups && carried != -1) drawn = carried;
        for (auto& definition : m_data.Matchables) {
            // The draw falls below zero when its owner is on another screen. A draw of 1 against
            // such an entry of weight 4 becomes -3, counts as 0 here, and goes to the next bubble
            // with a weight above zero that fits.
            if (std::max(drawn, 0) < definition.SpawnWeight && FitsScreen(definition.SpawnScreen) &&
                CanAdd(definition)) {
                bool plain = Add(definition);
                // A bubble that became magic or large ends the run, and so does the last place.
                carried = plain && !isLastPlace() ? drawn : -1;
                return true;
            }
            // In small groups the draw is compared with each weight as it is, so the carried
            // number lands on the same colour again while that one may still come. Otherwise the
            // weights are used up in turn: a draw of 6 against weights 5 and 3 becomes 1 and takes
            // the second.
            if (!smallGroups || isLastPlace()) drawn -= definition.SpawnWeight;
        }
        return false;
    };
    for (int place = 0; place < m_amount; ++place)
        for (std::size_t i = 0; i < tries && !fillPlace(); ++i) {}
}

// --- whether one more may come

bool BatchBuilder::IsFull(const SpawnableDefinition& definition, int most) const {
    // A MaxBatchCount of 0 means no limit. Units that count as the same element fill it together.
    return definition.MaxBatchCount > 0 && m_batch.GetSpawnableCount(definition.SpawnGuid, m_session) >= most;
}

bool BatchBuilder::IsFull(const MatchableDefinition& definition, int most) const {
    return definition.MaxBatchCount > 0 && m_batch.GetMatchableCount(definition.MatchIndex, m_session) >= most;
}

bool BatchBuilder::IsExhausted(const SpawnableDefinition& definition) const {
    // A limit is what may still come during the session, and Add lowers it. No entry means no
    // limit.
    int* limit = m_session.FindLimit(m_session.KeyOf(definition.SpawnGuid));
    return limit && *limit <= 0;
}

bool BatchBuilder::IsExhausted(const MatchableDefinition& definition) const {
    int* limit = m_session.FindLimit(std::to_string(definition.MatchIndex));
    return limit && *limit <= 0;
}

// One more must pass the limit of the batch, the limit of the element, the limit of the colour it
// stands in for, and the total. The total comes last because it has to go through the whole board.
bool BatchBuilder::CanAdd(const SpawnableDefinition& definition) const {
    if (IsFull(definition, definition.MaxBatchCount) || IsExhausted(definition)) return false;
    auto color = ColorKey(definition);
    int* limit = color ? m_session.FindLimit(*color) : nullptr;
    if (limit && *limit <= 0) return false;
    if (definition.MaxTotalCount == 0) return true;
    auto sceneTemplate = TemplateOf(definition);
    // The batch and the board count together. With a total of 4, 2 on the board and 1 in the
    // batch, one more may come, and after that none. Without a template the type is unknown and
    // the answer is no.
    return sceneTemplate && m_batch.GetSpawnableCount(definition.SpawnGuid, m_session) +
                                    CountOnBoard(definition, sceneTemplate->Type()) <
                                definition.MaxTotalCount;
}

bool BatchBuilder::CanAdd(const MatchableDefinition& definition) const {
    if (IsFull(definition, definition.MaxBatchCount) || IsExhausted(definition)) return false;
    return definition.MaxTotalCount == 0 ||
           m_batch.GetMatchableCount(definition.MatchIndex, m_session) + CountOnBoard(definition) <
               definition.MaxTotalCount;
}

// Nothing is tested here, so callers have to ask first. The amount is not lowered either;
// FillMinimums does that itself.
void BatchBuilder::Add(const SpawnableDefinition& definition) {
    m_batch.Add(SpawnUnit::Thing(definition.SpawnGuid, {.variant = definition.AdditionalIndex,
                                                        .health = definition.Health,
                                                        .held = definition.SpawnInfo,
                                                        .extraData = definition.ExtraData,
                                                        .place = PlaceOf(definition)}));
    if (int* limit = m_session.FindLimit(m_session.KeyOf(definition.SpawnGuid))) --*limit;
    if (auto color = ColorKey(definition))
        if (int* limit = m_session.FindLimit(*color)) --*limit;
}

bool BatchBuilder::Add(const MatchableDefinition& definition) {
    // A definition that is magic already does not take from the queue, because the right side is
    // then not evaluated.
    bool large = definition.Large, magic = definition.Magic || Take(m_session.QueuedMagic);
    if (!magic && !large) magic = large = Take(m_session.QueuedMagicLarge);
    m_batch.Add(SpawnUnit::Bubble({.color = definition.MatchIndex,
                                   .isChained = definition.Chained,
                                   .isMagic = magic,
                                   .isLarge = large,
                                   .place = PlaceOf(definition)}));
    // The limit belongs to the colour, so magic, large and chained bubbles lower it as well.
    if (int* limit = m_session.FindLimit(std::to_string(definition.MatchIndex))) --*limit;
    return !magic && !large;
}

// --- what there is

// Things that stand in for bubbles also take from the limit of their colour.
std::optional<std::string> BatchBuilder::ColorKey(const SpawnableDefinition& definition) const {
    auto* equality = m_session.Equality();
    // The question is put for the first of the elements that are equal to this one, not for the
    // guid of the definition itself.
    if (!equality || !equality->CountsAsMatchable(equality->GetEqualObjectsListFirst(definition.SpawnGuid))) return {};
    return std::to_string(definition.AdditionalIndex);
}

Ref<Spawnable> BatchBuilder::TemplateOf(const SpawnableDefinition& definition) const {
    auto& templates = m_session.TemplateManager;
    // The result is null if there is no template manager, no template with this guid, or no
    // Spawnable in it.
    auto sceneTemplate = templates ? templates->GetSpawnableTemplateSceneObjectByGuid(definition.SpawnGuid) : nullptr;
    return sceneTemplate ? sceneTemplate->Find<Spawnable>() : nullptr;
}

int BatchBuilder::CountOnBoard(const SpawnableDefinition& definition, Spawnable::SpawnableType type) const {
    int index = definition.AdditionalIndex;
    auto isSame = [&](const std::string& guid) { return m_session.IsSameElement(definition.SpawnGuid, guid); };
    auto spawned = std::count_if(m_spawnables.begin(), m_spawnables.end(), [&](auto& spawnable) {
        if (!isSame(spawnable->TemplateGuid) || (definition.ExcludePreplaced && spawnable->IsPrePlaced)) return false;
        // A negative index means that the variant does not matter; then the object has to be
        // active. Otherwise both type and index must match.
        return index < 0 ? spawnable->Owner()->IsActive() : spawnable->Type() == type && spawnable->Index() == index;
    });
    // Objects placed with the level are left out if the definition excludes them. For a certain
    // variant they count only where the level uses element equality.
    if (definition.ExcludePreplaced || (index >= 0 && !m_data.UseElementEquality)) return static_cast<int>(spawned);
    auto placed = std::count_if(m_levelObjects.begin(), m_levelObjects.end(), [&](auto& entry) {
        auto& object = entry.second;
        if (!object || !object->Owner()->IsActive() || !isSame(object->Data().TemplateGuid)) return false;
        auto destroyable = object->GetDestroyable();
        // A placed object shows its variant through its destroyable, so one without a destroyable
        // cannot match a variant.
        return index < 0 || (destroyable && destroyable->MatchIndex() == index);
    });
    return static_cast<int>(spawned + placed);
}

int BatchBuilder::CountOnBoard(const MatchableDefinition& definition) const {
    auto* equality = m_session.Equality();
    auto count = std::count_if(m_spawnables.begin(), m_spawnables.end(), [&](auto& spawnable) {
        if (spawnable->Index() != definition.MatchIndex) return false;
        if (definition.ExcludePreplaced && spawnable->IsPrePlaced) return false;
        auto bubble = spawnable->AsMatchable();
        // Magic and large must both match, while chained makes no difference here.
        if (bubble && bubble->IsMagic() == definition.Magic && bubble->Large() == definition.Large) return true;
        return !definition.Magic && equality && equality->CountsAsMatchable(spawnable->TemplateGuid) &&
               spawnable->GetDestroyable() && (!m_data.ExcludeNonVisibleFromCount || IsSeen(spawnable));
    });
    return static_cast<int>(count);
}

// Neither screens nor limits matter to this draw. Without bubble definitions the answer is colour
// 0.
int BatchBuilder::DrawColorByWeight() const {
    int drawn = Random::Shared().Range(0, m_data.GetTotalMatchableWeight());
    for (auto& definition : m_data.Matchables)
        if ((drawn -= definition.SpawnWeight) <= 0) return definition.MatchIndex;
    return 0;
}

SpawnPlace BatchBuilder::MostCommonPlace() const {
    auto& camera = m_session.LevelCamera;
    // If there is no camera or it is dynamic, no waypoint narrows the choice and the definitions
    // of all screens are counted.
    bool follows = !camera || (camera->Data() && camera->Data()->Dynamic);
    int waypoint = follows ? -1 : camera->CurrentWaypointIndex();
    std::vector<std::pair<SpawnPlace, int>> places;
    int most = 0;
    for (auto& definition : m_data.Matchables) {
        // Definitions for any screen take part whatever the waypoint is.
        if (definition.SpawnScreen >= 1 && waypoint >= 0 && definition.SpawnScreen != waypoint) continue;
        auto place = PlaceOf(definition);
        auto known = std::find_if(places.begin(), places.end(), [&](auto& entry) { return entry.first == place; });
        // The iterator has to come from insert, because adding an entry can move the list and make
        // the old one invalid.
        if (known == places.end()) known = places.insert(places.end(), {place, 0});
        most = std::max(most, ++known->second);
    }
    // Only the places tied for the highest count stay. If two places occur twice and a third once,
    // the third is dropped.
    std::erase_if(places, [&](auto& entry) { return entry.second < most; });
    // Without a place the default is used: order 0, the current screen and any point.
    if (places.empty()) return {};
    int last = static_cast<int>(places.size()) - 1;  // The last one is only drawn if it is alone.
    return places[static_cast<std::size_t>(Random::Shared().Range(0, last))].first;
}

}  // namespace

int SpawnDefinitions::CountSpawned(const Spawnables& spawnables, const level::SpawnDefinitionData& data) {
    // Unless the level leaves out what has not been seen, spawnables still waiting off the screen
    // count towards the amount to keep.
    if (!data.ExcludeNonVisibleFromCount) return static_cast<int>(spawnables.size());
    return static_cast<int>(std::count_if(spawnables.begin(), spawnables.end(), &IsSeen));
}

SpawnBatch SpawnDefinitions::GetSpawnBatch(SessionSpawnData& sessionSpawnData, const LevelObjects& levelObjectInstances,
                                           const Spawnables& currentSpawnables, int currentScreenIndex,
                                           bool useNewSpawnBatching) {
    // The builder dereferences the spawn data in its constructor, so this test has to come first.
    // A call that gets past it changes the session, so a second call can give a different batch.
    if (!sessionSpawnData.SpawnData) return {};
    return BatchBuilder(sessionSpawnData, levelObjectInstances, currentSpawnables, currentScreenIndex)
        .Build(useNewSpawnBatching);
}

}  // namespace game::rules
