// DevicePerformanceManager: tells weak devices from strong ones, and makes the game lighter on the weak.
// What may be saved on them is decided by the game parameters, so it is settled anew with each remote configuration.
#pragma once
#include "framework/runtime/Initializable.h"
#include "shared/Forward.h"
#include "shared/contracts/IPerformance.h"

namespace game::parameters {
struct DevicePerformanceConfig;
}  // namespace game::parameters

namespace game::services {

class DevicePerformanceManager : public Object,
                                 public runtime::IInitializableWithInit,
                                 public contracts::IDevicePerformanceProvider {
public:
    using DeviceTier = contracts::DeviceTier;
    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override;

    // It is unknown before the first configuration.
    DeviceTier CurrentDeviceTier() override { return m_currentDeviceTier; }

    DeviceTier DetectedDeviceTier() const { return m_detectedDeviceTier; }  // Only memory and screen decide.

    int SystemMemoryMb() const { return m_systemMemoryMb; }

    int SmallestScreenDimension() const { return m_smallestScreenDimension; }  // In pixels.

    bool ShouldOptimizeParticles() override;
    bool LowTierEnabled() const;
    bool ParticleOptimizationsEnabled() const;
    bool PhysicsOptimizationsEnabled() const;

    static DeviceTier Classify(int memoryMb, int smallestScreenDimension);
    DeviceTier GetEffectiveTier(DeviceTier detectedTier) const;
    void ApplyPerformanceSettings();
    std::string GetDeviceInfoString();  // It is for developers.

private:
    void OnAppConfigLoaded();
    const parameters::DevicePerformanceConfig& Config() const;

    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IOsprinServices> m_osprinServices;
    bool m_isInit = false;
    DeviceTier m_currentDeviceTier = DeviceTier::Unknown, m_detectedDeviceTier = DeviceTier::Unknown;
    int m_systemMemoryMb = 0, m_smallestScreenDimension = 0;
};

}  // namespace game::services
