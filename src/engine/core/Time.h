// The clocks of the game. The frame moves them; nothing else does.
#pragma once
#include <cstdint>

namespace game {

// Points in time are counted in milliseconds, and so are these lengths of time.
constexpr int64_t SECOND = 1000, MINUTE = 60 * SECOND, HOUR = 60 * MINUTE, DAY = 24 * HOUR;

constexpr double InSeconds(int64_t milliseconds) { return static_cast<double>(milliseconds) / SECOND; }

class Time {
public:
    static float Delta() { return s_delta; }  // Scaled seconds of this frame.

    static float UnscaledDelta() { return s_unscaledDelta; }  // Both deltas count at most 0.1 s for a frame.

    static double Now() { return s_now; }  // Scaled seconds since the start.

    static double Unscaled() { return s_unscaled; }  // The sum of the unscaled frame times.

    static double Real();  // Seconds since the start. It also advances during a frame and while the device sleeps.
    static double Utc();   // Seconds since 1970, by the device's clock.

    static int64_t Frame() { return s_frame; }

    static double SinceSceneLoad() { return s_now - s_sceneLoaded; }

    static float Scale() { return s_scale; }

    static void SetScale(float scale) { s_scale = scale < 0 ? 0 : scale; }

    static float FixedStep() { return s_fixedStep; }  // Seconds per physics step.

    static void SetFixedStep(float seconds);

    // Switches to a simulated clock for tests and recorded runs. Real and Utc then advance only with the frames.
    static void UseGivenClock(double utc = 1'800'000'000);

private:
    friend class Frame;
    friend class Scenes;
    static void Advance(double seconds);
    static void Reset();
    static inline float s_delta = 0, s_unscaledDelta = 0, s_scale = 1, s_fixedStep = 0.02f;
    static inline double s_now = 0, s_unscaled = 0, s_sceneLoaded = 0;
    static inline double s_given = -1, s_givenUtc = 0;
    static inline int64_t s_frame = 0;
};

}  // namespace game
