/*
 * Draws a four-coloured flag in a headless game and reads single pixels back to check how sprites
 * are placed, filled, sliced and tiled. The tests change the renderer's settings, then call
 * Corners or Look, which takes a fresh picture and turns the colours at given world places into
 * letters. The expected strings therefore read like small maps of the screen.
 */
#include "Pictures.h"

namespace game {
namespace {

// Four squares of 20 pixels: red and green above, blue and white below.
Ref<Sprite> Flag() {
    auto t = New<Texture>(40, 40);
    auto put = [&](int x, int y, uint32_t color) {
        std::vector<uint32_t> square(400, color);
        t->Write(x, y, 20, 20, reinterpret_cast<const uint8_t*>(square.data()));
    };
    put(0, 0, 0xFF0000FF);
    put(20, 0, 0xFF00FF00);
    put(0, 20, 0xFFFF0000);
    put(20, 20, 0xFFFFFFFF);
    auto sprite = Sprite::Of(t, "flag");
    sprite->pixelsPerUnit = 40;
    return sprite;
}

class SpriteTest : public PictureTest {
protected:
    Ref<SpriteRenderer> Flag(Vec2 size = {2, 2}) {
        auto r = Show("Flag", {}, size, {});
        // The qualifier is needed: inside the class the plain name finds this method, not the
        // function that makes the sprite.
        r->SetSprite(game::Flag());
        return r;
    }

    // Red, green, blue, white: as letters; a dot where nothing is drawn.
    std::string Look(std::initializer_list<Vec2> places) {
        static const std::map<std::string, char> LETTERS{
            {"#ff0000", 'r'}, {"#00ff00", 'g'}, {"#0000ff", 'b'}, {"#ffffff", 'w'}, {"#000000", '.'}};
        auto picture = m_app->Picture();
        std::string seen;
        for (auto at : places) {
            auto letter = LETTERS.find(At(picture, at));
            seen += letter == LETTERS.end() ? '?' : letter->second;
        }
        return seen;
    }

    // The order is upper left, upper right, lower left, lower right.
    std::string Corners(float by = 0.5f) { return Look({{-by, by}, {by, by}, {-by, -by}, {by, -by}}); }
};

TEST_F(SpriteTest, StandsUprightTurnsFlipsAndScales) {
    auto flag = Flag();
    EXPECT_EQ(Corners(), "rgbw");
    flag->SetFlip(true, false);
    EXPECT_EQ(Corners(), "grwb");
    flag->SetFlip(false, true);
    EXPECT_EQ(Corners(), "bwrg");
    flag->SetFlip(false, false);
    flag->Owner()->SetAngle(90);
    // A positive angle turns anticlockwise, so green moves from the upper right to the upper left.
    EXPECT_EQ(Corners(), "gwrb");
    flag->Owner()->SetAngle(0);
    // The negative width mirrors the flag, and the half scale shrinks it from 2 units to 1, so
    // 0.25 still hits it and 0.75 misses.
    flag->Owner()->SetLocalScale({-0.5f, 0.5f});
    EXPECT_EQ(Corners(0.25f), "grwb");
    EXPECT_EQ(Corners(0.75f), "....");
}

TEST_F(SpriteTest, FillsGrowFromTheirSide) {
    auto flag = Flag();
    auto& shape = flag->Shape();
    shape.mode = SpriteMode::Filled;

    struct Case {
        FillWay fill;
        FillFrom from;
        bool clockwise;
        float amount;
        const char* seen;
    };

    // For Radial90 the amount 0.4 sweeps 36 of 90 degrees around the lower left corner. Clockwise
    // it starts at the left edge: red lies about 18 degrees from there and is shown, while blue
    // and green lie at 45 and stay hidden.
    for (auto& c : std::initializer_list<Case>{{FillWay::Straight, FillFrom::Left, true, 0.5f, "r.b."},
                                               {FillWay::Straight, FillFrom::Right, true, 0.5f, ".g.w"},
                                               {FillWay::Straight, FillFrom::Bottom, true, 0.5f, "..bw"},
                                               {FillWay::Straight, FillFrom::Top, true, 0.5f, "rg.."},
                                               {FillWay::Radial360, FillFrom::Top, true, 0.25f, ".g.."},
                                               {FillWay::Radial360, FillFrom::Top, true, 0.75f, ".gbw"},
                                               {FillWay::Radial360, FillFrom::Top, false, 0.5f, "r.b."},
                                               {FillWay::Radial360, FillFrom::Left, true, 0.25f, "r..."},
                                               {FillWay::Radial180, FillFrom::Bottom, true, 0.5f, "r.b."},
                                               {FillWay::Radial180, FillFrom::Bottom, false, 0.5f, ".g.w"},
                                               {FillWay::Radial90, FillFrom::BottomLeft, true, 0.4f, "r..."},
                                               {FillWay::Radial90, FillFrom::BottomLeft, false, 0.4f, "...w"},
                                               {FillWay::Radial360, FillFrom::Top, true, 1, "rgbw"},
                                               {FillWay::Radial360, FillFrom::Top, true, 0, "...."}}) {
        shape.fill = c.fill;
        shape.from = c.from;
        shape.clockwise = c.clockwise;
        shape.amount = c.amount;
        EXPECT_EQ(Corners(), c.seen) << ToString(c.fill) << " " << ToString(c.from) << " " << c.amount;
    }
}

TEST_F(SpriteTest, BordersKeepTheirSizeAndTilesRepeat) {
    auto flag = Flag({3, 1});
    auto sprite = flag->GetSprite();
    flag->Shape().mode = SpriteMode::Sliced;
    // The left half of the picture keeps its width, and so does a quarter at the right.
    sprite->border = {{20, 0}, {10, 0}};
    // At 40 pixels a unit the left border is 0.5 wide and ends at -1.0. The stretched middle comes
    // from pixels 20 to 30, so -0.6 is green, where a plain stretch would give red.
    EXPECT_EQ(Look({{-1.45f, 0.2f}, {-1.05f, 0.2f}, {-0.6f, 0.2f}, {1.45f, 0.2f}, {-1.45f, -0.2f}}), "rrggb");
    flag->SetSize({0.5f, 1});  // It is narrower than its borders, so they share it.
    // The borders want 0.75 but have 0.5, so each shrinks to two thirds. The left one ends at
    // about 0.08, between the red at 0.04 and the green at 0.12.
    EXPECT_EQ(Look({{-0.2f, 0.2f}, {0.04f, 0.2f}, {0.12f, 0.2f}, {0.3f, 0.2f}}), "rrg.");
    flag->SetSize({2.5f, 1});
    sprite->border = {};
    flag->Shape().mode = SpriteMode::Tiled;
    // Tiles one unit wide start at the left edge, -1.25, so the colour changes each half unit and
    // the last tile is cut in half.
    EXPECT_EQ(Look({{-1.0f, 0.2f}, {-0.5f, 0.2f}, {0, 0.2f}, {0.5f, 0.2f}, {1, 0.2f}, {1, -0.2f}}), "rgrgrb");
}

}  // namespace
}  // namespace game
