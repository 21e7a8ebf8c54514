// Machine describes the device that the game runs on, and offers its services other than graphics and sound.
#pragma once
#include "engine/core/Math.h"

namespace game {

class Machine {
public:
    static std::string Gpu();     // Returns "none" until something has been drawn.
    static std::string System();  // Returns the operating system, such as "Linux", "Android" or "iOS".
    static std::string Cpu();
    static std::string Model();   // Returns the maker's name for the device, or "" if it is unknown.
    static int Memory();          // In megabytes.
    static std::string Locale();  // Returns the system's locale, such as "pt_BR", or "" if it is unknown.
    static Vec2 NativeScreen();   // In pixels. Without a display, it is the size of the game's screen.
    static bool IsHeadless();
    static bool IsScreenKeyboardShown();  // A desktop has no such keyboard.

    static bool CanVibrate();
    static void Vibrate(float strength, float seconds);  // The strength is 0 to 1. Headless, it is only recorded.
    static void StopVibration();
    static void PretendToVibrate(bool canVibrate);  // Gives a headless machine a motor, for tests.

    static float VibrationStrength() { return s_strength; }  // Belongs to the last vibration; a stop makes it 0.

    static void OpenUrl(const std::string& url);  // Opens the system's browser. Headless, it is only recorded.
    static const std::vector<std::string>& OpenedUrls();

    static void SetClipboard(const std::string& text);  // A headless machine has a clipboard of its own.
    static std::string Clipboard();

private:
    static inline float s_strength = 0;
};

}  // namespace game
