/*
 * Fills the board up to the amount the level wants and sets up what drops in. OnUpdate compares
 * the count with that amount and starts SpawnRoutine, which waits out a blast, lets the safeguard
 * run, gets a batch and creates its units one after another. Each unit goes through
 * SpawnObjectManually, which registers it before setting it up. Position and direction both depend
 * on m_spawnCounter, so they must be read before the counter moves on. The same frame update also
 * brings strays back, and the level must be known before a batch starts.
 */
#include "core/rules/spawn/SpawnableSpawner.h"

#include "core/boosters/BoosterBlock.h"
#include "core/boosters/explosion/BoosterExplosion.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Destroyable.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/objects/SpawnInfo.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/safeguard/LevelSafeguard.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Scene.h"
#include "framework/runtime/SceneObjectPool.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::rules {

using objects::ComponentType;
using objects::Spawnable;

const std::vector<MatchableInfo>& SpawnableSpawner::MatchableInfos() {
    // The position in this list is the colour number, from 0 for RED to 5 for PINK, so reordering
    // it would recolour existing data. MatchableColorCount follows its length. Being static, the
    // list can be returned by reference.
    static const std::vector<MatchableInfo> infos{{"RED", {1, 0, 0}},       {"GREEN", {0, 1, 0}},
                                                  {"BLUE", {0, 0, 1}},      {"ORANGE", {1, 0.65f, 0}},
                                                  {"PURPLE", {0.7f, 0, 1}}, {"PINK", {1, 0.5f, 1}}};
    return infos;
}

void SpawnableSpawner::Describe(Fields& f) {
    f("m_templateManager", m_templateManager)("m_levelCamera", m_levelCamera);
}

void SpawnableSpawner::OnAwake() {
    // The level above this object wins. The search through the scenes is only a fallback, and
    // OnUpdate does nothing if that fails too.
    m_tevikLevel = Owner()->FindInParents<level::TevikLevel>();
    if (!m_tevikLevel) m_tevikLevel = Scenes::Find<level::TevikLevel>();
    m_spawnedObjects.clear();
    m_firstBatchSpawned = false;
    if (!m_gameParameters) return;
    auto& config = m_gameParameters->Data()->LevelStuckPreventionConfig;
    // A limit of 0 turns the slip rule off, so a disabled config and missing game parameters both
    // end with no such rule.
    m_nonMatchableSlippageRespawnTimeLimit = config.Enabled ? config.RespawnSlippedNonMatchableTime : 0;
    m_slipPreventionThreshold = config.RespawnSlippedNonMatchableVerticalThreshold;
}

void SpawnableSpawner::SetAutoSpawning(bool enableAutoSpawning) {
    // Without updates, strays are no longer brought back either. Holds differ in that they are
    // counted, so several callers can pause spawning independently.
    if (enableAutoSpawning)
        RegisterUpdate();
    else
        UnregisterUpdate();
}

// --- every frame

void SpawnableSpawner::OnUpdate() {
    auto definitions = m_tevikLevel ? m_tevikLevel->SpawnDefinitions() : nullptr;
    // A hold also stops the return of strays, because this leaves before that part. A batch that
    // is already dropping in goes on, since SpawnRoutine does not look at the holds.
    if (m_spawningHolds > 0 || !definitions || !definitions->Data()) return;
    auto& data = *definitions->Data();
    auto& boosters = m_tevikLevel->PreLevelBoosters();
    auto& explosion = m_tevikLevel->BoosterExplosion();
    // While the boosters wait for their blasts at the start of the level, the pause between
    // batches is ignored.
    bool isTime = m_nextSpawnTime <= Time::Now() || (boosters && boosters->WaitingOnLevelStartBlasts());
    // The handle keeps a second batch from starting while one still drops in. Otherwise both would
    // be reckoned from a half-filled board and overfill it.
    if (isTime && !m_spawning && !(explosion && explosion->ExplosionActive()) &&
        SpawnDefinitions::CountSpawned(GetAllSpawnables(), data) <
            definitions->CurrentSessionSpawnData()->AmountToKeep(m_tevikLevel->CurrentScreenIndex()))
        SpawnNewBatch();
    // A moving camera holds back the return of strays but not the start of a batch. The routine
    // itself waits for the camera before each unit.
    if (m_levelCamera && m_levelCamera->IsCameraMoving()) return;
    if (m_moveSpawnableCooldown > 0)
        m_moveSpawnableCooldown -= Time::Delta();
    else
        MoveStraysBack();
}

