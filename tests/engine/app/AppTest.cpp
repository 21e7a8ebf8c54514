/*
 * Tests the application loop, both headless and with an SDL window. A witness component writes
 * input and lifecycle calls into a log, and the tests compare that log with what they fed in.
 * Headless input comes from the app's own tap, drag and key calls, whereas window input is pushed
 * into SDL's event queue before the loop starts.
 */
#include "engine/app/App.h"

#include <SDL.h>

#include "Support.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/SpriteRenderer.h"

namespace game {
namespace {

struct Witness : Component {  // It writes down what the player and the system do.

    void OnFrame() override {
        // Held touches are left out, or the log would grow with every frame a finger stays down.
        for (auto& t : Input::Touches())
            if (t.phase != Touch::Phase::Held) log += ToString(t.phase) + std::to_string(t.id) + " ";
        if (Input::WasBackReleased()) log += "Back ";
        // Zero means the witness never quits. Otherwise the count falls once a frame, so 6 ends
        // the run in the sixth frame.
        if (steps && --steps == 0) Frame::Quit();
    }

    void OnApplicationPause(bool paused) override { log += paused ? "pause " : "resume "; }

    void OnApplicationFocus(bool focused) override { log += focused ? "focus " : "blur "; }

    void OnApplicationQuit() override { log += "quit"; }

    std::string log;
    int steps = 0;
};

class AppTest : public GameTest {};

TEST_F(AppTest, HeadlessRunsTapDragAndPressKeys) {
    App app({.size = {360, 640}});
    auto witness = Entity::Make("Witness")->Add<Witness>();
    app.Run(1.5f);
    // Headless time advances in steps of 1/60 second, so 1.5 seconds make 90 frames.
    EXPECT_EQ(Time::Frame(), 90);
    EXPECT_NEAR(Time::Now(), 1.5, 1e-4);
    app.Tap({100, 200});
    EXPECT_EQ(Input::PointerPosition(), Vec2(100, 200));
    app.Drag({0, 0}, {300, 600});
    EXPECT_EQ(Input::PointerPosition(), Vec2(300, 600));
    app.Key("Back");
    EXPECT_EQ(witness->log, "Down0 Up0 Down0 Up0 Back ");
}

TEST_F(AppTest, TheWindowTellsTheGameWhatHappens) {
    // The offscreen driver lets the window tests run on a machine without a display. It must be
    // chosen before the app opens its window.
    SDL_setenv("SDL_VIDEODRIVER", "offscreen", 1);
    auto push = [](Uint32 type, auto&& fill) {
        SDL_Event e{};
        e.type = type;
        fill(e);
        SDL_PushEvent(&e);
    };
    auto window = [&](Uint8 event) { push(SDL_WINDOWEVENT, [&](SDL_Event& e) { e.window.event = event; }); };
    auto finger = [&](Uint32 type, SDL_FingerID id, float x, float y) {
        // SDL gives finger positions as fractions of the window, from 0 to 1, not in pixels.
        push(type, [&](SDL_Event& e) { e.tfinger = {type, 0, 1, id, x, y, 0, 0, 1, 0}; });
    };
    for (int run = 0; run < 2; ++run) {  // This is a second game in the same program.
        App app({.size = {360, 640}, .window = true});
        Entity::Make("Camera")->Add<Camera>();
        auto witness = Entity::Make("Witness")->Add<Witness>();
        // Opening the window may queue events of its own. They are thrown away so that the log
        // holds only what is pushed below.
        SDL_FlushEvents(SDL_FIRSTEVENT, SDL_LASTEVENT);
        push(SDL_MOUSEBUTTONDOWN, [](SDL_Event& e) { e.button.button = SDL_BUTTON_LEFT; });
        push(SDL_MOUSEBUTTONUP, [](SDL_Event& e) { e.button.button = SDL_BUTTON_LEFT; });
        finger(SDL_FINGERDOWN, 70, 0.5f, 0.5f);
        finger(SDL_FINGERDOWN, 71, 0.5f, 0.5f);
        finger(SDL_FINGERUP, 70, 0.5f, 0.5f);
        finger(SDL_FINGERDOWN, 72, 0.5f, 0.25f);
        push(SDL_KEYDOWN, [](SDL_Event& e) { e.key.keysym.sym = SDLK_ESCAPE; });
        push(SDL_KEYUP, [](SDL_Event& e) { e.key.keysym.sym = SDLK_ESCAPE; });
        push(SDL_CONTROLLERBUTTONDOWN, [](SDL_Event& e) { e.cbutton.button = SDL_CONTROLLER_BUTTON_B; });
        push(SDL_CONTROLLERBUTTONUP, [](SDL_Event& e) { e.cbutton.button = SDL_CONTROLLER_BUTTON_B; });
        window(SDL_WINDOWEVENT_FOCUS_LOST);
        window(SDL_WINDOWEVENT_MINIMIZED);
        window(SDL_WINDOWEVENT_RESTORED);
        witness->steps = 6;
        app.Run();
        // Focus and pause are reported before the first frame's touches, though they were pushed
        // last. The mouse has id 0 and fingers take the lowest free id from 1 up: finger 70 gets
        // 1, 71 gets 2, and 72 takes 1 again after 70 has left. Escape and the controller's B
        // button each count as Back.
        EXPECT_EQ(witness->log, "blur pause resume Down0 Up0 Down1 Down2 Up1 Down1 Back Back quit");
        // This is where the last finger went down. SDL counts y from the top and the game from the
        // bottom: 0.5 * 360 = 180 and (1 - 0.25) * 640 = 480.
        EXPECT_EQ(Input::PointerPosition(), Vec2(180, 480));
        // Static state is reset so that the second round starts afresh and has to write the very
        // same log.
        StaticReset::RunAll();
    }
}

TEST_F(AppTest, AWindowTooLargeForTheScreenGetsSmallerAndKeepsItsShape) {
    SDL_setenv("SDL_VIDEODRIVER", "offscreen", 1);
    App app({.size = {1080, 1920}, .window = true});
    SDL_Rect screen;
    ASSERT_EQ(SDL_GetDisplayUsableBounds(0, &screen), 0);
    EXPECT_LT(Screen::Size().y, screen.h);
    // The tolerance leaves room for sizes rounded to whole pixels.
    EXPECT_NEAR(Screen::Size().x / Screen::Size().y, 9 / 16.0f, 0.01f);
}

}  // namespace
}  // namespace game
