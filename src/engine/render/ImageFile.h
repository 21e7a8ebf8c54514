// Pictures as files: reads PNG and JPEG, writes PNG.
#pragma once
#include "engine/render/Texture.h"

namespace game {

Ref<Texture> ReadImage(std::string_view file);                       // Returns null if the bytes are not a picture.
Texture::Bytes ReadImagePixels(std::string_view file);               // They are empty if it is not a picture.
bool ReadImageSize(std::string_view file, int& width, int& height);  // Reads only the header.
std::string WritePng(const Texture& texture);

}  // namespace game
