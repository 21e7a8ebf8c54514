/*
 * Lays masks over a red sheet larger than the screen and reads how much red is left at chosen
 * places, one digit for each. The sheet is a child of the innermost mask, so the digits show the
 * combined effect of that mask and those above it.
 */
#include "Pictures.h"
#include "engine/render/Mask.h"

namespace game {
namespace {

class MaskTest : public PictureTest {
protected:
    // An object with a red child that fills the screen.
    static Ref<Mask> MaskAt(Vec2 at, Vec2 size, const Ref<Entity>& parent = nullptr) {
        auto e = Entity::Make("Mask", parent);
        e->SetPosition(at);
        auto mask = e->Add<Mask>();
        mask->SetSize(size);
        return mask;
    }

    static void Fill(const Ref<Mask>& mask) { Show("Fill", {}, {4, 7}, RED, mask->Owner()); }

    // How red each place is, from 0 to 9.
    std::string Red(std::initializer_list<Vec2> places) {
        auto picture = m_app->Picture();
        std::string seen;
        // Whole numbers round down, so 0xff gives 9 and half of the red gives 4.
        for (auto at : places) seen += std::to_string(std::stoi(At(picture, at).substr(1, 2), nullptr, 16) * 9 / 255);
        return seen;
    }
};

TEST_F(MaskTest, AreasClipWhatLiesBelowThemAndNarrowEachOther) {
    auto outer = MaskAt({0, 0}, {2, 2});
    auto inner = MaskAt({1, 0}, {2, 1}, outer->Owner());
    Fill(inner);
    std::initializer_list<Vec2> places{{0.1f, 0}, {0.9f, 0}, {1.1f, 0}, {0.5f, 0.4f}, {0.5f, 0.6f}, {-0.1f, 0}};
    // The outer area spans -1 to 1 and the inner one 0 to 2, so red is left between 0 and 1, and
    // up to 0.5 above and below.
    EXPECT_EQ(Red(places), "990900");
    outer->Owner()->SetAngle(45);  // Its corners reach farther, and the inner one turns with it.
    inner->Owner()->SetPositionAndAngle({1, 0}, 0);
    // A corner now lies 1.41 out on the axis. At (1.2, 0.4) the sum of 1.6 exceeds that, so the
    // place is outside.
    EXPECT_EQ(Red({{0.1f, 0}, {1.3f, 0}, {1.5f, 0}, {0.1f, 0.45f}, {1.2f, 0.4f}}), "99090");
    inner->SetEnabled(false);
    EXPECT_EQ(Red({{-1.3f, 0}, {-1.5f, 0}, {0, 1.3f}, {1, 1}}), "9090");
    EXPECT_TRUE(outer->Contains({-1.3f, 0}));
    EXPECT_FALSE(outer->Contains({1, 1}));
}

TEST_F(MaskTest, InvertedOnesShowTheRest) {
    auto outer = MaskAt({0, 0}, {2, 2});
    auto hole = MaskAt({0, 0}, {1, 1}, outer->Owner());
    hole->SetInverted(true);
    Fill(hole);
    EXPECT_EQ(Red({{0, 0}, {0.4f, 0}, {0.6f, 0}, {0.9f, 0.9f}, {1.1f, 0}}), "00990");
    outer->SetInverted(true);
    // Red now has to lie outside both squares, so the ring between 0.5 and 1 goes dark.
    EXPECT_EQ(Red({{0, 0}, {0.6f, 0}, {1.1f, 0}, {1.7f, 3}}), "0099");
}

TEST_F(MaskTest, SoftEdgesFadeInwards) {
    auto mask = MaskAt({0, 0}, {2, 2});
    mask->SetSoft(0.5f);
    Fill(mask);
    // The fade runs from 0.5 to the edge at 1, so 0.75 is halfway and gives 4.
    EXPECT_EQ(Red({{0, 0}, {0.45f, 0}, {0.75f, 0}, {0.99f, 0}, {1.05f, 0}, {0, -0.75f}}), "994004");
}

TEST_F(MaskTest, PicturesOfAnyShapeMask) {
    // A triangle below the diagonal.
    auto t = New<Texture>(64, 64);
    std::vector<uint8_t> white(64 * 4, 255);
    // Row y, counted from the top, gets y + 1 white pixels from the left, which fills the lower
    // left half and leaves the rest transparent.
    for (int y = 0; y < 64; ++y) t->Write(0, y, y + 1, 1, white.data());
    auto e = Entity::Make("Portrait");
    auto shape = e->Add<SpriteRenderer>();
    shape->SetSprite(Sprite::Of(t));
    shape->SetSize({2, 2});
    shape->SetTint(GREEN);
    auto mask = e->Add<Mask>();
    mask->SetShape(Mask::Shape::Picture);
    mask->SetShowsPicture(false);
    Fill(mask);
    EXPECT_EQ(Red({{-0.9f, 0.7f}, {0.5f, -0.6f}, {0.5f, 0.6f}, {-1.1f, -0.9f}}), "9900");
    EXPECT_EQ(At({0.5f, 0.6f}), "#000000");
    e->SetAngle(180);
    EXPECT_EQ(Red({{-0.9f, 0.7f}, {0.5f, -0.6f}, {0.5f, 0.6f}, {-0.4f, 0.6f}}), "0099");
}

}  // namespace
}  // namespace game
