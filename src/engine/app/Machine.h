// Machine: what the game runs on, and what it can ask of it besides pictures and sound.
#pragma once
#include "engine/core/Math.h"

namespace game {

class Machine {
public:
    static std::string Gpu();  // "none" while nothing is drawn with one
    static std::string Cpu();
    static std::string Model();   // as its maker names it; "" when the system does not tell
    static int Memory();          // megabytes
    static std::string Locale();  // the language and country it is set to: "pt_BR"; "" when it does not tell
    static Vec2 NativeScreen();   // pixels; the game's own where there is no screen
    static bool IsHeadless();

    static bool CanVibrate();
    static void Vibrate(float strength, float seconds);  // 0 to 1; headless it is only remembered
    static void StopVibration();

    static float VibrationStrength() { return s_strength; }  // of the last one; 0 after a stop

    static void OpenUrl(const std::string& url);  // in the system's browser; headless it is only remembered
    static const std::vector<std::string>& OpenedUrls();

private:
    static inline float s_strength = 0;
};

}  // namespace game
