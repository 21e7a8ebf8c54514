// Pictures in memory. The device draws from a copy that it brings up to date when the texture is next used.
#pragma once
#include "engine/core/Game.h"

namespace game {

class Texture : public Object {
public:
    // Four bytes a pixel, colour premultiplied by alpha, top row first.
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
    void Write(int x, int y, int width, int height, const uint8_t* pixels);  // one part, rows packed
    void Resize(int width, int height);                                      // keeps what fits

    // How it is drawn; set before the first use.
    bool shrinks = false;  // smaller than it is: smaller copies keep it smooth
    bool repeats = false;  // beyond its edges, instead of holding the last pixel

    // For weak devices: what shrinks is drawn from half its width and height, in a quarter of the memory.
    static void SetHalved(bool halved) { s_halved = halved; }

    static bool AreHalved() { return s_halved; }

    // For the device.
    struct Dirty {                // what changed since it last asked
        int top = 0, bottom = 0;  // rows
        bool resized = true;
    };

    bool IsDirty() const { return m_dirty.top < m_dirty.bottom; }

    Dirty TakeDirty() { return std::exchange(m_dirty, Dirty{0, 0, false}); }

    void MarkDirty() { m_dirty = {0, m_height, true}; }

    void ForgetPixels() const;                 // those that can be read again
    uint32_t handle = 0;                       // the device's copy
    bool halved = false;                       // so is the copy
    void (*onEnd)(uint32_t handle) = nullptr;  // gives the copy back

private:
    std::size_t ByteCount() const { return static_cast<std::size_t>(m_width) * static_cast<std::size_t>(m_height) * 4; }

    int m_width, m_height;
    mutable Bytes m_pixels;
    Func<Bytes> m_source;
    Dirty m_dirty;
    static inline bool s_halved = false;
};

}  // namespace game
