#include "engine/render/ImageFile.h"

#include <png.h>
#include <zlib.h>

#include <cstdlib>

#include "engine/core/Game.h"

// stb's own packer takes most of the time of a picture.
static unsigned char* Pack(unsigned char* data, int length, int* packedLength, int quality) {
    uLongf size = compressBound(static_cast<uLong>(length));
    auto* packed = static_cast<unsigned char*>(std::malloc(size));
    if (packed) compress2(packed, &size, data, static_cast<uLong>(length), quality);
    *packedLength = static_cast<int>(size);
    return packed;
}

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#define STBIW_ZLIB_COMPRESS Pack
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wunused-function"
#pragma clang diagnostic ignored "-Wmissing-field-initializers"
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#pragma clang diagnostic pop

namespace game {

// Atlas pages decide how long the game takes to start, and this reads them three times as fast as stb does.
static Texture::Bytes DecodePng(std::string_view file) {
    constexpr png_uint_32 LONGEST_SIDE = 16384;
    png_image image{.version = PNG_IMAGE_VERSION};
    if (!png_image_begin_read_from_memory(&image, file.data(), file.size())) return {};
    image.format = PNG_FORMAT_RGBA;
    Texture::Bytes pixels(std::max(image.width, image.height) <= LONGEST_SIDE ? PNG_IMAGE_SIZE(image) : 0);
    bool isRead = !pixels.empty() && png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr);
    png_image_free(&image);
    return isRead ? std::move(pixels) : Texture::Bytes();
}

static Texture::Bytes DecodeOther(std::string_view file) {
    int w = 0, h = 0, channels;
    auto* rgba = stbi_load_from_memory(reinterpret_cast<const stbi_uc*>(file.data()), static_cast<int>(file.size()), &w,
                                       &h, &channels, 4);
    if (!rgba) return {};
    std::vector<uint8_t> pixels(rgba, rgba + static_cast<std::size_t>(w) * static_cast<std::size_t>(h) * 4);
    stbi_image_free(rgba);
    return pixels;
}

Texture::Bytes ReadImagePixels(std::string_view file) {
    auto pixels = file.starts_with("\x89PNG") ? DecodePng(file) : DecodeOther(file);
    for (std::size_t i = 0; i < pixels.size(); i += 4) {
        int alpha = pixels[i + 3];
        if (alpha == 255) continue;
        for (std::size_t c = 0; c < 3; ++c) pixels[i + c] = static_cast<uint8_t>((pixels[i + c] * alpha + 127) / 255);
    }
    return pixels;
}

Ref<Texture> ReadImage(std::string_view file) {
    int width = 0, height = 0;
    auto pixels = ReadImagePixels(file);
    if (pixels.empty() || !ReadImageSize(file, width, height)) return nullptr;
    return New<Texture>(width, height, std::move(pixels));
}

bool ReadImageSize(std::string_view file, int& width, int& height) {
    int channels;
    return stbi_info_from_memory(reinterpret_cast<const stbi_uc*>(file.data()), static_cast<int>(file.size()), &width,
                                 &height, &channels);
}

std::string WritePng(const Texture& texture) {
    auto pixels = texture.Pixels();
    for (std::size_t i = 0; i < pixels.size(); i += 4) {
        int alpha = pixels[i + 3];
        if (alpha == 0 || alpha == 255) continue;
        for (std::size_t c = 0; c < 3; ++c)
            pixels[i + c] = static_cast<uint8_t>(std::min(255, (pixels[i + c] * 255 + alpha / 2) / alpha));
    }
    stbi_write_png_compression_level = 4;
    stbi_write_force_png_filter = 1;
    int length = 0;
    auto* png =
        stbi_write_png_to_mem(pixels.data(), texture.Width() * 4, texture.Width(), texture.Height(), 4, &length);
    std::string file(reinterpret_cast<char*>(png), static_cast<std::size_t>(length));
    std::free(png);
    return file;
}

}  // namespace game