void SpawnableSpawner::SpawnNewBatch() {
    // The pause counts from the start of the batch, not its end. Callers other than OnUpdate
    // bypass its checks, so the level and its spawn definitions must exist by then.
    m_nextSpawnTime = Time::Now() + SpawnBatchCooldown;
    m_spawning = StartRoutine(SpawnRoutine());
}

Routine SpawnableSpawner::SpawnRoutine() {
    constexpr double MOST_WAIT = 2;  // In seconds. A blast may still be removing things.
    auto explosion = m_tevikLevel->BoosterExplosion();
    double start = Time::Unscaled();
    // Unscaled time bounds the wait, so slowed game time cannot stretch it. The batch is reckoned
    // only afterwards, when the blasted things no longer distort the counts.
    while (explosion && explosion->BlastingObjectsCount() > 0 && Time::Unscaled() < start + MOST_WAIT)
        co_await Frames(1);
    if (!m_tevikLevel->SpawnDefinitions()->Data()) co_return;  // The level was cleared meanwhile.
    // It runs before the batch is requested, so that the batch is built from whatever the check
    // leaves behind.
    CheckSafeguard();

    bool useNewSpawnBatching = !m_gameParameters || m_gameParameters->Data()->UseNewSpawnBatching;
    auto batch = SpawnDefinitions::GetSpawnBatch(*m_tevikLevel->SpawnDefinitions()->CurrentSessionSpawnData(),
                                                 m_tevikLevel->LevelObjectInstances(), GetItemsCountedForLevelSpawner(),
                                                 m_tevikLevel->CurrentScreenIndex(), useNewSpawnBatching);
    double lastSpawnTime = Time::Now();
    for (int i = 0; i < static_cast<int>(batch.SpawnUnits.size()); ++i) {
        auto& unit = batch.SpawnUnits[static_cast<std::size_t>(i)];
        while (m_levelCamera && m_levelCamera->IsCameraMoving()) co_await Frames(1);
        int pauseAfter = SpawnBatchCooldownSizeInterval();
        // With a limit of 40, the pause comes before the 41st and the 81st unit. A limit of 0 or
        // less disables it and also avoids a division by zero.
        if (i > 0 && pauseAfter > 0 && i % pauseAfter == 0) co_await Seconds(GetExtraWaitTimeForSpawnBatch());

        int screen = unit.SpawnScreen < 1 ? CurrentSpawnScreen() : unit.SpawnScreen;
        // Both are read before the unit is made, because making it advances the counter. Read
        // afterwards, the direction could belong to a different point than the position.
        Vec2 position = GetSpawnPosition(screen, unit.SpawnPoint),
             direction = GetSpawnDirection(screen, unit.SpawnPoint);
        auto object = SpawnObjectManually(unit, position);  // The next point has its turn.
        if (!object) continue;
        Push(object, direction);
        // The clock is compared with a schedule of 0.02 seconds per unit. If the last time is 0
        // and a long frame ends at 0.09, four units move the schedule to 0.08 without waiting, and
        // the fifth waits again. Without this, a slow frame rate would also slow down the filling.
        if (Time::Now() < lastSpawnTime + SpawnBatchCooldown) {
            lastSpawnTime = Time::Now();
            co_await Seconds(SpawnBatchCooldown);
        } else {  // After a long frame, several come at once.
            lastSpawnTime += SpawnBatchCooldown;
        }
    }
    m_firstBatchSpawned = true;
}

void SpawnableSpawner::ResetSafeguardCheckTimestamp() { m_safeguardCheckTimestamp = Time::SinceSceneLoad(); }

