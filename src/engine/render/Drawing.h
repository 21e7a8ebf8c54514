// Which renderers a camera sees, and in which order.
#pragma once
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"

namespace game {

class Drawing {
public:
    static std::vector<Renderer*> SeenBy(const Camera& camera);  // the farthest first
    static void Sort(std::vector<Renderer*>& some);              // the same order, for any of them
    static void Draw(const Camera& camera, Painter& painter);
};

}  // namespace game
