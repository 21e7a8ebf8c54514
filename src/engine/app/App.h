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
    Vec2 size{540, 960};  // pixels
    bool window = false;  // the game itself: a real clock and real input
    bool fullscreen = false;
    std::string title = "Plimvale";
};

class App {
public:
    explicit App(AppOptions options = {});
    ~App();
    App(const App&) = delete;

    void Run();                               // until the game quits
    static void SetFrameRate(int perSecond);  // the most; at the start 60
    void Run(float seconds);                  // in steps of 1/60 s, as fast as the machine can

    // Fingers and keys; each takes the frames it needs. Pixels from the lower left corner.
    void Tap(Vec2 at);
    void Drag(Vec2 from, Vec2 to, float seconds = 0.2f);
    void Key(const std::string& name);

    // What the cameras show now. With a name it is also written to pictures/NAME.png in the build's folder.
    Ref<Texture> Picture(const std::string& name = "");

private:
    AppOptions m_options;
};

}  // namespace game
