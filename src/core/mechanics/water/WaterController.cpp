#include "core/mechanics/water/WaterController.h"

#include "audio/Core.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/fields/GravityField.h"
#include "core/objects/presentation/LevelCamera.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::mechanics {

using level::WaterControllerData;

void WaterController::Describe(Fields& f) {
    f("fillOnStart", FillOnStart)("surfaceOffset", SurfaceOffset)("maxWaterLevel", MaxWaterLevel);
    f("minWaterLevel", MinWaterLevel)("useMaxWaterLevel", UseMaxWaterLevel)("useMinWaterLevel", UseMinWaterLevel);
    f("m_waterRoot", m_waterRoot)("m_waterSurface", m_waterSurface)("m_surfaceHeightRange", m_surfaceHeightRange);
    f("m_movementLimitedChild", m_movementLimitedChild)("m_movementLimitFromCameraEdge", m_movementLimitFromCameraEdge);
    f("m_oldFillRate", m_oldFillRate)("m_fillRate", m_fillRate)("m_emptyRate", m_emptyRate);
    f("m_fillDuration", m_fillDuration)("m_emptyDuration", m_emptyDuration)("m_fishes", m_fishes);
}

void WaterController::OnAwake() {
    Signals::Connect<WaterLevelSignal>(this, &WaterController::OnWaterLevelChanged);
    RegisterLateUpdate();
    m_renderer = m_waterSurface->Find<Renderer>();
    UpdateVisuals();
}

void WaterController::OnDestroyed() {
    Signals::Disconnect<WaterLevelSignal>(this, &WaterController::OnWaterLevelChanged);
    SceneBehaviour::OnDestroyed();
}

// --- The record

void WaterController::Apply(const WaterControllerData& data) {
    FillOnStart = data.FillOnStart;
    SurfaceOffset = data.SurfaceOffset;
    UseMaxWaterLevel = data.UseMaxWaterLevel;
    MaxWaterLevel = data.MaxWaterLevel;
    UseMinWaterLevel = data.UseMinWaterLevel;
    MinWaterLevel = data.MinWaterLevel;
    UpdateVisuals();
}

void WaterController::SaveTo(WaterControllerData& data) const {
    data = {data.InstanceId, FillOnStart,      SurfaceOffset, UseMaxWaterLevel,
            MaxWaterLevel,   UseMinWaterLevel, MinWaterLevel};
}

void WaterController::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    constexpr float EMPTY_LEVEL = -5;
    m_newWater = m_gameParameters && m_gameParameters->Data()->enableNewWater;
    if (auto field = Owner()->FindInChildren<GravityField>()) field->SetWaterABTestValues(m_newWater);
    if (FillOnStart) SetCurrentWaterLevel(EMPTY_LEVEL);
    CheckFill();
    if (!level->LevelCamera()->DoWaypointsGoUp()) ReleaseFishes();
}

// --- The water level

float WaterController::SurfacePosition() { return m_renderer->Bounds().max.y; }

float WaterController::CurrentWaterLevel() const { return m_waterRoot->LocalPosition().y; }

void WaterController::SetCurrentWaterLevel(float level) {
    m_waterRoot->SetLocalPosition({m_waterRoot->LocalPosition().x, level});
}

void WaterController::SetTargetWaterLevel(float level) {
    m_targetWaterLevel = std::min(level, MaxWaterLevel);
    CheckFill();
}

static const char* SoundOf(float change) {
    constexpr float LARGE_CHANGE = 5;
    bool isLarge = std::abs(change) >= LARGE_CHANGE;
    if (change < 0) return isLarge ? "gameplay/water_lower_large" : "gameplay/water_lower_small";
    return isLarge ? "gameplay/water_rise_large" : "gameplay/water_rise_small";
}

void WaterController::OnWaterLevelChanged(WaterLevelSignal* signal) {
    if (!signal || !IsActiveAndEnabled()) return;
    float target = m_targetWaterLevel + signal->WaterLevelChange;
    SetTargetWaterLevel(UseMinWaterLevel ? std::max(MinWaterLevel, target) : target);
    audio::Core::PostEvent(SoundOf(signal->WaterLevelChange));
}

void WaterController::CheckFill() {
    if (m_targetWaterLevel == CurrentWaterLevel()) return;
    m_fillStart = CurrentWaterLevel();
    m_fillProgress = 0;
    RegisterUpdate();
}

void WaterController::OnUpdate() {
    constexpr float NEAR_ENOUGH = 0.01f;
    WakeBodiesAtSurface();
    if (std::abs(m_targetWaterLevel - CurrentWaterLevel()) <= NEAR_ENOUGH) {
        SetCurrentWaterLevel(m_targetWaterLevel);
        return UnregisterUpdate();
    }
    bool isRising = m_targetWaterLevel > CurrentWaterLevel();
    float duration = !m_newWater ? 1 : isRising ? m_fillDuration : m_emptyDuration;
    auto& rate = !m_newWater ? m_oldFillRate : isRising ? m_fillRate : m_emptyRate;
    m_fillProgress += Time::Delta();
    SetCurrentWaterLevel(Lerp(m_fillStart, m_targetWaterLevel, Clamp01(rate.Evaluate(m_fillProgress / duration))));
}

// A sleeping body would not notice that the surface has passed it.
void WaterController::WakeBodiesAtSurface() {
    constexpr float REACH = 1.5f;
    auto surface = m_renderer->Bounds();
    Physics::Found found;
    Physics::InBox(surface.Center(), {surface.Size().x, 2 * REACH}, 0, found);
    for (auto& collider : found)
        if (auto body = collider->GetBody()) body->Wake();
}

// --- The look

void WaterController::UpdateVisuals() {
    m_waterSurface->SetLocalPosition(
        {m_waterSurface->LocalPosition().x, (SurfaceOffset - 0.5f) * m_surfaceHeightRange});
}

void WaterController::OnLateUpdate() {
    if (!m_movementLimitedChild || !Level()) return;
    float cameraTop = Level()->LevelCamera()->Owner()->Position().y + objects::LevelCamera::REFERENCE_ORTHOGRAPHIC_SIZE;
    float height = std::min(m_movementLimitedChild->Parent()->Position().y, cameraTop + m_movementLimitFromCameraEdge);
    m_movementLimitedChild->SetPosition({m_movementLimitedChild->Position().x, height});
}

// The fish sink with the water, so that none is left in the air.
void WaterController::ReleaseFishes() {
    for (auto& fish : m_fishes) {
        fish->Settings().space = ParticleSpace::Local;
        fish->Clear();
        fish->Play();
    }
}

COMPONENT(WaterController);
LEVEL_DATA_KIND(WaterController, WaterControllerData, WaterControllerDatas, 20, 21, 22);

}  // namespace game::mechanics
