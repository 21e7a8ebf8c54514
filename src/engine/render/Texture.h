// Pictures in memory. The device draws from a copy that it brings up to date when the texture is next used.
#pragma once
#include "engine/core/Game.h"

namespace game {

class Texture : public Object {
public:
    // Pixels have four bytes with premultiplied alpha, and the top row comes first.
    using Bytes = std::vector<uint8_t>;
    Texture(int width, int height, Bytes pixels = {});
    // Has no pixels in memory until they are read back.
    static Ref<Texture> ForDrawing(int width, int height);
    // Reads its pixels when they are first needed and forgets them when the device has its copy.
    static Ref<Texture> From(int width, int height, Func<Bytes> source);
    ~Texture() override;

    int Width() const { return m_width; }

    int Height() const { return m_height; }

    const Bytes& Pixels() const;
    void GivePixels(Bytes pixels);  // Saves it from reading them. They must be those of its file.
    // Writes one region, whose rows have no padding.
    void Write(int x, int y, int width, int height, const uint8_t* pixels);
    void Resize(int width, int height);  // Keeps the pixels that still fit.

    // Set the next three before the first use.
    bool shrinks = false;  // If true, mipmaps keep it smooth when it is drawn smaller.
    bool repeats = false;  // If true, it repeats beyond its edges instead of clamping.
    std::string file;      // The path from which any thread may read its pixels. It is empty if there is none.

    // On weak devices, textures that shrink are uploaded at half their width and height.
    static void SetHalved(bool halved) { s_halved = halved; }

    static bool AreHalved() { return s_halved; }

    // The rest is for the graphics device.
    struct Dirty {                // The region that changed since the last upload.
        int top = 0, bottom = 0;  // These are rows.
        bool resized = true;
    };

    bool IsDirty() const { return m_dirty.top < m_dirty.bottom; }

    Dirty TakeDirty() { return std::exchange(m_dirty, Dirty{0, 0, false}); }

    void MarkDirty() { m_dirty = {0, m_height, true}; }

    void ForgetPixels() const;                 // Frees the pixels if they can be read again.
    uint32_t handle = 0;                       // Names the device's copy.
    bool halved = false;                       // True if the device's copy has half the size.
    void (*onEnd)(uint32_t handle) = nullptr;  // Frees the device's copy.

private:
    std::size_t ByteCount() const { return static_cast<std::size_t>(m_width) * static_cast<std::size_t>(m_height) * 4; }

    int m_width, m_height;
    mutable Bytes m_pixels;
    Func<Bytes> m_source;
    Dirty m_dirty;
    static inline bool s_halved = false;
};

}  // namespace game
