// Pictures as files: reads and writes PNG and JPEG.
#pragma once
#include "engine/render/Texture.h"

namespace game {

Ref<Texture> ReadImage(std::string_view file);          // Returns null if the bytes are not a picture, or a huge one.
Texture::Bytes ReadImagePixels(std::string_view file);  // They are empty if it is not a picture.
bool ReadImageSize(std::string_view file, int& width, int& height);  // Reads only the header.
std::string WritePng(const Texture& texture);
// The quality is between 1 and 100. JPEG has no transparency, so transparent areas become black.
std::string WriteJpeg(const Texture& texture, int quality = 90);

}  // namespace game
