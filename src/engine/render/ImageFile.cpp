/*
 * Turns PNG and JPEG files into pixels premultiplied by alpha, and such pixels back into files.
 * Reading first checks the size that the header claims and only then takes memory for the pixels.
 * A file without the PNG signature is treated as JPEG. Files that cannot be read give an empty
 * result or null, whereas a failure to write a JPEG throws.
 */
#include "engine/render/ImageFile.h"

#include <png.h>
#include <turbojpeg.h>
#include <zlib.h>

#include <cstdlib>

#include "engine/core/Game.h"

// stb's own packer takes most of the time of a picture.
static unsigned char* Pack(unsigned char* data, int length, int* packedLength, int quality) {
    // This is the most that zlib can need for the length, so the buffer cannot be too small.
    // compress2 then lowers size to what was used.
    uLongf size = compressBound(static_cast<uLong>(length));
    // It must come from malloc, since stb releases it with free.
    auto* packed = static_cast<unsigned char*>(std::malloc(size));
    if (packed) compress2(packed, &size, data, static_cast<uLong>(length), quality);
    *packedLength = static_cast<int>(size);
    return packed;
}

#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
// It has to be defined before stb is included, which otherwise uses its own packer.
#define STBIW_ZLIB_COMPRESS Pack
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wunused-function"
#pragma clang diagnostic ignored "-Wmissing-field-initializers"
#include <stb/stb_image_write.h>
#pragma clang diagnostic pop

namespace game {
namespace {

// Pictures also come from outside, and a small file may claim a size that would fill the memory.
constexpr int64_t MOST_PIXELS = 4096 * 4096;
constexpr int LONGEST_SIDE = 8192;  // Every graphics device takes this.

const unsigned char* BytesOf(std::string_view file) { return reinterpret_cast<const unsigned char*>(file.data()); }

bool IsPng(std::string_view file) { return file.starts_with("\x89PNG"); }

bool DecodePng(std::string_view file, Texture::Bytes& pixels) {
    png_image image{.version = PNG_IMAGE_VERSION};
    if (!png_image_begin_read_from_memory(&image, file.data(), file.size())) return false;
    image.format = PNG_FORMAT_RGBA;
    // The size in bytes depends on the format, which is therefore set first. It must equal that of
    // the buffer, so that libpng does not write past its end.
    bool isRead =
        PNG_IMAGE_SIZE(image) == pixels.size() && png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr);
    // If the sizes differ, the reading never finishes and libpng's memory is still held. After a
    // finished reading this does nothing.
    png_image_free(&image);
    return isRead;
}

// Owns a TurboJPEG handle and ends it on every way out of a function. It cannot be copied, as the
// handle would then be destroyed twice.
struct Jpeg {
    explicit Jpeg(tjhandle handle) : handle(handle) {}

    ~Jpeg() { tjDestroy(handle); }

    Jpeg(const Jpeg&) = delete;

    tjhandle handle;
};

// Printers' colours are stored as what is left of the light.
void MixPrintColours(Texture::Bytes& pixels) {
    for (std::size_t i = 0; i < pixels.size(); i += 4) {
        // The fourth channel holds black, where 255 means no ink. It becomes an opaque alpha, and
        // the colours are darkened by it: 200 with a black of 128 gives 100.
        int black = std::exchange(pixels[i + 3], 255);
        for (std::size_t c = 0; c < 3; ++c) pixels[i + c] = static_cast<uint8_t>(pixels[i + c] * black / 255);
    }
}

// A progressive picture is a series of scans, each of which passes over all pixels. Honest files have about ten.
bool HasTooManyScans(std::string_view file) {
    constexpr int MOST_SCANS = 50;
    int scans = 0;
    // Counts the marker that begins a scan. The step by one moves past the marker just found, or
    // the search would find it forever.
    for (std::size_t at = 0; (at = file.find("\xff\xda", at)) != file.npos; ++at) ++scans;
    return scans > MOST_SCANS;
}

bool DecodeJpeg(std::string_view file, Texture::Bytes& pixels) {
    Jpeg jpeg(tjInitDecompress());
    int width, height, sampling, colours;
    // The scans are counted before decoding, since the decoding is what would take long. The
    // header gives the same size here as in ReadImageSize, from which the buffer was made.
    if (HasTooManyScans(file) ||
        tjDecompressHeader3(jpeg.handle, BytesOf(file), file.size(), &width, &height, &sampling, &colours) != 0)
        return false;
    // Such files are decoded to four print colours, which also take 4 bytes per pixel and so fit
    // the same buffer.
    bool isForPrint = colours == TJCS_CMYK || colours == TJCS_YCCK;
    // A warning means that a part of the picture is missing. The rest is shown, as browsers do.
    if (tjDecompress2(jpeg.handle, BytesOf(file), file.size(), pixels.data(), width, 0, height,
                      isForPrint ? TJPF_CMYK : TJPF_RGBA, 0) != 0 &&
        tjGetErrorCode(jpeg.handle) != TJERR_WARNING)
        return false;
    if (isForPrint) MixPrintColours(pixels);
    return true;
}

}  // namespace

