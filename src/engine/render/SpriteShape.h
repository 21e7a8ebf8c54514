// SpriteShape: how a sprite fills an area: whole, in nine parts, in tiles, or up to an amount. Sprites in the world and
// pictures of the UI share it.
#pragma once
#include "engine/render/Painter.h"

namespace game {

ENUM(SpriteMode, Simple, Sliced, Tiled, Filled)
// Radial fills turn about a corner, the middle of an edge, or the centre.
ENUM(FillWay, Straight, Radial90, Radial180, Radial360)
ENUM(FillFrom, Left, Right, Bottom, Top, BottomLeft, TopLeft, TopRight, BottomRight)

struct SpriteShape {
    SpriteMode mode = SpriteMode::Simple;
    FillWay fill = FillWay::Straight;
    FillFrom from = FillFrom::Left;
    bool clockwise = true;
    float amount = 1;     // The filled part, from 0 to 1.
    bool hollow = false;  // A hollow sliced or tiled shape leaves out its centre.
    void Describe(Fields& f);

    struct Paint {
        Color light, dark{0, 0, 0, 1};
        const Material* material = nullptr;
        const MaterialValues* overrides = nullptr;
    };

    // The argument pixel is the size of one sprite pixel in units of the area; borders keep that size. Without a
    // sprite, the area is filled with the colour.
    void Draw(Painter& painter, const Ref<Sprite>& sprite, const Affine& place, const Area& area, float pixel,
              const Paint& paint) const;
};

}  // namespace game
