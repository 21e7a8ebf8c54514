// Pictures as files: reads PNG and JPEG, writes PNG.
#pragma once
#include "engine/render/Texture.h"

namespace game {

Ref<Texture> ReadImage(std::string_view file);                       // null when it cannot be read as a picture
bool ReadImageSize(std::string_view file, int& width, int& height);  // without reading the rest
std::string WritePng(const Texture& texture);

}  // namespace game
