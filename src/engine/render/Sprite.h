// Sprite: a named part of an atlas page.    Assets::Get<Sprite>("art/icons/coin")
#pragma once
#include "engine/render/Texture.h"

namespace game {

constexpr float PIXELS_PER_UNIT = 320;  // Art is drawn for a screen 1080 pixels wide, which shows 3.375 units.

class Sprite : public Object {
public:
    std::string name, atlas;
    Ref<Texture> texture;
    Area uv;      // Its min is the picture's upper left corner and its max the lower right.
    Vec2 pixels;  // The size on a screen 1080 pixels wide.
    Vec2 pivot{0.5f, 0.5f};
    Area border;  // These pixels keep their size when it is sliced: min is (left, bottom) and max is (right, top).
    float pixelsPerUnit = PIXELS_PER_UNIT;

    Vec2 Size() const { return pixels / pixelsPerUnit; }  // In world units.

    Area Local() const {  // Returns its area around the pivot.
        Vec2 min = -(pivot * Size());
        return {min, min + Size()};
    }

    Ref<Texture> Cut() const;  // Returns its picture as a repeating texture of its own, made on first use.
    // Wraps a whole texture as a sprite, for downloaded pictures.
    static Ref<Sprite> Of(const Ref<Texture>& texture, std::string name = "");

private:
    mutable Ref<Texture> m_cut;
};

// The atlases that the build made: build/.../content/atlas/NAME.json with its pages beside it.
//   { "pages": ["bubbles-0.png"], "sprites": { "art/bubbles/red": { "page": 0, "at": [2, 2], "size": [128, 128],
//     "pivot": [0.5, 0.5], "border": [0, 0, 0, 0], "scale": 1 } } }      scale: texture pixels for one of the design
// With "repeats" the sprite is alone on its page, and uv beyond 0 to 1 repeats it: the filling and edge of grounds.
class Atlas {
public:
    static Ref<Sprite> Find(const std::string& name);  // Searches all atlases. Returns null if there is none.
    static std::vector<std::string> Names();
};

}  // namespace game
