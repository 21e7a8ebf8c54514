// Drawing: one SVG of content/art and the pictures it becomes. Its settings stand in its root element:
//   width, height          size on a screen 1080 wide
//   data-scale="0.5"       texture pixels for one of the design; less for what is soft, more for what is shown enlarged
//   data-pivot="0.5 0"     fraction of the size from the lower left; the middle when left out
//   data-border="8 8 8 8"  left, bottom, right, top: what keeps its size when the sprite is sliced
//   data-repeats="yes"     gets a texture of its own, which a mesh can repeat beyond its edges
//   data-parts="body wing" elements that also become sprites of their own, NAME#body and NAME#wing. Laid over each
//                          other at one point they give the whole picture; one with display="none" appears only as a
//                          part.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Math.h"

namespace game::art {

struct Drawing {
    std::string name;  // The name of its sprite, such as "art/ui/button_green".
    std::string file;  // It is for messages.
    std::string text;
};

struct Picture {
    std::string name;
    int width = 0, height = 0;
    std::vector<uint32_t> pixels;  // 0xAARRGGBB, premultiplied, top row first
    Vec2 pivot{0.5f, 0.5f};
    Area border;
    float scale = 1;
    bool repeats = false;
};

std::vector<Picture> Render(const Drawing& drawing);  // Throws an Error with file, line and reason.

// Fills the @placeholders@ of a template FILE.svg.in from its table, one drawing for each row. The table is FILE.json
// beside it, or the one that the root element names: data-table="kinds". Sprites are called FILE_ROW, or as
// data-name="large_@row@" says.
std::vector<Drawing> FillTemplate(const Drawing& form, const std::string& table);
std::string TableOf(const Drawing& form);  // Returns its file name without the folder.

}  // namespace game::art
