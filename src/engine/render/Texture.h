// Pictures in memory. The device draws from a copy that it brings up to date when the texture is next used.
#pragma once
#include "engine/core/Game.h"

namespace game {

class Texture : public Object {
public:
    // Four bytes a pixel, colour premultiplied by alpha, top row first.
    Texture(int width, int height, std::vector<uint8_t> pixels = {});
    static Ref<Texture> ForDrawing(int width, int height);  // has no pixels in memory until they are read back
    int Width() const { return m_width; }
    int Height() const { return m_height; }
    const std::vector<uint8_t>& Pixels() const { return m_pixels; }
    void Write(int x, int y, int width, int height, const uint8_t* pixels);  // one part, rows packed
    void Resize(int width, int height);                                      // keeps what fits

    bool shrinks = false;  // drawn smaller than it is: set before the first use, as the next one
    bool repeats = false;  // beyond its edges, instead of holding the last pixel

    // For the device: what changed since it last asked.
    struct Dirty {
        int top = 0, bottom = 0;  // rows
        bool resized = true;
    };
    bool IsDirty() const { return m_dirty.top < m_dirty.bottom; }
    Dirty TakeDirty() { return std::exchange(m_dirty, Dirty{0, 0, false}); }
    uint32_t handle = 0;                       // the device's copy
    void (*onEnd)(uint32_t handle) = nullptr;  // gives the copy back
    ~Texture() override {
        if (handle && onEnd) onEnd(handle);
    }

private:
    int m_width, m_height;
    std::vector<uint8_t> m_pixels;
    Dirty m_dirty;
};

}  // namespace game
