/*
 * Builds small scenes, mostly of unit squares, draws them and compares the colours at chosen
 * places as hex text. The squares overlap in the middle of the screen, so the colour there tells
 * which one won or how they blended. Tests go on changing the same scene, so an expectation
 * depends on the changes above it. Content folders and texture halving are shared by the whole
 * program, and the tests that change them put them back.
 */
#include <filesystem>
#include <fstream>

#include "Pictures.h"
#include "engine/render/Drawing.h"
#include "engine/render/Mesh.h"
#include "engine/render/OutlineRenderer.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"

namespace game {
namespace {

const Color GREY = Color::FromHex(0x808080);

class DrawingTest : public PictureTest {
protected:
    static Ref<SpriteRenderer> Square(Color color, const Ref<Entity>& parent = nullptr) {
        return Show(color.Text(), {}, {1, 1}, color, parent);
    }

    std::string Middle() { return At({}); }
};

TEST_F(DrawingTest, LayersThenOrdersThenTheTreeDecide) {
    auto red = Square(RED), green = Square(GREEN), blue = Square(BLUE);
    // With equal layers and orders, the later sibling lies on top, and blue was made last.
    EXPECT_EQ(Middle(), "#0000ff");
    blue->Owner()->SetFirstSibling();
    EXPECT_EQ(Middle(), "#00ff00");
    red->SetOrder(1);
    EXPECT_EQ(Middle(), "#ff0000");
    green->SetSortingLayer(Layers::FindSorting("Popup"));
    EXPECT_EQ(Middle(), "#00ff00");

    auto group = Entity::Make("Group")->Add<SortingGroup>();
    green->Owner()->SetParent(group->Owner());
    EXPECT_EQ(Middle(), "#ff0000");  // Within the group, the layer does not matter to the others.
    group->SetOrder(2);
    EXPECT_EQ(Middle(), "#00ff00");
    group->SetEnabled(false);
    green->SetSortingLayer(0);
    EXPECT_EQ(Middle(), "#ff0000");
    auto fade = group->Owner()->Add<FadeGroup>();
    fade->SetAlpha(0.5f);
    green->SetOrder(3);
    EXPECT_EQ(Middle(), "#7f8000");
    DestroyNow(red->Owner());
    EXPECT_EQ(Middle(), "#00807f");
}

TEST_F(DrawingTest, CamerasDrawOverEachOtherOnlyTheirLayers) {
    auto red = Square(RED), veil = Square(Color(0, 0, 0, 0.5f));
    int highlight = Layers::Find("Highlight");
    auto second = Entity::Make("Second")->Add<Camera>();
    second->SetHalfHeight(m_camera->HalfHeight());
    second->SetDepth(5);
    second->SetMask({1u << highlight});
    m_camera->SetMask({~(1u << highlight)});
    EXPECT_EQ(Middle(), "#7f0000");
    red->Owner()->SetLayer(highlight);
    EXPECT_EQ(Middle(), "#ff0000");
    // At still counts in the first camera's units. The second camera now has the square 3 units
    // left of its centre, beyond the edge of the screen. Once its view is twice as wide, those 3
    // units look like 1.5.
    second->Owner()->SetPosition({3, 0});
    EXPECT_EQ(Middle(), "#000000");
    second->SetLeastWidth(7.2f);  // The screen is narrow, so twice the width takes twice the height.
    EXPECT_EQ(At({-1.5f, 0}), "#ff0000");
    EXPECT_NEAR(second->ViewSize().y, 12.8f, 0.001f);
}

TEST_F(DrawingTest, ColoursAddMultiplyAndRecolour) {
    auto under = Square(GREY), over = Square(RED);
    auto material = New<Material>();
    over->SetMaterial(material);
    // Adding holds red at 0xff, since 0x80 + 0xff goes past it. Multiplying grey by grey gives 128
    // * 128 / 255 = 64, or 0x40.
    material->blend = Blend::Add;
    EXPECT_EQ(Middle(), "#ff8080");
    over->SetTint(RED.WithAlpha(0.5f));
    EXPECT_EQ(Middle(), "#ff8080");
    material->blend = Blend::Multiply;
    over->SetTint(GREY);
    EXPECT_EQ(Middle(), "#404040");
    DestroyNow(over->Owner());

    under->SetSprite(Sprite::Of(Filled(4, 4, GREY)));
    under->SetTint(RED);
    under->SetDark(BLUE);  // Grey is the middle between the two.
    EXPECT_EQ(Middle(), "#80007f");
}

TEST_F(DrawingTest, MaterialsGiveShadersTheirValues) {
    // The parent of this folder becomes the content folder, because a shader is found by its bare
    // name inside "shaders".
    auto folder = std::filesystem::path(testing::TempDir()) / "shaders";
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "probe.glsl") << R"(
uniform float _red, _everywhere;
uniform vec2 _greens[2];
uniform vec4 _tint;
uniform sampler2D _blue;
vec4 Shade() { return vec4(_red + _everywhere, _greens[1].y, texture(_blue, vec2(0.5)).b, 1.0) * _tint; }
)";
    std::ofstream(folder / "moved.glsl") << R"(
uniform float _everywhere;
#ifdef VERTEX
vec2 Place() { return at + vec2(0.0, 2.0 * _everywhere); }
#else
vec4 Shade() { return vec4(step(0.3, spot), _everywhere, 1.0); }
#endif
)";
    std::ofstream(folder / "broken.glsl") << "vec4 Shade() { return nothing; }";
    auto folders = Content::Folders();
    Content::SetFolders({testing::TempDir()});
    auto shared = New<Material>();
    shared->shader = "probe";
    shared->values.floats["_red"] = 0.2f;
    // The four numbers fill two vec2, so the last one is _greens[1].y, and 0.4 * 255 = 102 is
    // 0x66.
    shared->values.vectors["_greens"] = {0, 0, 0, 0.4f};
    shared->values.colors["_tint"] = Color();
    auto left = Square(RED), right = Square(RED);
    left->Owner()->SetPosition({-1, 0});
    left->SetMaterial(shared);
    right->SetMaterial(shared);
    // Overrides belong to one renderer: left gets a red of 1, while right keeps the shared 0.2, or
    // 0x33.
    left->Overrides().floats["_red"] = 1;
    left->Overrides().textures["_blue"] = Filled(1, 1, GREY);
    EXPECT_EQ(At({-1, 0}), "#ff6680");
    EXPECT_EQ(Middle(), "#3366ff");  // Without a texture, it is white.
    // This gives right a material of its own, so left goes on with the shared white tint.
    right->OwnMaterial()->values.colors["_tint"] = GREEN;
    Material::SetGlobal("_everywhere", 0.6f);
    left->ClearOverrides();
    EXPECT_EQ(At({-1, 0}), "#cc66ff");
    EXPECT_EQ(Middle(), "#006600");

    right->OwnMaterial()->shader = "moved";
    EXPECT_EQ(Middle(), "#000000");
    EXPECT_EQ(At({0, 1.2f}), "#ffff99");

    // A shader that does not compile is reported, and the square is still drawn in its plain red.
    left->OwnMaterial()->shader = "broken";
    EXPECT_EQ(At({-1, 0}), "#ff0000");
    ExpectError("broken.glsl");
    Content::SetFolders(folders);
}

