#include "engine/app/App.h"

#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/app/Window.h"
#include "engine/core/Game.h"
#include "engine/input/Input.h"
#include "engine/render/Drawing.h"
#include "engine/render/ImageFile.h"
#include "engine/scene/Content.h"
#include "engine/scene/Frame.h"
#include "engine/sound/AudioOutput.h"

namespace game {
namespace {
constexpr float STEP = 1 / 60.0f;
int s_frameRate = 60;

STATIC_RESET(ForgetFrameRate) { s_frameRate = 60; }

void DrawWindow() {
    if (Window::IsShown()) Window::Present();
}

FRAME_STEP(Phase::Draw, DrawWindow);
}  // namespace

App::App(AppOptions options) : m_options(std::move(options)) {
    if (m_options.window) {
        Window::Show(m_options.size, m_options.title, m_options.fullscreen);
        AudioOutput::OpenDevice();
    } else {
        Time::UseGivenClock();
        Screen::SetSize(m_options.size);
    }
}

App::~App() {
    if (!m_options.window) return;
    AudioOutput::CloseDevice();
    Window::Hide();
}

void App::SetFrameRate(int perSecond) { s_frameRate = std::max(1, perSecond); }

void App::Run() {
    using Clock = std::chrono::steady_clock;
    constexpr double PAUSED = 0.05;
    // The screen sets the pace. A little less than its own time for a frame, or every other one would be missed.
    auto shortest = [] { return Frame::IsPaused() ? PAUSED : 0.9 / s_frameRate; };
    auto last = Clock::now();
    while (!Frame::IsQuitting()) {
        Window::HandleEvents();
        auto now = Clock::now();
        Frame::Run(std::chrono::duration<double>(now - last).count());
        last = now;
        std::this_thread::sleep_until(now + std::chrono::duration<double>(shortest()));
    }
}

void App::Run(float seconds) {
    for (int frames = RoundHalfEven(seconds / STEP); frames > 0; --frames) Frame::Run(STEP);
}

void App::Tap(Vec2 at) {
    Input::Press(0, at);
    Run(2 * STEP);
    Input::Release(0);
    Run(2 * STEP);
}

void App::Drag(Vec2 from, Vec2 to, float seconds) {
    int steps = std::max(1, RoundHalfEven(seconds / STEP));
    Input::Press(0, from);
    Run(STEP);
    for (int i = 1; i <= steps; ++i) {
        Input::Move(0, Lerp(from, to, static_cast<float>(i) / static_cast<float>(steps)));
        Run(STEP);
    }
    Input::Release(0);
    Run(2 * STEP);
}

void App::Key(const std::string& name) {
    Input::PressKey(name);
    Run(STEP);
    Input::ReleaseKey(name);
    Run(2 * STEP);
}

Ref<Texture> App::Picture(const std::string& name) {
    auto picture = Drawing::Picture();
    if (name.empty()) return picture;
    auto path = std::filesystem::path(Content::BuildFolder()) / "pictures" / (name + ".png");
    std::filesystem::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    file << WritePng(*picture);
    if (!file.flush()) throw Error(path.string() + " cannot be written");
    return picture;
}

}  // namespace game
