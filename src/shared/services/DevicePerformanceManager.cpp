/*
 * Sorts the device into a tier and sets texture size and physics effort to suit. Init measures
 * memory and screen once and stores the detected tier. Each fetched configuration then runs
 * OnAppConfigLoaded, which derives the current tier from the detected one and applies the
 * settings. Reset ends the subscription and forgets both tiers, so that Init can run again, but it
 * leaves the engine settings as they are.
 */
#include "shared/services/DevicePerformanceManager.h"

#include <fmt/format.h>

#include <thread>

#include "engine/app/Machine.h"
#include "engine/core/Game.h"
#include "engine/physics/Physics.h"
#include "engine/render/Texture.h"
#include "framework/runtime/StartUp.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::services {

constexpr int LOW_TIER_MEMORY_THRESHOLD = 1536, MEDIUM_TIER_MEMORY_THRESHOLD = 3072;  // In megabytes.
constexpr int LOW_TIER_SCREEN_THRESHOLD = 800, MEDIUM_TIER_SCREEN_THRESHOLD = 1200;   // In pixels.

void DevicePerformanceManager::Init() {
    // A second call would otherwise subscribe the handler again.
    if (m_isInit) return;
    auto screen = Machine::NativeScreen();
    m_systemMemoryMb = Machine::Memory();
    m_smallestScreenDimension = ToInt(std::min(screen.x, screen.y));
    m_detectedDeviceTier = Classify(m_systemMemoryMb, m_smallestScreenDimension);
    if (m_osprinServices)
        m_osprinServices->OnAppConfigFetched().Add(this, &DevicePerformanceManager::OnAppConfigLoaded);
    else
        OnAppConfigLoaded();
    m_isInit = true;
}

void DevicePerformanceManager::Reset() {
    if (m_osprinServices)
        m_osprinServices->OnAppConfigFetched().Remove(this, &DevicePerformanceManager::OnAppConfigLoaded);
    m_currentDeviceTier = m_detectedDeviceTier = DeviceTier::Unknown;
    m_isInit = false;
}

void DevicePerformanceManager::OnAppConfigLoaded() {
    // Starts from the detected tier, not the current one, so a change can be undone: a Low device
    // raised to Medium by one configuration becomes Low again when a later one enables that tier.
    m_currentDeviceTier = GetEffectiveTier(m_detectedDeviceTier);
    ApplyPerformanceSettings();
}

// One weak value is enough for Low, while High needs both to be strong. With 4096 MB, a screen of
// 800 gives Low, 1080 gives Medium and 1200 gives High. The limits differ at the edge: exactly
// 1536 MB is not Low, but exactly 800 pixels is.
contracts::DeviceTier DevicePerformanceManager::Classify(int memoryMb, int smallestScreenDimension) {
    if (memoryMb < LOW_TIER_MEMORY_THRESHOLD || smallestScreenDimension <= LOW_TIER_SCREEN_THRESHOLD)
        return DeviceTier::Low;
    bool strong = memoryMb >= MEDIUM_TIER_MEMORY_THRESHOLD && smallestScreenDimension >= MEDIUM_TIER_SCREEN_THRESHOLD;
    return strong ? DeviceTier::High : DeviceTier::Medium;
}

// Only Low can change, and only to Medium; Unknown passes through.
contracts::DeviceTier DevicePerformanceManager::GetEffectiveTier(DeviceTier detectedTier) const {
    return detectedTier == DeviceTier::Low && !LowTierEnabled() ? DeviceTier::Medium : detectedTier;
}

// Both outcomes are set explicitly, because an earlier configuration may have left the lighter
// settings in force. Textures depend on the tier alone, while physics also needs its own switch.
void DevicePerformanceManager::ApplyPerformanceSettings() {
    bool weak = m_currentDeviceTier == DeviceTier::Low;
    Texture::SetHalved(weak);
    if (weak && PhysicsOptimizationsEnabled())
        Physics::SetIterations(4, 2);
    else
        Physics::SetIterations(6, 3);
}

const parameters::DevicePerformanceConfig& DevicePerformanceManager::Config() const {
    // It is static because a reference to it is returned. Without game parameters, the defaults of
    // the structure apply.
    static const parameters::DevicePerformanceConfig NONE;
    return m_gameParameters ? m_gameParameters->Data()->DevicePerformanceConfig : NONE;
}

bool DevicePerformanceManager::LowTierEnabled() const { return Config().LowTierEnabled; }

bool DevicePerformanceManager::ParticleOptimizationsEnabled() const { return Config().ParticleOptimizationsEnabled; }

bool DevicePerformanceManager::PhysicsOptimizationsEnabled() const { return Config().PhysicsOptimizationsEnabled; }

// False until a configuration has settled the tier, since Unknown is not Low.
bool DevicePerformanceManager::ShouldOptimizeParticles() {
    return m_currentDeviceTier == DeviceTier::Low && ParticleOptimizationsEnabled();
}

std::string DevicePerformanceManager::GetDeviceInfoString() {
    auto yes = [](bool value) { return value ? "True" : "False"; };
    // The detected tier is shown only when the configuration has changed the outcome.
    auto detected = m_currentDeviceTier == m_detectedDeviceTier
                        ? ""
                        : fmt::format(" (detected: {})", ToString(m_detectedDeviceTier));
    // Time step, texture and physics values are read back from the engine, so they show what is in
    // force even if other code has set them.
    return fmt::format("Device Tier: {}{}\n", ToString(m_currentDeviceTier), detected) +
           fmt::format("Memory: {} MB\nScreen: {}px\n", m_systemMemoryMb, m_smallestScreenDimension) +
           fmt::format("GPU: {}\nCPU: {} ({} cores)\n", Machine::Gpu(), Machine::Cpu(),
                       std::thread::hardware_concurrency()) +
           fmt::format("Fixed Delta Time: {:.4f}s\nTexture Mipmap Limit: {}\n", Time::FixedStep(),
                       Texture::AreHalved() ? 1 : 0) +
           fmt::format("Physics2D: {}v/{}p iterations\n", Physics::VelocityIterations(),
                       Physics::PositionIterations()) +
           fmt::format("Config: LowTierEnabled={}, ParticleOpt={}, PhysicsOpt={}", yes(LowTierEnabled()),
                       yes(ParticleOptimizationsEnabled()), yes(PhysicsOptimizationsEnabled()));
}

static void InstallDevicePerformance(Container& c) {
    c.Single<DevicePerformanceManager, contracts::IDevicePerformanceProvider>();
}

INSTALLER("App", InstallDevicePerformance);
START_UP(32, contracts::IDevicePerformanceProvider);

}  // namespace game::services