TEST_F(DrawingTest, MeshesFollowTheirObject) {
    auto mesh = New<Mesh>();
    auto vertex = [](Vec2 at) { return Vertex{.at = at, .uv = at}; };
    mesh->Set({vertex({0, 0}), vertex({2, 0}), vertex({0, 2})}, {0, 1, 2});
    // Index 1 is past the single vertex. The refused call leaves the earlier triangle in place,
    // and the checks below rely on it.
    EXPECT_THROW(mesh->Set({vertex({0, 0})}, {0, 0, 1}), ArgumentError);
    auto r = Entity::Make("Ground")->Add<MeshRenderer>();
    r->SetMesh(mesh);
    r->SetTint(GREEN);
    EXPECT_EQ(At({0.5f, 0.5f}), "#00ff00");
    EXPECT_EQ(At({1.2f, 1.2f}), "#000000");
    r->Owner()->SetAngle(180);
    EXPECT_EQ(At({0.5f, 0.5f}), "#000000");
    EXPECT_EQ(At({-0.5f, -0.5f}), "#00ff00");

    // A part of a page repeats without its neighbours.
    auto page = Filled(8, 8, RED), blue = Filled(4, 4, BLUE);
    page->Write(4, 4, 4, 4, blue->Pixels().data());
    auto sprite = Sprite::Of(page);
    sprite->uv = {{0.5f, 0.5f}, {1, 1}};
    r->SetSprite(sprite);
    r->SetTint({});
    // The uv of the vertices runs from 0 to 2, so the blue quarter is laid out twice each way. The
    // places cross the seam at -1, where red would show if the whole page were repeated instead.
    for (float x = -1.7f; x < 0; x += 0.1f) EXPECT_EQ(At({x, -0.1f}), "#0000ff") << x;
}