void SpawnableSpawner::CheckSafeguard() {
    // The caller must have made sure that the definitions have data, since it is read here without
    // a test.
    auto& safeguard = m_tevikLevel->Safeguard();
    auto& goals = m_tevikLevel->LevelGoals();
    if (!safeguard || !goals || !goals->Progress() || !m_tevikLevel->SpawnDefinitions()->Data()->UseElementEquality)
        return;
    auto movesLeft = static_cast<float>(goals->Progress()->MovesLeft());
    // Of 30 moves, a quarter is 7.5. With 8 left it is still early and the interval is 1 second,
    // with 7 left it is 3 seconds.
    bool isEarly = movesLeft > SAFEGUARD_LAST_MOVES_PERCENTAGE * static_cast<float>(goals->Data()->MovesAmount);
    // The longer pause is that of the last moves, whatever the names suggest.
    float interval = isEarly ? SAFEGUARD_LAST_MOVES_INTERVAL : SAFEGUARD_CHECK_INTERVAL;
    if (Time::SinceSceneLoad() - m_safeguardCheckTimestamp < interval) return;
    // The time is noted before the check runs, so a failing check is not repeated until the
    // interval has passed again.
    ResetSafeguardCheckTimestamp();
    Guarded("LevelSafeguard", [&] { safeguard->CheckSafeguard(); });  // Spawning goes on even if the check fails.
}

int SpawnableSpawner::SpawnBatchCooldownSizeInterval() const {
    return m_gameParameters ? m_gameParameters->Data()->spawnBatchSingleObjectCoolDownSizeLimit : 40;
}

float SpawnableSpawner::GetExtraWaitTimeForSpawnBatch() const {
    // The first batch gets no extra pause, so the board fills quickly at the start. The flag is
    // set only when a whole batch has gone through.
    return m_firstBatchSpawned && m_gameParameters ? m_gameParameters->Data()->spawnBatchSingleObjectCoolDown : 0;
}

// --- making things

Ref<Entity> SpawnableSpawner::FindTemplate(const std::string& guid) const {
    return m_templateManager ? m_templateManager->GetSpawnableTemplateSceneObjectByGuid(guid) : nullptr;
}

Ref<Entity> SpawnableSpawner::CreateMatchable(Vec2 spawnPosition, bool large) {
    auto sceneTemplate = m_templateManager ? m_templateManager->GetMatchable(large) : nullptr;
    return Create(sceneTemplate, large ? SpawnUnit::LARGE_MATCHABLE_GUID : SpawnUnit::MATCHABLE_GUID, spawnPosition);
}

Ref<Entity> SpawnableSpawner::Create(const Ref<Entity>& sceneTemplate, const std::string& guid, Vec2 spawnPosition) {
    // A template without a Spawnable is refused, because its objects would never enter the lists.
    // The count would stay too low and OnUpdate would order more without end.
    if (sceneTemplate && sceneTemplate->Find<Spawnable>())
        return runtime::SceneObjectPool::NewWithPhysicalPositionUpdate(sceneTemplate, spawnPosition);
    // Inserting tells whether the guid is new, so the error is logged once for each guid and not
    // with every batch.
    if (m_refusedTemplates.insert(guid).second)  // Every batch asks for it again.
        LogError(
            "Template with " + guid +
            (sceneTemplate ? " ID has no Spawnable: it would not be counted" : " ID is not found in TemplateManager"));
    return nullptr;
}

Ref<Entity> SpawnableSpawner::SpawnObjectManually(const SpawnUnit& unit, Vec2 spawnPosition) {
    // A bubble's health only chooses between the small and the large template. Other things are
    // found by their guid.
    auto object = unit.Matchable ? CreateMatchable(spawnPosition, unit.Health > 1)
                                 : Create(FindTemplate(unit.Guid), unit.Guid, spawnPosition);
    if (!object) return nullptr;
    auto spawnable = object->Find<Spawnable>();
    // Counted before all else: what fails while it is set up must not be made again and again.
    AddToSpawnedObjects(spawnable);
    // This moves the turn on to the next spawn point. A unit that could not be created returns
    // earlier and uses up no turn.
    ++m_spawnCounter;
    m_tevikLevel->AddVelocityLimiter(object);
    if (!unit.Matchable) m_tevikLevel->AddStuckDetector(object);
    object->SetParent(m_tevikLevel->PlayAreaRoot());

    spawnable->TemplateGuid = unit.Guid;
    spawnable->SpawnIndex = unit.Index;
    spawnable->IsPrePlaced = false;  // A reused one may have been placed.
    // Unrevealed objects are passed over when the camera looks for the lowest one, so a dropped
    // one counts from the start.
    spawnable->HasBeenRevealed = true;
    if (auto matchable = spawnable->AsMatchable(); matchable && unit.Matchable) {
        // The additional index packs two flags: 1 is chained only, 2 sets only the other flag, 3
        // sets both, and 0 or less sets neither.
        bool chained = unit.AdditionalIndex > 0 && unit.AdditionalIndex % 2 == 1;
        matchable->Init(unit.Index, chained, unit.AdditionalIndex > 1, false);
        object->SetFirstSibling();  // It is drawn behind the others.
    }
    if (!unit.Matchable) SetUpThing(unit, spawnable);
    m_tevikLevel->TryCallLevelLoaded(object);
    // These are kept for TryMoveObjectToSpawnPosition, which returns a stray to its own point
    // while that screen is current.
    spawnable->AssignedSpawnScreen = unit.SpawnScreen;
    spawnable->AssignedSpawnPoint = unit.SpawnPoint;
    m_tevikLevel->HighlightTargetForPowerUps(object);
    if (auto referencer = object->Find<objects::ILevelReferencer>()) referencer->SetLevel(m_tevikLevel);
    return object;
}

