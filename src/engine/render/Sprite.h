// Sprite: a named part of an atlas page.    Assets::Get<Sprite>("art/icons/coin")
#pragma once
#include "engine/render/Texture.h"

namespace game {

constexpr float PIXELS_PER_UNIT = 320;  // art is drawn for a screen 1080 wide, which shows 3.375 units

class Sprite : public Object {
public:
    std::string name, atlas;
    Ref<Texture> texture;
    Area uv;      // min: upper left corner of the picture, max: lower right
    Vec2 pixels;  // its size on a screen 1080 wide
    Vec2 pivot{0.5f, 0.5f};
    Area border;  // pixels that keep their size when it is sliced: min (left, bottom), max (right, top)
    float pixelsPerUnit = PIXELS_PER_UNIT;

    Vec2 Size() const { return pixels / pixelsPerUnit; }  // in world units

    Area Local() const {  // around the pivot
        Vec2 min = -(pivot * Size());
        return {min, min + Size()};
    }

    Ref<Texture> Cut() const;  // its picture alone, which repeats beyond its edges; made once
    // A whole texture as a sprite, for downloaded pictures.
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
    static Ref<Sprite> Find(const std::string& name);  // in any atlas; null when there is none
    static std::vector<std::string> Names();
};

}  // namespace game