TEST_F(DrawingTest, OutlinesSurroundWholeObjects) {
    auto body = Square(RED), hat = Square(GREEN, body->Owner());
    hat->Owner()->SetPosition({0, 0.8f});
    auto outline = body->Owner()->Add<OutlineRenderer>();
    // The body ends at 0.5 and the hat, centred on 0.8, ends at 1.3. A rim of 0.1 around both
    // therefore reaches 0.6 at the side and 1.4 at the top.
    outline->SetWidth(0.1f * PIXELS_PER_UNIT);
    outline->SetTint(BLUE);
    auto picture = m_app->Picture();
    EXPECT_EQ(At(picture, {0, 0}), "#ff0000");
    EXPECT_EQ(At(picture, {0, 1}), "#00ff00");
    EXPECT_EQ(At(picture, {0.55f, 0}), "#0000ff");
    EXPECT_EQ(At(picture, {0.55f, 0.7f}), "#0000ff");
    EXPECT_EQ(At(picture, {0, 1.35f}), "#0000ff");
    EXPECT_EQ(At(picture, {0, 1.45f}), "#000000");
}

TEST_F(DrawingTest, ACameraDrawsIntoATexture) {
    Square(RED);
    auto own = Drawing::Picture(*m_camera, 64, 32);
    auto pixel = [&](int x, int y) { return own->Pixels()[static_cast<std::size_t>(y * 64 + x) * 4]; };
    EXPECT_EQ(pixel(32, 16), 255);
    EXPECT_EQ(pixel(36, 16), 0);  // Ten pixels are 2 units here. The view keeps its height and is wider.

    // What one camera sees hangs as a picture before another.
    m_camera->SetTarget(Texture::ForDrawing(100, 100));
    auto wall = Entity::Make("Wall");
    wall->SetPosition({20, 0});
    auto viewer = wall->Add<Camera>();
    viewer->SetHalfHeight(3.2f);
    auto picture = wall->Add<SpriteRenderer>();
    picture->SetSprite(Sprite::Of(m_camera->Target()));
    picture->SetSize({2, 2});
    EXPECT_EQ(At({0, 0}), "#ff0000");
    EXPECT_EQ(At({0.2f, 0}), "#000000");
}

TEST_F(DrawingTest, PicturesAreReadBeforeTheFirstFrameThatShowsThemInAWindow) {
    auto gem = Show("gem", {}, {1, 1}, {});
    gem->SetSprite(Assets::Get<Sprite>("art/icons/coin"));
    auto& page = gem->GetSprite()->texture;
    auto needsFrames = [&] { return !Drawing::ReadPages(gem->Owner()).IsDone(); };
    EXPECT_FALSE(needsFrames()) << "Nothing is shown.";
    EXPECT_TRUE(page->IsDirty());
    // Reading ahead takes frames only when there is a window. Marking the page dirty makes sure
    // that something is left to read.
    Drawing::ToWindow(100, 100);
    page->MarkDirty();
    RunFrames(1);
    WaitFor(Drawing::ReadPages(gem->Owner()));
    EXPECT_FALSE(page->IsDirty());
    EXPECT_NE(Middle(), "#000000");
}

TEST_F(DrawingTest, ChangedPixelsAreSeenAtOnce) {
    auto texture = Filled(64, 64, RED);
    auto r = Square({});
    r->SetSprite(Sprite::Of(texture));
    EXPECT_EQ(Middle(), "#ff0000");
    auto green = Filled(64, 10, GREEN);
    // Rows count from the top: 30 to 39 cover the middle at row 32, while 0.3 above it is row 12.
    texture->Write(0, 30, 64, 10, green->Pixels().data());
    EXPECT_EQ(Middle(), "#00ff00");
    EXPECT_EQ(At({0, 0.3f}), "#ff0000");
    // The square keeps its size, so 128 rows now share one unit: 0.23 up is row 34, still green,
    // and 0.3 down is row 102, in the empty new part.
    texture->Resize(64, 128);
    EXPECT_EQ(At({0, 0.23f}), "#00ff00");
    EXPECT_EQ(At({0, -0.3f}), "#000000");
}

TEST_F(DrawingTest, HalvedTexturesLookAlmostTheSame) {
    constexpr int SIDE = 128;
    Texture::Bytes ripples;
    for (int i = 0; i < SIDE * SIDE; ++i) {
        // The shade stays between 28 and 228 and fits a byte. A ripple is about 19 pixels wide,
        // broad enough to survive halving.
        auto shade = static_cast<uint8_t>(128 + 100 * std::sin(std::hypot(i % SIDE, i / SIDE) / 3));
        ripples.insert(ripples.end(), {shade, shade, shade, 255});
    }
    auto texture = New<Texture>(SIDE, SIDE, ripples);
    texture->shrinks = true;
    Square({})->SetSprite(Sprite::Of(texture));
    auto before = m_app->Picture();
    Texture::SetHalved(true);
    auto halved = m_app->Picture();
    Texture::SetHalved(false);
    // A difference above 0 proves that halving took effect, and the 0 at the end that the full
    // pixels came back.
    EXPECT_GT(Difference(before, halved), 0);
    EXPECT_LT(Difference(before, halved), 12);
    EXPECT_EQ(Difference(before, m_app->Picture()), 0);
}

}  // namespace
}  // namespace game
