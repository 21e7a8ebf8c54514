/*
 * Answers what a level may spawn, at which places and in which colours, and queues extra pieces
 * for later batches. The state sits in one SessionSpawnData, which the limit code shares. Data has
 * to be set first; then the signal before level start empties the queues, adds the event's
 * spawnables, builds the point lists and the sampled curve, and gives open definitions a colour.
 * The height queries read that curve, so they give zero vectors until it has been sampled, and
 * also for a level without a dynamic camera.
 */
#include "core/rules/spawn/SpawnDefinitions.h"

#include "core/boosters/prelevel/PreLevelBoosters.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/LevelElementEqualityMapping.h"
#include "core/rules/safeguard/Counting.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventConfiguration.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/parameters/EventSpawnDefinitions.h"

namespace game::rules {

// --- SessionSpawnData

const LevelElementEqualityMapping* SessionSpawnData::Equality() const {
    return SpawnData && SpawnData->UseElementEquality ? LevelElementEqualityMapping.Get() : nullptr;
}

bool SessionSpawnData::IsSameElement(const std::string& wantedGuid, const std::string& otherGuid) const {
    return rules::IsSameElement(Equality(), wantedGuid, otherGuid);
}

// Elements that count as equal share one limit, because the first guid of their list stands for
// all of them. Read and write limits through this key, or equal elements would be counted apart.
std::string SessionSpawnData::KeyOf(const std::string& guid) const {
    auto* equality = Equality();
    return equality ? equality->GetEqualObjectsListFirst(guid) : guid;
}

int* SessionSpawnData::FindLimit(const std::string& key) {
    return GoalSpawnLimits ? GoalSpawnLimits->Find(key) : nullptr;
}

// A full board makes room for birds that are given, or the pile would reach the buttons above it.
int SessionSpawnData::AmountToKeep(int screenIndex) const {
    constexpr int HAS_ROOM = 30;  // A board with no more pieces than this is not full.
    // SpawnData must be set here. With 40 pieces and birds that take 6 places, 34 are kept; with
    // birds that take 15, the floor of 30 holds. An amount of 28 is returned as it is.
    int amount = SpawnData->GetTotalAmount(screenIndex);
    auto birds = Level ? Level->PreLevelBoosters() : nullptr;
    return amount > HAS_ROOM && birds ? std::max(HAS_ROOM, amount - birds->PlacesTaken()) : amount;
}

// Negative ids are read as 0, so a negative point asks for the list of the whole screen.
const SpawnDefinitions::Points* SessionSpawnData::FindPoints(int screenId, int pointId) const {
    auto found = SpawnPointList.find({std::max(screenId, 0), std::max(pointId, 0)});
    return found == SpawnPointList.end() ? nullptr : &found->second;
}

// Collects the points that unchained bubble definitions of this screen use. If that gives nothing,
// the definitions of screen 0 are tried, and an empty result becomes nullopt.
std::optional<SpawnDefinitions::Points> SessionSpawnData::FindSafePoints(int screenId) const {
    if (!SpawnData) return {};
    auto pointsOf = [&](int spawnScreen) {
        std::vector<int> seen;
        Points points;
        for (auto& definition : SpawnData->Matchables) {
            int point = definition.SpawnPoint;
            if (definition.Chained || definition.SpawnScreen != spawnScreen) continue;
            // Several colours may share a point id. Its list is added once, or that place would
            // weigh more in a random choice.
            if (std::find(seen.begin(), seen.end(), point) != seen.end()) continue;
            seen.push_back(point);
            // The lookup uses the screen that was asked for, also in the second pass, where just
            // the definitions come from screen 0.
            if (auto* found = FindPoints(screenId, point)) points.insert(points.end(), found->begin(), found->end());
        }
        return points;
    };
    auto points = pointsOf(screenId);
    if (points.empty()) points = pointsOf(0);
    return points.empty() ? std::nullopt : std::optional(points);
}

// --- set-up

void SpawnDefinitions::Describe(Fields& f) {
    f("templateManager", m_templateManager)("m_levelElementEqualityMapping", m_levelElementEqualityMapping);
    f("m_dynamicCameraSpawnPositionOffset", m_dynamicCameraSpawnPositionOffset);
    f("m_dynamicSpawnerFidelity", m_dynamicSpawnerFidelity);
}

// Hands the session what its own methods need. Equality gives null until the mapping is here, and
// AmountToKeep makes no room for birds until the level is.
void SpawnDefinitions::OnAwake() {
    m_sessionSpawnData->Level = Owner()->FindInParents<level::TevikLevel>();
    m_sessionSpawnData->LevelElementEqualityMapping = m_levelElementEqualityMapping;
    m_sessionSpawnData->TemplateManager = m_templateManager;
}

// Has to mirror OnDisabled, so that a disabled component is not called when a level starts.
void SpawnDefinitions::OnEnabled() {
    Signals::Connect<contracts::BeforeStartLevelEvent>(this, &SpawnDefinitions::BeforeStartLevel);
}

void SpawnDefinitions::OnDisabled() {
    Signals::Disconnect<contracts::BeforeStartLevelEvent>(this, &SpawnDefinitions::BeforeStartLevel);
}

// The scene is searched again as long as no camera has been found; after that the held one is
// returned.
const Ref<objects::LevelCamera>& SpawnDefinitions::LevelCamera() {
    if (!m_levelCamera) m_levelCamera = Scenes::Find<objects::LevelCamera>();
    return m_levelCamera;
}

// Queues left from an earlier run are emptied even when there is no spawn data. Limits are kept,
// since goals may have set them already. Event spawnables are added before the loop over the caps,
// so that loop sees the complete list.
void SpawnDefinitions::BeforeStartLevel() {
    auto& session = *m_sessionSpawnData;
    session.MatchableSpawnQueue.clear();
    session.SafeguardMatchableSpawnQueue.clear();
    session.SafeguardSpawnableSpawnQueue.clear();
    session.LevelCamera = LevelCamera();
    if (!session.SpawnData) return;
    AddEventSpawnables();
    PrepareSpawnPoints();
    PrepareSpawnData(session);
    for (auto& definition : session.SpawnData->Spawnables)
        if (definition.SpawnCap > 0) SetLockSpawnLimit(definition.SpawnGuid, definition.SpawnCap);
}

// Its things may come until the event's greatest score is in reach, shared out in their order.
void SpawnDefinitions::AddEventSpawnables() {
    // Tutorial levels get no event spawnables. A missing query, event, provider, configuration or
    // definition ends the method before limits or data are touched.
    auto event = m_eventQuery && !m_isTutorialLevel ? m_eventQuery->GetNimbraPeakEventWithSpawnables() : nullptr;
    auto config =
        event && m_eventConfigurationProvider ? m_eventConfigurationProvider->GetConfiguration(event) : nullptr;
    auto definitions = config ? config->GetEventSpawnDefinitions().As<parameters::EventSpawnDefinitions>() : nullptr;
    if (!definitions) return;
    auto& limits = m_sessionSpawnData->GoalSpawnLimits;
    if (!limits) limits.emplace();
    // This budget is shared by all the definitions below. With a greatest score of 100 and a score
    // of 70 it is 30; two caps of 20 then become 20 and 10, and a third gets 0. A score past the
    // greatest gives 0, not a negative budget.
    int remaining = std::max(0, event->GetMaxScore() - event->Score());
    for (auto& from : definitions->Spawnables()) {
        if (from.SpawnGuid.empty()) {
            LogError("SpawnGuid not configured correctly for event: " + definitions->Path());
            continue;
        }
        // The template is registered under the guid that the new definition carries, so that a
        // lookup by this guid can find it.
        if (m_templateManager)
            m_templateManager->AddDynamicSpawnableTemplate(from.Template, from.SpawnGuid, "Spawnable");
        Data()->Spawnables.push_back({.SpawnIndex = from.SpawnIndex,
                                      .SpawnGuid = from.SpawnGuid,
                                      .MinTotalCount = from.MinTotalCount,
                                      .MaxTotalCount = from.MaxTotalCount,
                                      .MaxBatchCount = from.MaxBatchCount,
                                      .SpawnWeight = from.SpawnWeight,
                                      .AdditionalIndex = from.AdditionalIndex});
        // The cap is added to a limit that may exist already. A cap of 0 still leaves an entry,
        // and an entry of 0 means that none may come, whereas a missing one means no limit.
        int cap = Clamp(from.CappedTotalCount, 0, remaining);
        (*limits)[from.SpawnGuid] += cap;
        remaining -= cap;
    }
}

// Needs SpawnData. The old lists are cleared first, since points are appended and a second start
// would double them.
void SpawnDefinitions::PrepareSpawnPoints() {
    auto& session = *m_sessionSpawnData;
    session.SpawnPointList.clear();
    for (auto& set : session.SpawnData->SpawnPointSets)
        for (auto& point : set.Nodes) {
            session.SpawnPointList[{set.ScreenId, 0}].push_back(point);
            // A point with id 0 is already in the list of the whole screen; without this check it
            // would be there twice.
            if (point.PointId != 0) session.SpawnPointList[{set.ScreenId, point.PointId}].push_back(point);
        }
    SampleSpawnCurve();
}

// Turns the bezier into points and directions that share an index. Both lists are emptied before
// the checks, so a level without a curve or a dynamic camera keeps none from before.
void SpawnDefinitions::SampleSpawnCurve() {
    constexpr int MOST_DROP = 1000;  // In units from node to node, so that a broken document cannot fill the memory.
    auto& session = *m_sessionSpawnData;
    auto &points = session.DynamicSpawnerCurvePoints, &directions = session.DynamicSpawnerCurveDirections;
    points.clear();
    directions.clear();
    auto& bezier = session.SpawnData->SpawnBezier;
    if (!bezier || !LevelCamera() || !LevelCamera()->Data() || !LevelCamera()->Data()->Dynamic) return;
    // Scales the directions to a length of 4 and turns them round when the waypoints go up.
    float push = LevelCamera()->DoWaypointsGoUp() ? -4.0f : 4.0f;
    for (int node = 1; node < bezier->Count(); ++node) {
        float drop = bezier->Item(node - 1)->Position.y - bezier->Item(node)->Position.y;
        // The samples follow the height that a segment loses: a drop of 2.4 rounds to 2 and gives
        // 20 samples at a fidelity of 10. A segment that rises or is nearly level gives none.
        int samples = Clamp(RoundHalfEven(drop), 0, MOST_DROP) * m_dynamicSpawnerFidelity;
        for (int i = 0; i < samples; ++i) {
            // Stays below 1, because the next segment begins at the node where this one ends. That
            // keeps the shared node from being sampled twice.
            float t = static_cast<float>(i) / static_cast<float>(samples);
            Vec2 point = bezier->GetPointBetweenNodes(node - 1, node, t).XY();
            // A direction belongs to the point before this one, as it needs both ends. The list
            // therefore runs one behind until the end of the method.
            if (!points.empty()) directions.push_back((point - points.back()).Normalized() * push);
            points.push_back(point);
        }
    }
    // The last point has no follower, so the tangent of the last node fills its place. With it
    // both lists have the same length, which the lookups by height rely on.
    if (!points.empty()) directions.push_back(bezier->Nodes.back().Tangent0.XY());
}

// Gives a colour to definitions whose index is negative and leaves the others alone, so a second
// call changes nothing that is already set. With 6 colours, of which 0 and 2 are named by
// definitions, the open ones get 1, 3, 4, 5 and then 1 again.
void SpawnDefinitions::PrepareSpawnData(SessionSpawnData& data) {
    if (!data.SpawnData) return;
    int colors = SpawnableSpawner::MatchableColorCount(), cursor = 0;
    std::set<int> taken;
    for (auto& definition : data.SpawnData->Matchables) taken.insert(definition.MatchIndex);
    for (auto& definition : data.SpawnData->Matchables)
        for (int tries = 0; definition.MatchIndex < 0 && tries < colors; ++tries) {
            int color = cursor % colors;
            cursor = color + 1;
            if (!taken.contains(color)) definition.MatchIndex = color;
        }
}

// --- asked for by others

void SpawnDefinitions::QueueMatchableMagic(bool large) {
    ++(large ? m_sessionSpawnData->QueuedMagicLarge : m_sessionSpawnData->QueuedMagic);
}

// Finds the entry for a colour and size or adds one with a count of 0. The reference points into
// the vector, so use it before the queue grows again.
static int& CountOf(int color, bool isLarge, std::vector<WantedBubbles>& queue) {
    auto found = std::ranges::find_if(queue, [&](auto& w) { return w.color == color && w.isLarge == isLarge; });
    return found == queue.end() ? queue.emplace_back(color, isLarge, 0).count : found->count;
}

void SpawnDefinitions::QueueMatchable(int matchIndex, bool large) {
    ++CountOf(matchIndex, large, m_sessionSpawnData->MatchableSpawnQueue);
}

// Takes the larger amount instead of adding, unlike QueueMatchable, so a safeguard can repeat its
// request. After 3 and then 5 the queue holds 5.
void SpawnDefinitions::QueueSafeguardMatchable(int matchIndex, int amount) {
    int& count = CountOf(matchIndex, /*isLarge=*/false, m_sessionSpawnData->SafeguardMatchableSpawnQueue);
    count = std::max(count, amount);
}

// Tops the queue up to the amount instead of adding all of it. If 5 are wanted and 2 are on their
// way, 3 are pushed.
void SpawnDefinitions::QueueSafeguardSpawnable(const level::SpawnableDefinition& spawnDef, int amount) {
    auto& session = *m_sessionSpawnData;
    auto& queue = session.SafeguardSpawnableSpawnQueue;
    CountResult coming;  // This includes what comes out of other things on their way.
    for (auto& queued : queue) {
        if (queued.SpawnGuid == spawnDef.SpawnGuid) {
            ++coming.SpawnableFound;
            continue;
        }
        auto sceneTemplate =
            m_templateManager ? m_templateManager->GetSpawnableTemplateSceneObjectByGuid(queued.SpawnGuid) : nullptr;
        // A queued thing of another kind may itself produce the wanted one. What its template
        // reports is counted, and a template without a provider adds nothing.
        auto provider = sceneTemplate ? sceneTemplate->Find<ISpawnerCountProvider>() : nullptr;
        if (!provider) continue;
        ObjectScope scope;
        scope.ScopeKind = ObjectScope::Kind::Potential;
        scope.TargetGuid = spawnDef.SpawnGuid;
        scope.CheckerGuid = queued.SpawnGuid;
        scope.TargetMatchIndex = 0;
        scope.TemplateManager = m_templateManager;
        scope.ElementEqualityMapping = session.LevelElementEqualityMapping;
        coming += provider->OnSpawnerCount(scope);
    }
    // An endless source among the queued things covers any amount.
    if (coming.IsInfinite) return;
    for (int missing = amount - coming.SpawnableFound; missing > 0; --missing) queue.push_back(spawnDef);
}

// --- places

int SpawnDefinitions::GetSpawnPointIndexAtHeight(float height) const {
    // Searches from the end for a point above the height and returns the one after it. With points
    // at 5, 4, 3 and 2, a height of 3.5 gives index 2. A height below them all gives the last
    // index, one above them all gives 0, and so does an empty curve.
    auto& points = m_sessionSpawnData->DynamicSpawnerCurvePoints;
    int last = static_cast<int>(points.size()) - 1;
    for (int i = last; i >= 0; --i)
        if (points[static_cast<std::size_t>(i)].y > height) return std::min(i + 1, last);
    return 0;
}

// An empty curve gives a zero vector, so index 0 is harmless there.
static Vec2 At(const std::vector<Vec2>& curve, int index) {
    return curve.empty() ? Vec2() : curve[std::min(static_cast<std::size_t>(index), curve.size() - 1)];
}

Vec2 SpawnDefinitions::GetSpawnPointAtHeight(float height) const {
    return At(m_sessionSpawnData->DynamicSpawnerCurvePoints, GetSpawnPointIndexAtHeight(height));
}

Vec2 SpawnDefinitions::GetSpawnDirectionAtHeight(float height) const {
    return At(m_sessionSpawnData->DynamicSpawnerCurveDirections, GetSpawnPointIndexAtHeight(height));
}

std::pair<float, float> SpawnDefinitions::GetSpawnerHeightRangeFromScreen(int spawnScreen, float fallbackHeight) {
    auto& camera = LevelCamera();
    if (camera && camera->Data() && camera->Data()->Dynamic) {
        // The offset is negative by default and so pulls both ends inwards, and neither end may
        // lie more than 4 from the camera. For a camera at 10 that sees from 0 to 20, an offset of
        // -3 gives 17 and 3, which the bounds turn into 14 and 6.
        float at = camera->Owner()->Position().y, offset = m_dynamicCameraSpawnPositionOffset;
        return {std::min(camera->GetTargetDepthCameraTop() + offset, at + 4),
                std::max(camera->GetTargetDepthCameraBottom() - offset, at - 4)};
    }
    auto* points = GetSpawnPoints(spawnScreen, 0);
    if (!points) return {fallbackHeight, 0.0f};
    float lowest = 0, highest = -999;
    for (auto& point : *points) {
        lowest = std::min(lowest, point.Node.Position.y);
        highest = std::max(highest, point.Node.Position.y);
    }
    return {lowest + 1, highest - 1};
}

// --- colours

std::vector<int> SpawnDefinitions::GetMatchableIndeces() const {
    // One entry for each definition, in their order and with repeats. Before PrepareSpawnData has
    // run, entries may be negative.
    std::vector<int> colors;
    if (Data())
        for (auto& definition : Data()->Matchables) colors.push_back(definition.MatchIndex);
    return colors;
}

// Without a level, data or weights, all colours are equally open to the draw. PrepareSpawnData
// should have run, or a negative index may be returned.
int SpawnDefinitions::GetRandomMatchableColor(const Ref<level::TevikLevel>& level) {
    auto definitions = level ? level->SpawnDefinitions() : nullptr;
    auto data = definitions ? definitions->Data() : nullptr;
    int total = data ? data->GetTotalMatchableWeight() : 0;
    if (total < 1) return Random::Shared().Range(0, SpawnableSpawner::MatchableColorCount() - 1);
    int drawn = Random::Shared().Range(0, total);
    for (auto& definition : data->Matchables) {
        // Walks through the weights: with 2, 3 and 5, a draw of 4 passes the first, leaves 2 and
        // falls to the second.
        if (drawn < definition.SpawnWeight) return definition.MatchIndex;
        drawn -= definition.SpawnWeight;
    }
    return data->Matchables.front().MatchIndex;
}

COMPONENT(SpawnDefinitions);

}  // namespace game::rules
