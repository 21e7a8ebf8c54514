// WaterController owns the water of a flooded level, and moves its surface when a WaterLevelSignal arrives.
#pragma once
#include <vector>

#include "core/level/format/ElementRecords.h"
#include "core/objects/LevelElement.h"
#include "core/objects/SingleUse.h"
#include "engine/core/Curve.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::mechanics {

class WaterController : public runtime::SceneBehaviour,
                        public objects::IData<level::WaterControllerData>,
                        public objects::ILevelReferencer,
                        public objects::ISingleUse,
                        public objects::IWaterSurface {
public:
    struct WaterLevelSignal {
        float WaterLevelChange = 0;  // This is in world units. A positive change raises the water.
    };

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void SaveTo(level::WaterControllerData& data) const override;

    float SurfacePosition() override;

    // Levels are heights above the place where the water was put.
    float CurrentWaterLevel() const;
    void SetCurrentWaterLevel(float level);

    float TargetWaterLevel() const { return m_targetWaterLevel; }

    void SetTargetWaterLevel(float level);

    bool FillOnStart = false;
    float SurfaceOffset = 0.5f;  // This places the surface strip within its range, from 0 to 1.
    float MaxWaterLevel = 30;    // This cap applies even without UseMaxWaterLevel.
    float MinWaterLevel = -30;
    bool UseMaxWaterLevel = false, UseMinWaterLevel = false;

protected:
    void Apply(const level::WaterControllerData& data) override;

private:
    void OnWaterLevelChanged(WaterLevelSignal* signal);
    void CheckFill();
    void UpdateVisuals();
    void WakeBodiesAtSurface();
    void ReleaseFishes();

    Ref<Entity> m_waterRoot, m_waterSurface, m_movementLimitedChild;
    Ref<Renderer> m_renderer;
    float m_movementLimitFromCameraEdge = 0, m_surfaceHeightRange = 0;
    Curve m_oldFillRate, m_fillRate, m_emptyRate;
    float m_fillDuration = 1, m_emptyDuration = 1;  // These are seconds.
    std::vector<Ref<ParticleSystem>> m_fishes;
    bool m_newWater = false;
    float m_fillStart = 0, m_fillProgress = 0, m_targetWaterLevel = 0;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

}  // namespace game::mechanics
