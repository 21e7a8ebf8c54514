/*
 * Keeps the device's copies of textures up to date. Get makes a handle at the first use, binds it
 * and lets Upload send what has changed, so a change in memory reaches the device when the texture
 * is next used. Handles of ended textures wait in a list until the next Get deletes them, when a
 * context must be current anyway. Bind does the same as Get for another texture unit.
 */
#include "engine/render/GlTextures.h"

#include <cstring>

#include "engine/core/Game.h"

namespace game {
namespace {

constexpr int SMALLER_COPIES = 2;  // Art is never drawn below a quarter of its size.

bool s_hasUploadedPage = false;

// Textures may end long after the last picture, even after main: their copies go when the next one is drawn.
std::vector<GLuint>& Unused() {
    // The list is never deleted, since textures that end after main still add to it.
    static auto& all = *new std::vector<GLuint>;
    return all;
}

// These let the four channels of a pixel be added at once.
using Pixel = uint8_t __attribute__((vector_size(4)));
using WidePixel = uint16_t __attribute__((vector_size(8)));

// Four channels of 255 and the 2 for rounding make 1022, which needs more than a byte. The copy
// works at any alignment.
WidePixel Widened(const uint8_t* channels) {
    Pixel pixel;
    std::memcpy(&pixel, channels, sizeof pixel);
    return __builtin_convertvector(pixel, WidePixel);
}

// Half as wide and high. A driver without a graphics card takes ten times as long for the same.
Texture::Bytes Halved(const Texture::Bytes& from, int width, int height) {
    auto w = static_cast<std::size_t>(width), halfWidth = std::max<std::size_t>(1, w / 2);
    auto halfHeight = static_cast<std::size_t>(std::max(1, height / 2));
    // With a width or height of 1 there is no neighbour, so the same pixel is counted twice
    // instead of reading past the end. An odd last column or row is dropped: 5 pixels become 2.
    std::size_t right = width > 1 ? 4 : 0, below = height > 1 ? w * 4 : 0;
    Texture::Bytes to(halfWidth * halfHeight * 4);
    for (std::size_t y = 0; y < halfHeight; ++y) {
        const uint8_t* in = &from[y * 2 * w * 4];
        uint8_t* out = &to[y * halfWidth * 4];
        for (std::size_t x = 0; x < halfWidth; ++x, in += 8, out += 4) {
            auto sum = Widened(in) + Widened(in + right) + Widened(in + below) + Widened(in + right + below);
            // Adding 2 rounds to the nearest: 1, 2, 2, 2 have the sum 7 and give 2. Premultiplied
            // colours can be averaged like this without weighing them by alpha.
            auto mean = __builtin_convertvector((sum + 2) / 4, Pixel);
            std::memcpy(out, &mean, sizeof mean);
        }
    }
    return to;
}

void SetUse(const Texture& t) {
    GLint wrap = t.repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, t.shrinks ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR);
    // The highest level must match what FillAll sends. A texture that lacks a level is incomplete
    // for OpenGL and cannot be sampled.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, t.shrinks ? SMALLER_COPIES : 0);
}

void Fill(int level, int width, int height, const Texture::Bytes& pixels) {
    // Without pixels the device only reserves the memory, and its content is undefined.
    glTexImage2D(GL_TEXTURE_2D, level, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 pixels.empty() ? nullptr : pixels.data());
}

void FillAll(Texture& t) {
    int width = t.Width(), height = t.Height();
    const auto* pixels = &t.Pixels();
    Texture::Bytes smaller;
    auto halve = [&] {
        // The source may be the last smaller copy itself. It is replaced only when the new one is
        // finished.
        smaller = Halved(*pixels, width, height);
        pixels = &smaller;
        width = std::max(1, width / 2);
        height = std::max(1, height / 2);
    };
    // A halved page 1024 pixels wide is sent as 512, followed by copies of 256 and 128.
    if (t.halved) halve();
    Fill(0, width, height, *pixels);
    for (int level = 1; t.shrinks && level <= SMALLER_COPIES; ++level) {
        halve();
        Fill(level, width, height, *pixels);
    }
}

void Upload(Texture& t) {
    // The exchange notes the current setting in the texture. If it differs from the one at the
    // last upload, the page has to be sent again in its other size.
    if (t.shrinks && std::exchange(t.halved, Texture::AreHalved()) != Texture::AreHalved()) t.MarkDirty();
    if (!t.IsDirty()) return;
    auto dirty = t.TakeDirty();
    if (dirty.resized) SetUse(t);
    s_hasUploadedPage |= t.shrinks;
    // The smaller copies are made from the whole picture, so a shrinking texture is sent in full
    // even if few rows changed. Others send just the rows from top up to, but without, bottom.
    if (dirty.resized || t.shrinks) {
        FillAll(t);
    } else {
        auto first = static_cast<std::size_t>(dirty.top) * static_cast<std::size_t>(t.Width()) * 4;
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, dirty.top, t.Width(), dirty.bottom - dirty.top, GL_RGBA, GL_UNSIGNED_BYTE,
                        &t.Pixels()[first]);
    }
    t.ForgetPixels();
}
}  // namespace

bool GlTextures::TakeUploadedPage() { return std::exchange(s_hasUploadedPage, false); }

GLuint GlTextures::Get(const Ref<Texture>& texture) {
    if (auto& unused = Unused(); !unused.empty()) {
        glDeleteTextures(static_cast<GLsizei>(unused.size()), unused.data());
        unused.clear();
    }
    if (!texture) {
        static GLuint s_white = [] {
            GLuint handle;
            uint32_t white = ~0u;
            glGenTextures(1, &handle);
            glBindTexture(GL_TEXTURE_2D, handle);
            // The default filter expects smaller copies. With a single level the texture would be
            // incomplete and not read as white.
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
            glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &white);
            return handle;
        }();
        glBindTexture(GL_TEXTURE_2D, s_white);
        return s_white;
    }
    if (!texture->handle) {
        glGenTextures(1, &texture->handle);
        texture->onEnd = [](uint32_t handle) { Unused().push_back(handle); };
    }
    // The calls in Upload act on the bound texture, so this must come first.
    glBindTexture(GL_TEXTURE_2D, texture->handle);
    Upload(*texture);
    return texture->handle;
}

void GlTextures::Bind(int unit, const Ref<Texture>& texture) {
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    Get(texture);
    // The painter binds its picture without choosing a unit and relies on unit 0 being active.
    glActiveTexture(GL_TEXTURE0);
}

}  // namespace game
