// Machine: what the game runs on, and what it can ask of it besides pictures and sound.
#pragma once
#include "engine/core/Math.h"

namespace game {

class Machine {
public:
    static std::string Gpu();  // "none" while nothing is drawn with one
    static std::string Cpu();
    static std::string Model();  // as its maker names it; "" when the system does not tell
    static int Memory();         // megabytes
    static Vec2 NativeScreen();  // pixels; the game's own where there is no screen
    static bool IsHeadless();

    static void Vibrate(float strength, float seconds);  // 0 to 1; nothing where it cannot
    static void OpenUrl(const std::string& url);         // in the system's browser; headless it is only remembered
    static const std::vector<std::string>& OpenedUrls();
};

}  // namespace game
