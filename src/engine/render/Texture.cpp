#include "engine/render/Texture.h"

#include <cstring>

namespace game {

Texture::Texture(int width, int height, Bytes pixels)
    : m_width(width), m_height(height), m_pixels(std::move(pixels)), m_dirty{0, height, true} {
    if (width <= 0 || height <= 0) throw ArgumentError("a texture needs a size");
    m_pixels.resize(ByteCount());
}

Texture::~Texture() {
    if (handle && onEnd) onEnd(handle);
}

Ref<Texture> Texture::ForDrawing(int width, int height) {
    auto texture = New<Texture>(1, 1);
    texture->m_pixels = {};
    texture->m_width = width;
    texture->m_height = height;
    texture->MarkDirty();
    return texture;
}

Ref<Texture> Texture::From(int width, int height, Func<Bytes> source) {
    auto texture = ForDrawing(width, height);
    texture->m_source = std::move(source);
    return texture;
}

const Texture::Bytes& Texture::Pixels() const {
    if (m_pixels.empty() && m_source) {
        m_pixels = m_source();
        m_pixels.resize(ByteCount());
    }
    return m_pixels;
}

void Texture::GivePixels(Bytes pixels) {
    if (m_pixels.empty() && pixels.size() == ByteCount()) m_pixels = std::move(pixels);
}

void Texture::ForgetPixels() const {
    if (m_source) m_pixels = {};
}

void Texture::Write(int x, int y, int width, int height, const uint8_t* pixels) {
    if (x < 0 || y < 0 || width <= 0 || height <= 0 || x + width > m_width || y + height > m_height)
        throw ArgumentError("pixels were written outside a texture");
    Pixels();
    m_source = {};
    m_pixels.resize(ByteCount());
    auto row = static_cast<std::size_t>(width) * 4;
    for (int i = 0; i < height; ++i) {
        auto to =
            (static_cast<std::size_t>(y + i) * static_cast<std::size_t>(m_width) + static_cast<std::size_t>(x)) * 4;
        std::memcpy(&m_pixels[to], pixels + static_cast<std::size_t>(i) * row, row);
    }
    m_dirty.top = m_dirty.top == m_dirty.bottom ? y : std::min(m_dirty.top, y);
    m_dirty.bottom = std::max(m_dirty.bottom, y + height);
}

void Texture::Resize(int width, int height) {
    Texture resized(width, height);
    int w = std::min(width, m_width), h = std::min(height, m_height);
    if (!Pixels().empty())
        for (int i = 0; i < h; ++i)
            resized.Write(0, i, w, 1, &m_pixels[static_cast<std::size_t>(i) * static_cast<std::size_t>(m_width) * 4]);
    m_source = {};
    m_width = width;
    m_height = height;
    m_pixels.swap(resized.m_pixels);
    MarkDirty();
}

}  // namespace game