// A reused one would hold what it held before.
level::SpawnInfoData SpawnableSpawner::HeldByTemplate(const std::string& guid) {
    level::SpawnInfoData held;
    // The template must exist and have a SpawnInfo. SetUpThing meets this, since its object was
    // made from the same template.
    FindTemplate(guid)->Find<objects::SpawnInfo>()->SaveTo(held);
    return held;
}

void SpawnableSpawner::SetUpThing(const SpawnUnit& unit, const Ref<Spawnable>& spawnable) {
    auto object = spawnable->Owner();
    // An object from the pool may still be selected or targeted from its former use, so this is
    // reset first.
    if (auto target = object->Find<objects::IBlastTargetable>()) {
        target->SetSelected(false);
        target->ClearTargeters();
        target->SetTargetable(true);
    }
    if (auto info = object->Find<objects::SpawnInfo>()) {
        info->SetData(unit.SpawnInfoData ? *unit.SpawnInfoData : HeldByTemplate(unit.Guid));
        info->LevelDataLoaded(m_tevikLevel);
    }
    if (auto destroyable = object->Find<objects::Destroyable>()) {
        spawnable->SetIndex(unit.AdditionalIndex);  // Its definition counts it by this index.
        destroyable->SetData({.MatchIndex = unit.AdditionalIndex, .Health = unit.Health, .ExtraData = unit.ExtraData});
        destroyable->LevelDataLoaded(m_tevikLevel);
    }
    if (auto block = object->Find<objects::IData<level::PlusMovesBlockData>>()) {
        // For this block the unit's index carries the moves it rewards, so its index as a
        // spawnable comes from the additional index instead.
        block->SetData({.UnlinkHPFromRewards = true, .Health = unit.Health, .MoveRewards = unit.Index});
        block->LevelDataLoaded(m_tevikLevel);
        spawnable->SetIndex(unit.AdditionalIndex);
    }
    if (auto block = spawnable->AsBoosterBlock()) SetUpBoosterBlock(unit, block);
    if (spawnable->HasType(ComponentType::Coin) && m_playerStatistics)
        m_playerStatistics->IncreaseStat(records::StatType::CoinNuggetSpawned, 1, /*isTotalStat=*/false);
    spawnable->Init(this);
}

void SpawnableSpawner::SetUpBoosterBlock(const SpawnUnit& unit, const Ref<boosters::BoosterBlock>& block) {
    // The additional index holds the gem's index and its chain together: CHAINED_GEM + 3 gives
    // index 3 and chained, plain 3 gives index 3 without a chain. The TNT takes the undivided
    // number as its state.
    int index = unit.AdditionalIndex % SpawnUnit::CHAINED_GEM;
    // GetLowestSpawnablePosition skips blocks of the booster type without this mark.
    block->Spawned = true;
    if (auto tnt = block->Find<objects::IData<level::BoosterTNTData>>()) tnt->SetData({.State = unit.AdditionalIndex});
    if (auto gem = block->Find<objects::IData<level::BoosterGemData>>())
        gem->SetData({.Chained = unit.AdditionalIndex >= SpawnUnit::CHAINED_GEM, .Index = index});
    block->SetIndex(index);
    block->LevelDataLoaded(m_tevikLevel);
}

