// For tests that look at pictures: a headless game, 360 pixels wide, with a camera that shows 3.6 by 6.4 units.
#pragma once
#include "Support.h"
#include "engine/app/App.h"
#include "engine/render/Camera.h"
#include "engine/render/SpriteRenderer.h"

namespace game {

inline const Color RED = Color::FromHex(0xff0000), GREEN = Color::FromHex(0x00ff00), BLUE = Color::FromHex(0x0000ff);

class PictureTest : public GameTest {
protected:
    static constexpr float PIXELS = 100;  // They make one unit.

    void SetUp() override {
        GameTest::SetUp();
        m_app.emplace(AppOptions{.size = {360, 640}});
        m_camera = Entity::Make("Camera")->Add<Camera>();
        m_camera->SetHalfHeight(3.2f);
    }

    // The colour at a place in the world, as "#rrggbb".
    static std::string At(const Ref<Texture>& picture, Vec2 world) {
        auto x = static_cast<std::size_t>((world.x + 1.8f) * PIXELS),
             y = static_cast<std::size_t>((3.2f - world.y) * PIXELS);
        const uint8_t* p = &picture->Pixels()[(y * 360 + x) * 4];
        char text[8];
        std::snprintf(text, sizeof text, "#%02x%02x%02x", p[0], p[1], p[2]);
        return text;
    }

    std::string At(Vec2 world) { return At(m_app->Picture(), world); }

    // How much the most different squares of 8 pixels differ in the mean, from 0 to 255: an edge that lies a little
    // elsewhere counts little, a missing thing much.
    static int Difference(const Ref<Texture>& a, const Ref<Texture>& b) {
        constexpr std::size_t SIDE = 8;
        auto width = static_cast<std::size_t>(a->Width());
        std::map<std::pair<std::size_t, std::size_t>, int> sums;
        for (std::size_t i = 0; i < a->Pixels().size(); ++i) {
            int difference = std::abs(a->Pixels()[i] - b->Pixels()[i]);
            if (difference) sums[{i / 4 % width / SIDE, i / 4 / width / SIDE}] += difference;
        }
        int most = 0;
        for (auto& [square, sum] : sums) most = std::max(most, sum);
        return (most + 3 * SIDE * SIDE - 1) / (3 * SIDE * SIDE);
    }

    static Ref<Texture> Filled(int width, int height, Color color) {
        uint32_t c = color.Packed();
        std::vector<uint8_t> pixels;
        for (int i = 0; i < width * height; ++i)
            for (int shift : {0, 8, 16, 24}) pixels.push_back(static_cast<uint8_t>(c >> shift));
        return New<Texture>(width, height, std::move(pixels));
    }

    static Ref<SpriteRenderer> Show(const std::string& name, Vec2 at, Vec2 size, Color color,
                                    const Ref<Entity>& parent = nullptr) {
        auto r = Entity::Make(name, parent)->Add<SpriteRenderer>();
        r->Owner()->SetPosition(at);
        r->SetSize(size);
        r->SetTint(color);
        return r;
    }

    std::optional<App> m_app;
    Ref<Camera> m_camera;
};

}  // namespace game
