// TevikLevel: how a level comes to stand as its document describes it.
#include "core/boosters/BoosterManager.h"
#include "core/hud/tutorials/TutorialHandler.h"
#include "core/level/analytics/PlusMovesTotal.h"
#include "core/level/facade/CoreManager.h"
#include "core/level/format/LevelCheck.h"
#include "core/level/format/LevelJson.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelObjectStuckDetector.h"
#include "core/objects/MechanicHooks.h"
#include "core/objects/PhysicsHelpers.h"
#include "core/objects/Spawnable.h"
#include "core/objects/TouchableObject.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/hints/SuggestedMoveSystem.h"
#include "core/rules/magic/MagicManager.h"
#include "core/rules/moves/MoveQualityTracker.h"
#include "core/rules/safeguard/LevelSafeguard.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "core/rules/stability/LevelStability.h"
#include "core/rules/stability/StuckPrevention.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "framework/runtime/SceneObjectPool.h"
#include "shared/bases/CoreManagerBase.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/LoadedLevelInfo.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/services/LevelHelpers.h"
#include "shared/skins/CoreLevelSkin.h"

namespace game::level {

using objects::LevelObject;

// --- finding the document

Task<Ref<contracts::LoadedLevelInfo>> TevikLevel::LoadLevelInfo(Ref<bases::LoadCoreLevel> data) {
    // The sources have a fixed rank: a number from 1 up wins over a name, and a name wins over
    // JSON text. If none is given, the new info is returned as it was made.
    m_levelType = data->levelType;
    auto loader = m_coreManager->LevelLoader();
    auto info = New<contracts::LoadedLevelInfo>();
    if (data->overrideNumber >= 1) {
        // In this mode the loader's current level is taken as it is, without another load.
        bool isLoaded = m_levelType == records::LevelType::NimbraPeak && m_nimbraPeakManager &&
                        m_nimbraPeakManager->UseNewNimbraPeak();
        if (isLoaded)
            info = loader->CurrentLoadedLevel();
        else
            info = co_await loader->LoadLevelInfoByNumberAsync(data->overrideNumber, DestroyToken());
    } else if (!data->levelName.empty()) {
        info = co_await loader->LoadLevelInfoByNameAsync(data->levelName, DestroyToken());
    } else if (!data->levelJson.empty()) {
        info->LevelJson = data->levelJson;
        // A level that is already current stays in place here. Build later writes the text and the
        // parsed document into it.
        if (!loader->CurrentLoadedLevel()) loader->SetCurrentLoadedLevel(info);  // Without one, nothing is built.
    }
    // The info can be null after the first two branches, so it is tested here, and the caller has
    // to test it too.
    m_currentLevelName = info ? info->LevelName : "";
    co_return info;
}

// --- building

bool TevikLevel::CreateLevelFromJson(const std::string& source) {
    // Both early refusals come before ClearLevel, so the standing level survives them. After that
    // point the old level is gone, even if the new one fails.
    if (source.empty()) return false;
    // Build writes into the current loaded level without a test of its own and relies on this one.
    // Without a core manager, a level can be built with no loaded entry.
    if (m_coreManager && !(m_coreManager->LevelLoader() && m_coreManager->LevelLoader()->CurrentLoadedLevel()))
        return false;
    // Clearing must come first, since InitLevel prepares the roots and the stability tracker for
    // the new objects.
    ClearLevel();
    InitLevel();
    m_isLoadingLevel = true;
    // It stays false unless Build gets as far as returning true.
    bool built = false;
    Guarded("TevikLevel.CreateLevelFromJson", [&] { built = Build(source); });
    m_isLoadingLevel = false;
    return built;
}

// Logs the problem under the level's name and returns false, so that a caller can refuse and leave
// in one statement.
static bool Refuse(const Ref<CoreManager>& core, const std::string& problem) {
    auto name = core ? core->LastLoadedLevelName() : "";
    LogError((name.empty() ? "a level" : name) + ": " + problem);
    return false;
}

// Parses and checks the whole document before it places the first object, so a text refused by
// these checks leaves an empty level. Then the objects are placed, get their records, receive the
// sections and are told that the level has loaded, in that order.
bool TevikLevel::Build(const std::string& source) {
    try {
        m_levelData = LevelJson::DeserializeLevelDataFromJson(source);
    } catch (const Error& e) { return Refuse(m_coreManager, "JSON load error:\n" + std::string(e.what())); }
    if (!m_levelData) return Refuse(m_coreManager, "levelData is null. Source json:\n" + source);
    // A document with a higher version than this code knows is refused. Equal and lower versions
    // go on to the next check.
    if (m_levelData->DataVersion > LevelData::CURRENT_DATA_VERSION)
        return Refuse(m_coreManager, "LevelData version mismatch.\nSaved file version " +
                                         std::to_string(m_levelData->DataVersion) + " > Supported version " +
                                         std::to_string(LevelData::CURRENT_DATA_VERSION));
    // The check gets a function to ask for templates, so it needs no access to the template
    // manager.
    auto hasTemplate = [&](const std::string& guid) {
        return static_cast<bool>(m_templateManager->GetSceneObjectByGuid(guid));
    };
    auto problems = FindLevelProblems(*m_levelData, hasTemplate);
    if (!problems.empty()) return Refuse(m_coreManager, "The level cannot be played:" + problems);

    if (m_coreManager) {
        // The entry is filled after the checks, so a refused document does not replace what it
        // held.
        auto& loaded = m_coreManager->LevelLoader()->CurrentLoadedLevel();
        loaded->LevelJson = source;
        loaded->LevelData = m_levelData;
    }
    if (m_levelStartAnalytics) m_levelStartAnalytics->AddLoadedLevelInfo();
    m_currentLevelVersion = m_levelData->Version;

    // All objects have to stand before LoadElementRecords, which hands the records to the
    // instances collected here.
    for (auto& record : m_levelData->LevelObjectDatas) PlaceObject(record);
    SortLevelObjectsInLayers();
    if (!LoadElementRecords()) return false;
    HandOutSections();
    TellLevelLoaded();
    AddTrackers();
    auto skin = GetSkinToUse(m_levelData);
    ApplyCoreSkin(skin ? skin : m_defaultSkin);
    // Starting goes on as a routine, so a true result means that the level is built and not that
    // it already runs.
    StartRoutine(StartLevel());
    return true;
}

// Makes the object for one record, registers it under an id and gives it its data. The record is
// taken by reference because its id can change here.
void TevikLevel::PlaceObject(LevelObjectData& record) {
    auto object =
        InstantiateTemplateToLevel(m_templateManager->GetTemplateSceneObjectByGuid(record.TemplateGuid), record.Layer);
    auto levelObject = object ? object->Find<LevelObject>() : nullptr;
    // A template without a LevelObject puts nothing into the level. The object goes back to the
    // pool and the record is skipped.
    if (!levelObject) return runtime::SceneObjectPool::Dispose(object);
    // The wanted id may be taken. If two records say 7, the second object gets another id; that is
    // logged and the object stays.
    int id = AddLevelObjectInstance(levelObject, record.InstanceId);
    if (id != record.InstanceId)
        LogError("Found duplicate instance id " + std::to_string(record.InstanceId) +
                 ", sceneObject: " + object->Name() +
                 ", levelName: " + (m_analyticsManager ? m_analyticsManager->GetLastLoadedLevelPath() : ""));
    auto body = object->Find<Body>();
    if (body && body->Type() == BodyType::Dynamic) m_levelObjectDynamicRigidbodies.Set(id, body);
    // The record takes the id that was really given before SetData passes it on, so object and
    // document agree.
    record.InstanceId = id;
    levelObject->SetData(record);
    levelObject->SetLevelCamera(m_levelCamera);
    // This comes last, when the object already has its data and its camera.
    for (auto* kind : LevelDataKind::In(LevelDataKind::Pass::Connect)) kind->connectRecord(*levelObject);
}

// Each element gets its record from the lists of the document.
bool TevikLevel::LoadElementRecords() {
    // It logs and does not throw, so a record without its match does not by itself end the
    // loading.
    auto missing = [](const LevelDataKind& kind, const LevelObject& object, int id) {
        LogError("Tried to LoadCustomData<" + std::string(kind.record) + "," + kind.behaviour + ">\n" +
                 object.Owner()->Name() + " with Id " + std::to_string(id));
    };
    // An error from one kind ends the whole pass and the build. The objects placed so far stay
    // until ClearLevel runs.
    try {
        for (auto* kind : LevelDataKind::In(LevelDataKind::Pass::Records))
            kind->applyRecords(*m_levelData, m_levelObjectInstances, missing, *kind);
    } catch (const Error& e) {
        return Refuse(m_coreManager, "Load data into LevelObjects exception:\n" + std::string(e.what()));
    }
    return true;
}

// Puts a new, empty section in the place of a missing one, so the receivers get an object to read
// from. Null is what ClearLevel hands them to let go of a level.
template <class T> static Ref<T> OrEmpty(const Ref<T>& section) { return section ? section : New<T>(); }

void TevikLevel::HandOutSections() {
    auto goals = m_levelData->LevelGoalData();
    auto tutorial = OrEmpty(m_levelData->TutorialData());
    m_levelGoals->SetData(goals);  // The camera needs it, since it shows no preview of reward levels.
    m_levelCamera->SetData(OrEmpty(m_levelData->LevelCameraData()));
    // The version has to be set before SetData hands the definition on, because the definition's
    // own part of the document does not contain it.
    m_levelData->SpawnDefinition()->SpawnDataVersion = m_levelData->DataVersion;
    m_spawnDefinitions->SetData(m_levelData->SpawnDefinition());
    if (m_tutorialHandler) m_tutorialHandler->SetTutorialData(tutorial);
    m_spawnDefinitions->SetGoalSpawnLimits(goals);
    // The spawn rules learn of a tutorial even when there is no handler for it. OrEmpty makes this
    // call possible for a level without tutorial data.
    m_spawnDefinitions->SetTutorialMode(tutorial->HasTutorial());
    m_spawnDefinitions->SetLevelData(m_levelData);
}

// Tells the objects in two rounds, leaf piles last. For each object the hooks of the data kinds
// run first, then the listeners on its entity and the children.
void TevikLevel::TellLevelLoaded() {
    auto kinds = LevelDataKind::In(LevelDataKind::Pass::Loaded);
    auto tell = [&](const Ref<LevelObject>& object) {
        // The test stands before each call and not once up front, so an object that turns null
        // halfway gets no further calls.
        for (auto* kind : kinds)
            if (object) kind->tellLoaded(*object, this);
        if (object) TryCallLevelLoaded(object->Owner());
    };
    std::vector<Ref<LevelObject>> leafPiles;  // They stop what is under them, which must have loaded before.
    // Objects that join during the loop are not in the copy, so this round does not tell them.
    for (auto& [id, object] : LevelObjects(m_levelObjectInstances)) {  // A copy, since some add others.
        if (object && object->Find<objects::ILeafPile>())
            leafPiles.push_back(object);
        else
            tell(object);
    }
    std::ranges::for_each(leafPiles, tell);
}

void TevikLevel::TryCallLevelLoaded(const Ref<Entity>& object) {
    for (auto& listener : object->FindAllInChildren<objects::ILevelLoadedListener>()) listener->OnLevelLoaded(this);
}

void TevikLevel::AddTrackers() {
    // Without the camera tracker this becomes null, which also drops the safeguard of the level
    // before.
    m_levelSafeguard =
        m_levelObjectOnCameraTracker ? New<rules::LevelSafeguard>(m_levelObjectOnCameraTracker, Ref(this)) : nullptr;
    if (m_gameParameters && m_gameParameters->Data()->moveQualityTracking) {
        auto tracker = Owner()->FindOrAdd<rules::MoveQualityTracker>();
        m_container->Resolve<services::MovesQualityProvider>()->Initialize(tracker);
    }
    // The owner stays from level to level, so a tracker from an earlier build is used again and
    // initialized anew.
    m_stuckObjectTracker = Owner()->FindOrAdd<rules::StuckObjectTracker>();
    // This is a pointer into the game parameters and no copy, so they must outlive its use.
    // Without parameters the tracker gets null.
    m_stuckObjectTracker->Initialize(m_gameParameters ? &m_gameParameters->Data()->LevelStuckPreventionConfig
                                                      : nullptr);
    if (m_magicManager) m_magicManager->OnLevelLoaded();
    // The section is read from the document again, where it may be missing, hence the test before
    // HasTutorial.
    if (m_suggestedMoveSystem)
        m_suggestedMoveSystem->PrepareSuggestedMoveSystem(m_levelData->TutorialData() &&
                                                          m_levelData->TutorialData()->HasTutorial());
}

// --- before the next one

void TevikLevel::ClearLevel() {
    // Routines, updates and the signal are stopped before anything is destroyed, so that none of
    // them meets a half-cleared level.
    StopAllRoutines();  // It may still be starting.
    UnregisterUpdate();
    Signals::Disconnect<objects::LevelCamera::WaypointReached>(this, &TevikLevel::UpdateBackgroundParticlePosition);
    if (m_levelParticles) DestroyNow(m_levelParticles->Owner());
    if (auto sky = BackgroundSky()) DestroyNow(sky->Owner());
    m_levelParticles = nullptr;
    if (m_suggestedMoveSystem) m_suggestedMoveSystem->DisconnectSuggestedMoveSystem();

    // Spawned things leave through their spawner first, and the sweep below takes the level
    // objects that remain. The loop runs over a copy, as destroying can change the spawner's own
    // list.
    if (m_spawner)
        for (auto& spawned : rules::SpawnableSpawner::Spawnables(m_spawner->GetAllSpawnables()))
            m_spawner->DestroySpawnable(spawned, /*predisposed=*/false);
    // The search goes through the scene and includes inactive objects, so it also finds those that
    // have no entry in the instance map.
    for (auto& object : Owner()->FindAllInChildren<LevelObject>(Include::Inactive)) DeleteLevelObjectInstance(object);
    m_levelObjectInstances.Clear();
    m_levelObjectDynamicRigidbodies.Clear();
    m_levelLocks.reset();
    if (auto total = m_container ? m_container->TryResolve<PlusMovesTotal>() : nullptr)
        total->TotalPossibleMovesGiven = 0;

    // Null makes the holders let go of the old sections. m_levelData itself stays until the next
    // Build replaces it.
    if (m_spawnDefinitions) m_spawnDefinitions->SetData(nullptr);
    if (m_levelCamera) m_levelCamera->SetData(nullptr);
    if (m_levelGoals) m_levelGoals->SetData(nullptr);
    if (m_tutorialHandler) m_tutorialHandler->SetTutorialData(nullptr);
    m_currentLevelVersion.clear();
    if (m_levelStabilityTracker) m_levelStabilityTracker->Reset();
}

// Nothing is built here. The level is cleared and the signal asks for a new load, marked as a
// retry.
void TevikLevel::ReloadLevel() {
    ClearLevel();
    Signals::Send(contracts::LoadCoreLevelEvent{.IsRetry = true});
}

void TevikLevel::InitLevel() {
    m_isLevelRunning = m_skipTransitions = false;
    // The switch is static and holds for all touchable objects, so the player cannot touch a level
    // that is still being built.
    objects::TouchableObject::SetTouchingEnabled(false);
    if (m_skipLevelTransitionsButton) m_skipLevelTransitionsButton->SetActive(true);

    m_levelParametersRoot = EnsureChildTransform(Owner(), "_Parameters");
    m_levelObjectsRoot = EnsureChildTransform(Owner(), "_LevelObjects");
    m_particlesRoot = EnsureChildTransform(Owner(), "_Particles");
    // The position in this list is the layer number: 0 is _Background, 2 is _PlayArea and 4 is
    // _Foreground. Another order would change what the numbers stand for.
    constexpr const char* LAYERS[LAYER_COUNT] = {"_Background", "_BackgroundGeometry", "_PlayArea",
                                                 "_ForegroundGeometry", "_Foreground"};
    for (int i = 0; i < LAYER_COUNT; ++i) EnsureLayerTransform(m_levelObjectsRoot, i, LAYERS[i]);

    m_levelStabilityTracker = Owner()->FindOrAdd<rules::LevelStabilityTracker>();
    m_levelStabilityTracker->Reset();
    if (m_coreHUD) m_coreHUD->SetActive(true);
}

// --- objects, also those that come while it is played

Ref<Entity> TevikLevel::InstantiateTemplateToLevel(const Ref<Entity>& sceneTemplate, int layer) {
    // A missing template gives null, and both callers here test for it.
    if (!sceneTemplate) return nullptr;
    // A pooled object may still have components from earlier use. That is why the helpers below
    // look for one before they add it.
    auto object = runtime::SceneObjectPool::New(sceneTemplate);
    AddVelocityLimiter(object);
    AddStuckDetector(object);
    ChangeObjectLayer(object, layer);
    if (auto referencer = object->Find<objects::ILevelReferencer>()) referencer->SetLevel(this);
    RegisterObjectWithStabilityTracker(object);
    return object;
}

// For objects that come without a record: they go to the play area at the given position. A
// template without a LevelObject gives null.
Ref<Entity> TevikLevel::InstantiateTemplateToLevel(const Ref<Entity>& sceneTemplate, Vec2 position) {
    auto object = InstantiateTemplateToLevel(sceneTemplate, PLAY_AREA);
    if (!object) return nullptr;
    object->SetPosition(position);
    return InitializeLevelObject(sceneTemplate, object) ? object : nullptr;
}

bool TevikLevel::InitializeLevelObject(const Ref<Entity>& sceneTemplate, const Ref<Entity>& object) {
    auto levelObject = object->Find<LevelObject>();
    if (!levelObject) return false;
    // No id is asked for here, unlike in PlaceObject, so the instance list chooses one.
    levelObject->Init(m_templateManager->GetTemplateGuid(sceneTemplate), AddLevelObjectInstance(levelObject));
    if (auto referencer = object->Find<objects::ILevelReferencer>()) referencer->SetLevel(this);
    return true;
}

void TevikLevel::AddVelocityLimiter(const Ref<Entity>& object) {
    // The limit is set each time, also on a limiter that was already there. Objects without a body
    // get none.
    if (object->Find<Body>()) object->FindOrAdd<objects::VelocityLimiter>()->MaxVelocityRef = m_maxRigidbodyVelocity;
}

void TevikLevel::AddStuckDetector(const Ref<Entity>& object) {
    if (!m_gameParameters) return;
    auto& config = m_gameParameters->Data()->LevelStuckPreventionConfig;
    if (!config.Enabled) return;
    // An object that already has a detector just starts its wall check again. Setup is for new
    // detectors.
    if (auto detector = object->Find<objects::LevelObjectStuckDetector>()) return detector->StartSpawnedWallCheck();
    auto body = object->Find<Body>();
    // The collider may sit on a child, even an inactive one, while the body must be on the object
    // itself.
    auto collider = object->FindInChildren<Collider>(Include::Inactive);
    if (!body || body->Type() != BodyType::Dynamic || !collider) return;
    object->Add<objects::LevelObjectStuckDetector>()->Setup(config, body, collider, m_levelCamera);
}

// Objects that are not Spawnable do not count for stability. The MovementTracker is put in place
// before the spawnable registers.
void TevikLevel::RegisterObjectWithStabilityTracker(const Ref<Entity>& object) {
    auto spawnable = object->Find<objects::Spawnable>();
    if (!spawnable || !m_levelStabilityTracker) return;
    object->FindOrAdd<rules::MovementTracker>();
    spawnable->RegisterWithTracker(m_levelStabilityTracker);
}

}  // namespace game::level
