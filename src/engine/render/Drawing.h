// What the cameras see, in which order, and where it goes: the window, or a picture in memory.
#pragma once
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"

namespace game {

class Drawing {
public:
    static std::vector<Renderer*> SeenBy(const Camera& camera);  // the farthest first
    static void Sort(std::vector<Renderer*>& some);              // the same order, for any of them
    static void Draw(const Camera& camera, Painter& painter);

    // All cameras, the lowest depth first. Pixels: the size of the window's picture.
    static void ToWindow(int width, int height);
    static Ref<Texture> Picture();  // as large as the screen, with its pixels in memory
    static Ref<Texture> Picture(const Camera& camera, int width, int height);  // its view, whatever the screen's shape

    // How to make a graphics context current; called before anything is drawn, and throws where there is none.
    static void SetDevice(void (*makeCurrent)());
    static std::string DeviceName();  // of the graphics card

private:
    friend class Renderer;
    static void Add(Renderer& renderer);
    static void Remove(Renderer& renderer);
    static void Refresh();
};

}  // namespace game
