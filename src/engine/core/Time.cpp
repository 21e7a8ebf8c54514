#include "engine/core/Time.h"

#include <time.h>

#include <algorithm>
#include <chrono>
#include <cmath>

#include "engine/core/GivenClock.h"
#include "engine/core/Log.h"

namespace game {
namespace {

// Unlike the steady clock, this one also counts the time for which the machine sleeps.
double SecondsSinceBoot() {
    timespec now{};
    ::clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

double s_start = SecondsSinceBoot();
constexpr double LONGEST_FRAME = 0.1;  // After a stall, the game goes on where it was.
constexpr float TICK = 1.0f / 65536;   // In seconds.
bool s_isGiven = false;
double s_jumped = 0;
}  // namespace

bool GivenClock::IsOn() { return s_isGiven; }

void GivenClock::Jump(double seconds) { s_jumped += seconds; }

double Time::Real() { return s_given >= 0 ? s_given : SecondsSinceBoot() - s_start; }

double Time::Utc() {
    if (s_given >= 0) return s_givenUtc + s_given + s_jumped;
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

void Time::SetFixedStep(float seconds) {
    if (!(seconds > 0)) throw ArgumentError("a physics step is longer than 0 s");
    s_fixedStep = seconds;
}

void Time::UseGivenClock(double utc) {
    s_given = 0;
    s_givenUtc = utc;
    s_isGiven = true;
    s_jumped = 0;
}

void Time::Advance(double seconds) {
    if (s_given >= 0) s_given += seconds;
    s_unscaledDelta = static_cast<float>(std::clamp(seconds, 0.0, LONGEST_FRAME));
    s_delta = s_unscaledDelta * s_scale;
    // Sums of whole ticks are exact: a level that is played again runs the same, whatever slowed the game before.
    if (s_scale != 1) s_delta = std::round(s_delta / TICK) * TICK;
    s_unscaled += s_unscaledDelta;
    s_now += s_delta;
    ++s_frame;
}

void Time::Reset() {
    s_delta = s_unscaledDelta = 0;
    s_scale = 1;
    s_fixedStep = 0.02f;
    s_now = s_unscaled = s_sceneLoaded = 0;
    s_given = -1;
    s_isGiven = false;
    s_frame = 0;
    s_start = SecondsSinceBoot();
}

}  // namespace game