Texture::Bytes ReadImagePixels(std::string_view file) {
    int width, height;
    if (!ReadImageSize(file, width, height)) return {};
    Texture::Bytes pixels(static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 4);
    if (!(IsPng(file) ? DecodePng(file, pixels) : DecodeJpeg(file, pixels))) return {};
    for (std::size_t i = 0; i < pixels.size(); i += 4) {
        int alpha = pixels[i + 3];
        if (alpha == 255) continue;
        // Adding 127 rounds to the nearest: 201 at an alpha of 128 is 100.89 and gives 101. Opaque
        // pixels would not change and are skipped above.
        for (std::size_t c = 0; c < 3; ++c) pixels[i + c] = static_cast<uint8_t>((pixels[i + c] * alpha + 127) / 255);
    }
    return pixels;
}

Ref<Texture> ReadImage(std::string_view file) {
    int width, height;
    auto pixels = ReadImagePixels(file);
    if (pixels.empty() || !ReadImageSize(file, width, height)) return nullptr;
    return New<Texture>(width, height, std::move(pixels));
}

bool ReadImageSize(std::string_view file, int& width, int& height) {
    constexpr std::size_t PNG_WIDTH_AT = 16, PNG_HEIGHT_AT = 20, PNG_SIZE_END = 24;
    // Zero counts as no size, so a JPEG whose header cannot be read is refused at the end.
    width = height = 0;
    if (IsPng(file)) {
        if (file.size() < PNG_SIZE_END) return false;
        // PNG stores the width and height as four bytes each, highest first, at fixed places. One
        // too large for an int turns negative and is refused below.
        width = static_cast<int>(png_get_uint_32(BytesOf(file) + PNG_WIDTH_AT));
        height = static_cast<int>(png_get_uint_32(BytesOf(file) + PNG_HEIGHT_AT));
    } else {
        int sampling, colours;
        Jpeg jpeg(tjInitDecompress());
        tjDecompressHeader3(jpeg.handle, BytesOf(file), file.size(), &width, &height, &sampling, &colours);
    }
    // Both limits apply: 8192 by 2048 is just allowed, 8192 by 2049 has too many pixels, and 8193
    // by 1 is too long.
    return std::min(width, height) > 0 && std::max(width, height) <= LONGEST_SIDE &&
           int64_t(width) * height <= MOST_PIXELS;
}

std::string WritePng(const Texture& texture) {
    // This is a copy, so the texture keeps its premultiplied pixels.
    auto pixels = texture.Pixels();
    for (std::size_t i = 0; i < pixels.size(); i += 4) {
        int alpha = pixels[i + 3];
        // PNG stores colours that are not multiplied by alpha, so they are divided here. An alpha
        // of 0 cannot divide, and 255 changes nothing.
        if (alpha == 0 || alpha == 255) continue;
        for (std::size_t c = 0; c < 3; ++c)
            pixels[i + c] = static_cast<uint8_t>(std::min(255, (pixels[i + c] * 255 + alpha / 2) / alpha));
    }
    stbi_write_png_compression_level = 4;
    // With a fixed filter stb does not try out all five on each row.
    stbi_write_force_png_filter = 1;
    int length = 0;
    auto* png =
        stbi_write_png_to_mem(pixels.data(), texture.Width() * 4, texture.Width(), texture.Height(), 4, &length);
    std::string file(reinterpret_cast<char*>(png), static_cast<std::size_t>(length));
    std::free(png);
    return file;
}

std::string WriteJpeg(const Texture& texture, int quality) {
    Jpeg jpeg(tjInitCompress());
    // A null buffer makes TurboJPEG allocate one itself, which is why tjFree releases it.
    unsigned char* bytes = nullptr;
    unsigned long length = 0;
    // JPEG has no alpha. Premultiplied pixels come out as if drawn on black.
    int result = tjCompress2(jpeg.handle, texture.Pixels().data(), texture.Width(), 0, texture.Height(), TJPF_RGBA,
                             &bytes, &length, TJSAMP_444, std::clamp(quality, 1, 100), 0);
    // The bytes are copied and released before the result is checked, so nothing is left behind
    // when this throws.
    std::string file(reinterpret_cast<char*>(bytes), result == 0 ? length : 0);
    tjFree(bytes);
    if (result != 0) throw Error(std::string("a picture cannot be written as JPEG: ") + tjGetErrorStr2(jpeg.handle));
    return file;
}

}  // namespace game
