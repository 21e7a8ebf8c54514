// App: runs the game, in a window or headless. A test needs no more than this:
//   App app({.size = {540, 960}});
//   Scenes::Load("Demo");
//   app.Run(2.0f);
//   app.Tap({270, 480});
//   app.Picture("name");
#pragma once
#include "engine/render/Texture.h"

namespace game {

struct AppOptions {
    Vec2 size{540, 960};  // In pixels.
    bool window = false;  // With a window, the game uses the real clock and real input.
    bool fullscreen = false;
    std::string title = "Plimvale";
};

class App {
public:
    explicit App(AppOptions options = {});
    ~App();
    App(const App&) = delete;

    void Run();                               // Runs until the game quits.
    static void SetFrameRate(int perSecond);  // Sets the highest frame rate. It starts at 60.
    void Run(float seconds);                  // Runs in steps of 1/60 s, as fast as the machine can.

    // These simulate input and run the frames that it takes. Positions are in pixels from the lower left corner.
    void Tap(Vec2 at);
    void Drag(Vec2 from, Vec2 to, float seconds = 0.2f);
    void Key(const std::string& name);

    // Returns what the cameras show now. With a name, it is also written to pictures/NAME.png in the build folder.
    Ref<Texture> Picture(const std::string& name = "");

private:
    AppOptions m_options;
};

}  // namespace game
