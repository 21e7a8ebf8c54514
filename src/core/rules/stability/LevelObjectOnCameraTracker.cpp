#include "core/rules/stability/LevelObjectOnCameraTracker.h"

#include "core/level/root/TevikLevel.h"
#include "core/objects/Matchable.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::rules {

void LevelObjectOnCameraTracker::Init(const Ref<level::TevikLevel>& level) {
    m_tevikLevel = level;
    m_levelCamera = level->LevelCamera();
    m_frameData = {};
}

void LevelObjectOnCameraTracker::Refresh() {
    if (m_frameData.currentFrame >= Time::Frame() || !m_levelCamera) return;
    int screen = m_levelCamera->CurrentSpawnScreen();
    float camera = m_levelCamera->Owner()->Position().y;
    float fallback = m_tevikLevel->Spawner()->GetSpawnPosition(screen, 0).y;
    auto [rangeTop, rangeBottom] = m_tevikLevel->SpawnDefinitions()->GetSpawnerHeightRangeFromScreen(screen, fallback);
    m_frameData.cameraTopDepth = camera + LEVEL_CAMERA_OFFSET;
    m_frameData.cameraBottomDepth = camera - LEVEL_CAMERA_OFFSET;
    m_frameData.spawnerTop = std::max(rangeTop, m_frameData.cameraTopDepth);
    m_frameData.spawnerBottom = std::min(rangeBottom, m_frameData.cameraBottomDepth);
    m_frameData.waypointBottomDepth = m_levelCamera->LastWaypointDepth() - LEVEL_CAMERA_OFFSET;
    m_frameData.currentFrame = Time::Frame();
}

// --- the screen

bool LevelObjectOnCameraTracker::IsSceneObjectBelowScreen(const Ref<Entity>& object) {
    Refresh();
    return object && object->Position().y < m_frameData.cameraBottomDepth;
}

bool LevelObjectOnCameraTracker::IsSceneObjectAboveScreen(const Ref<Entity>& object) {
    Refresh();
    return object && object->Position().y > m_frameData.cameraTopDepth;
}

bool LevelObjectOnCameraTracker::IsSceneObjectWithinScreen(const Ref<Entity>& object) {
    return object && !IsSceneObjectBelowScreen(object) && !IsSceneObjectAboveScreen(object);
}

// --- the play area

bool LevelObjectOnCameraTracker::IsSceneObjectOutOfBounds(const Ref<Entity>& object, bool allowBelow) {
    if (!object || !object->IsActive() || !m_levelCamera) return false;
    Refresh();
    auto [bottom, top] = GetWaypointCameraDepthRange();
    if (ShouldUseDynamicCameraCheck(object)) {
        bottom += OutOfScreenDynamicCameraModifier();
        top -= OutOfScreenDynamicCameraModifier();
        ApplyCriticalObjectOffset(object, bottom, top);
    }
    float height = object->Position().y;
    if (m_levelCamera->IsMovingUp()) return height < bottom;
    return height > top || (!allowBelow && height < m_frameData.waypointBottomDepth);
}

bool LevelObjectOnCameraTracker::ShouldUseDynamicCameraCheck(const Ref<Entity>& object) {
    return m_levelCamera && m_levelCamera->Data()->Dynamic && OutOfScreenDynamicCameraModifier() != 0 &&
           !object->Find<objects::Matchable>();
}

std::pair<float, float> LevelObjectOnCameraTracker::GetWaypointCameraDepthRange() {
    constexpr float LEAST = 4;  // The distance to either side.
    float camera = m_levelCamera->Owner()->Position().y;
    return {std::min(m_frameData.spawnerBottom, camera - LEAST), std::max(m_frameData.spawnerTop, camera + LEAST)};
}

std::pair<float, float> LevelObjectOnCameraTracker::GetSpawnHeightMinMax() {
    constexpr float REACH = 9;  // The distance from the far edge of the screen.
    if (m_levelCamera && m_levelCamera->Data()->Dynamic)
        return {m_frameData.cameraTopDepth - REACH, m_frameData.cameraBottomDepth + REACH};
    return {m_frameData.spawnerBottom, m_frameData.spawnerTop};
}

bool LevelObjectOnCameraTracker::ApplyCriticalObjectOffset(const Ref<Entity>& object, float& bottom, float& top) {
    float offset = CriticalObjectsDynamicCameraModifier();
    auto critical = offset != 0 ? object->Find<objects::ICriticalCameraObject>() : nullptr;
    if (!critical || !critical->IsCriticalForCamera()) return false;
    bottom += offset;
    top -= offset;
    return true;
}

float LevelObjectOnCameraTracker::OutOfScreenDynamicCameraModifier() const {
    return m_gameParameters ? m_gameParameters->Data()->DynamicCameraSpawnOutOffScreenModifier : 0;
}

float LevelObjectOnCameraTracker::CriticalObjectsDynamicCameraModifier() const {
    if (OutOfScreenDynamicCameraModifier() == 0) return 0;
    return m_gameParameters->Data()->DynamicCameraSpawnOutOffScreenCriticalObjectModifer;
}

static void InstallCameraTracker(Container& c) { c.Single<LevelObjectOnCameraTracker>(); }

INSTALLER("CoreLevel", InstallCameraTracker);

}  // namespace game::rules
