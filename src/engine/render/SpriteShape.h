// SpriteShape: how a sprite fills an area: whole, in nine parts, in tiles, or up to an amount. Sprites in the world and
// pictures of the UI share it.
#pragma once
#include "engine/render/Painter.h"

namespace game {

ENUM(SpriteMode, Simple, Sliced, Tiled, Filled)
ENUM(FillWay, Straight, Radial90, Radial180, Radial360)  // radial: about a corner, the middle of an edge, the middle
ENUM(FillFrom, Left, Right, Bottom, Top, BottomLeft, TopLeft, TopRight, BottomRight)

struct SpriteShape {
    SpriteMode mode = SpriteMode::Simple;
    FillWay fill = FillWay::Straight;
    FillFrom from = FillFrom::Left;
    bool clockwise = true;
    float amount = 1;     // of a filled one, 0 to 1
    bool hollow = false;  // a sliced or tiled one without its middle
    void Describe(Fields& f);

    struct Paint {
        Color light, dark{0, 0, 0, 1};
        const Material* material = nullptr;
        const MaterialValues* overrides = nullptr;
    };

    // pixel: the size of one of the sprite's pixels, in units of the area; borders keep it. Without a sprite the area
    // is filled with the colour.
    void Draw(Painter& painter, const Ref<Sprite>& sprite, const Affine& place, const Area& area, float pixel,
              const Paint& paint) const;
};

}  // namespace game
