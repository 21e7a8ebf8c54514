#include "framework/runtime/TextureExtensions.h"

#include "engine/core/Game.h"
#include "engine/render/Texture.h"

namespace game::runtime {
namespace {

struct Sampler {  // It mixes the four nearest pixels.
    const Texture& texture;
    const Texture::Bytes& pixels = texture.Pixels();

    struct Along {
        int first, second;
        float part;  // The share of the second one.
    };

    static Along Find(float u, int length) {
        float at = Clamp(u * static_cast<float>(length) - 0.5f, 0.0f, static_cast<float>(length - 1));
        int first = static_cast<int>(at);
        return {first, std::min(first + 1, length - 1), at - static_cast<float>(first)};
    }

    float Byte(int x, int y, int channel) const {
        return pixels[static_cast<std::size_t>((y * texture.Width() + x) * 4 + channel)];
    }

    void Read(Vec2 uv, Texture::Bytes& to) const {
        Along x = Find(uv.x, texture.Width()), y = Find(uv.y, texture.Height());
        for (int c = 0; c < 4; ++c) {
            float upper = Lerp(Byte(x.first, y.first, c), Byte(x.second, y.first, c), x.part);
            float lower = Lerp(Byte(x.first, y.second, c), Byte(x.second, y.second, c), x.part);
            to.push_back(static_cast<uint8_t>(std::lround(Lerp(upper, lower, y.part))));
        }
    }
};
}  // namespace

Ref<Texture> TextureExtensions::CropToSquareAndResample(const Ref<Texture>& texture, int size) {
    Vec2 whole(static_cast<float>(texture->Width()), static_cast<float>(texture->Height()));
    Vec2 extent = Vec2(1, 1) * std::min(whole.x, whole.y);
    extent = {extent.x / whole.x, extent.y / whole.y};
    Vec2 start = (Vec2(1, 1) - extent) / 2;
    Sampler source{*texture};
    Texture::Bytes pixels;
    for (int i = 0; i < size; ++i)
        for (int j = 0; j < size; ++j)
            source.Read(start + extent * Vec2(static_cast<float>(j), static_cast<float>(i)) / static_cast<float>(size),
                        pixels);
    return New<Texture>(size, size, std::move(pixels));
}

}  // namespace game::runtime