Ref<Entity> SpawnableSpawner::InstantiateTemplateAtSpawnPosition(const Ref<Entity>& sceneTemplate) {
    // The template must not be null, as nothing is checked here. The place comes from the safe
    // points, but the push takes its direction from the ordinary ones.
    auto object = runtime::SceneObjectPool::NewWithPhysicalPositionUpdate(sceneTemplate, GetSafeSpawnPosition());
    m_tevikLevel->AddVelocityLimiter(object);
    m_tevikLevel->AddStuckDetector(object);
    object->SetParent(m_tevikLevel->PlayAreaRoot());
    ApplySpawnForce(object, CurrentSpawnScreen(), -1);
    m_tevikLevel->InitializeLevelObject(sceneTemplate, object);
    ++m_spawnCounter;
    return object;
}

Ref<Entity> SpawnableSpawner::CreateTempCollider(Vec2 spawnPosition, float destroyAfter) {
    auto object = Entity::Make("TempCollider", Owner()->Parent());
    object->SetPositionAndAngle(spawnPosition, Owner()->Angle());
    object->Add<CircleCollider>()->SetRadius(0.15f);
    Destroy(object, destroyAfter);
    return object;
}

// --- places and forces

int SpawnableSpawner::CurrentSpawnScreen() const { return m_levelCamera ? m_levelCamera->CurrentSpawnScreen() : 1; }

// Several points take turns.
static const level::SpawnPoint* Turn(const std::vector<level::SpawnPoint>* points, int counter) {
    // With 3 points and a counter of 7, the second point has its turn, since 7 % 3 is 1. The
    // result points into the caller's vector and must not outlive it.
    return points && !points->empty() ? &(*points)[static_cast<std::size_t>(counter) % points->size()] : nullptr;
}

Vec2 SpawnableSpawner::GetSpawnPosition(int spawnScreen, int spawnPoint) {
    auto* points = spawnScreen >= 1 ? m_tevikLevel->GetSpawnPoints(spawnScreen, spawnPoint) : nullptr;
    auto* point = Turn(points, m_spawnCounter);
    // Without a point for this screen, the level's general spawn position serves.
    return point ? point->Node.Position.XY() : m_tevikLevel->SpawnPosition();
}

Vec2 SpawnableSpawner::GetSpawnPosition() { return GetSpawnPosition(CurrentSpawnScreen(), 0); }

Vec2 SpawnableSpawner::GetSafeSpawnPosition(int spawnScreen) {
    auto points = spawnScreen >= 1 ? m_tevikLevel->GetSafeSpawnPoints(spawnScreen) : std::nullopt;
    auto* point = points ? Turn(&*points, m_spawnCounter) : nullptr;
    // The points are a local copy here, so the position is taken out before they are gone.
    return point ? point->Node.Position.XY() : m_tevikLevel->SpawnPosition();
}

Vec2 SpawnableSpawner::GetSafeSpawnPosition() { return GetSafeSpawnPosition(CurrentSpawnScreen()); }

Vec2 SpawnableSpawner::GetSpawnDirection(int spawnScreen, int spawnPoint) {
    // A slight random tilt, at most 0.01 to either side and downwards, keeps things from the same
    // point from all taking exactly the same path.
    float aside = Random::Shared().Range(-0.01f, 0.01f), down = Random::Shared().Range(0.0f, 0.01f);
    auto* points = spawnScreen >= 1 ? m_tevikLevel->GetSpawnPoints(spawnScreen, spawnPoint) : nullptr;
    auto* point = Turn(points, m_spawnCounter);
    return (point ? point->Node.Tangent0.XY() : m_tevikLevel->SpawnDirection()) + Vec2(aside, -down);
}

void SpawnableSpawner::ApplySpawnForce(const Ref<Entity>& object, int spawnScreen, int spawnPoint) {
    Push(object, GetSpawnDirection(spawnScreen, spawnPoint));
}

void SpawnableSpawner::Push(const Ref<Entity>& object, Vec2 direction) {
    auto body = object ? object->Find<Body>() : nullptr;
    if (!body) return;
    // The old motion is cleared first, so a stray or a reused object starts like a new one. The
    // direction is not normalised, so its length scales the force.
    body->SetVelocity({});
    body->SetAngularVelocity(0);
    body->AddForce(direction * 100);
}

COMPONENT(SpawnableSpawner);

}  // namespace game::rules
