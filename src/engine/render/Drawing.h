// Drawing collects what the cameras see, sorts it, and draws it to the window or to a picture in memory.
#pragma once
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"

namespace game {

class Drawing {
public:
    static std::vector<Renderer*> SeenBy(const Camera& camera);  // Returns the farthest first.
    static void Sort(std::vector<Renderer*>& some);              // Sorts any renderers into drawing order.
    static void Draw(const Camera& camera, Painter& painter);

    // Draws all cameras, lowest depth first. The size is that of the window in pixels.
    static void ToWindow(int width, int height);
    // Reads the pictures that an object needs on other threads. Wait for it before the object is shown, so that its
    // first frame is a short one. Without a window it ends at once.
    static Task<> ReadPages(Ref<Entity> object);
    // The pixels of a picture are in memory. The first has the size of the screen, the second that of a window.
    static Ref<Texture> Picture();
    static Ref<Texture> Picture(Vec2 window);
    static Ref<Texture> Picture(const Camera& camera, int width, int height);  // Draws one camera's view in any shape.

    // Sets the function that makes a graphics context current. It is called before drawing, and throws if there is
    // none.
    static void SetDevice(void (*makeCurrent)());
    static std::string DeviceName();  // Returns the name of the graphics card.

private:
    friend class Renderer;
    static void Add(Renderer& renderer);
    static void Remove(Renderer& renderer);
    static void Refresh();
};

}  // namespace game
