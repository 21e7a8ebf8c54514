#include "engine/app/Machine.h"

#include <SDL.h>

#include <fstream>

#include "engine/app/Window.h"
#include "engine/core/Game.h"
#include "engine/render/Drawing.h"

namespace game {
namespace {
std::vector<std::string> s_opened;

STATIC_RESET(ForgetOpenedUrls) { s_opened.clear(); }

SDL_Haptic* Motor() {
    static SDL_Haptic* s_motor = [] {
        if (SDL_InitSubSystem(SDL_INIT_HAPTIC)) return static_cast<SDL_Haptic*>(nullptr);
        auto* motor = SDL_HapticOpen(0);
        if (motor && SDL_HapticRumbleInit(motor)) motor = nullptr;
        return motor;
    }();
    return s_motor;
}
}  // namespace

bool Machine::IsHeadless() { return !Window::IsShown(); }

bool Machine::IsScreenKeyboardShown() {
    auto* window = IsHeadless() ? nullptr : SDL_GetKeyboardFocus();
    return window && SDL_IsScreenKeyboardShown(window);
}

std::string Machine::Gpu() { return Window::IsOpen() ? Drawing::DeviceName() : "none"; }

std::string Machine::System() { return SDL_GetPlatform(); }

std::string Machine::Cpu() {
    std::ifstream info("/proc/cpuinfo");
    for (std::string line; std::getline(info, line);)
        for (auto key : {"model name", "Hardware"})  // Phones have the second one.
            if (line.starts_with(key)) return std::string(Trim(line.substr(line.find(':') + 1)));
    return std::to_string(SDL_GetCPUCount()) + " cores";
}

std::string Machine::Model() {
    std::string model;
    std::getline(std::ifstream("/sys/devices/virtual/dmi/id/product_name"), model);
    return model;
}

std::string Machine::Locale() {
    for (auto* setting : {"LC_ALL", "LC_MESSAGES", "LANG"})  // The first one that is set counts.
        if (auto* value = std::getenv(setting); value && *value) {
            std::string locale(value);
            return locale == "C" || locale == "POSIX" ? "" : locale.substr(0, locale.find_first_of(".@"));
        }
    return "";
}

int Machine::Memory() { return SDL_GetSystemRAM(); }

Vec2 Machine::NativeScreen() {
    SDL_DisplayMode mode;
    if (IsHeadless() || SDL_GetDesktopDisplayMode(0, &mode)) return Screen::Size();
    return {static_cast<float>(mode.w), static_cast<float>(mode.h)};
}

static bool s_pretendsToVibrate = false;
static std::string s_clipboard;

STATIC_RESET(ForgetHeadlessDevices) {
    s_pretendsToVibrate = false;
    s_clipboard.clear();
}

static bool HasMotor() { return !Machine::IsHeadless() && Motor(); }

bool Machine::CanVibrate() { return s_pretendsToVibrate || HasMotor(); }

void Machine::PretendToVibrate(bool canVibrate) { s_pretendsToVibrate = canVibrate; }

void Machine::SetClipboard(const std::string& text) {
    s_clipboard = text;
    if (!IsHeadless() && SDL_SetClipboardText(text.c_str()))
        LogWarning(std::string("The clipboard cannot be written: ") + SDL_GetError());
}

std::string Machine::Clipboard() {
    if (IsHeadless()) return s_clipboard;
    std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), &SDL_free);
    return text ? text.get() : "";
}

void Machine::Vibrate(float strength, float seconds) {
    s_strength = Clamp01(strength);
    if (HasMotor()) SDL_HapticRumblePlay(Motor(), s_strength, static_cast<Uint32>(std::max(0.0f, seconds) * 1000));
}

void Machine::StopVibration() {
    s_strength = 0;
    if (HasMotor()) SDL_HapticRumbleStop(Motor());
}

void Machine::OpenUrl(const std::string& url) {
    s_opened.push_back(url);
    // The address may carry a sign-in token, so only its scheme is logged.
    if (!IsHeadless() && SDL_OpenURL(url.c_str()))
        LogWarning("No program opens an address of the scheme " + url.substr(0, url.find_first_of(":/?#")) + ".");
}

const std::vector<std::string>& Machine::OpenedUrls() { return s_opened; }

}  // namespace game
