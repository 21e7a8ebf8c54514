/*
 * Passes vibrations on to Machine while one static switch is on. An effect becomes a strength and
 * a length from PATTERNS, and both ways in end in VibrateContinuous, which checks the switch.
 */
#include "shared/services/HapticsWrapper.h"

#include <array>

#include "engine/app/Machine.h"
#include "engine/core/Game.h"

namespace game::services {

struct Pattern {
    float strength, seconds;
};

// By effect.
static constexpr std::array<Pattern, 5> PATTERNS{
    {{0.25f, 0.015f}, {0.35f, 0.02f}, {0.6f, 0.035f}, {1, 0.06f}, {0.9f, 0.012f}}};

void HapticsWrapper::SetHapticsEnabled(bool enabled) {
    // A vibration that is already running would outlast the switch, which only holds back new
    // ones.
    if (!enabled) Stop();
    s_isHapticsEnabled = enabled;
}

STATIC_RESET(DisableHaptics) { HapticsWrapper::SetHapticsEnabled(false); }

bool HapticsWrapper::IsHapticsSupported() { return Machine::CanVibrate(); }

void HapticsWrapper::Vibrate(Effect effect) {
    // The effect's number is the row; at() throws std::out_of_range for an effect without one.
    auto& pattern = PATTERNS.at(static_cast<std::size_t>(effect));
    VibrateContinuous(pattern.strength, 1, pattern.seconds);
}

void HapticsWrapper::VibrateContinuous(float amplitude, float, float duration) {
    if (s_isHapticsEnabled) Machine::Vibrate(amplitude, duration);
}

void HapticsWrapper::Stop() { Machine::StopVibration(); }

}  // namespace game::services
