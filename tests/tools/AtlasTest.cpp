#include <filesystem>
#include <fstream>

#include "Support.h"
#include "art/Pages.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Content.h"

namespace game::art {
namespace {

std::string Svg(const std::string& settings, const std::string& shapes) {
    return "<svg xmlns='http://www.w3.org/2000/svg' " + settings + ">\n" + shapes + "\n</svg>";
}

class AtlasTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        m_before = Content::Folders();
        Content::SetFolders({m_folder});
    }

    void TearDown() override {
        Content::SetFolders(m_before);
        std::filesystem::remove_all(m_folder);
        GameTest::TearDown();
    }

    // As the game finds it again.
    void Write(const std::vector<Drawing>& drawings) {
        std::vector<Picture> pictures;
        for (auto& d : drawings) std::ranges::move(Render(d), std::back_inserter(pictures));
        WriteAtlas(m_folder + "/atlas", "test", std::move(pictures));
    }

    // The colour (0xAABBGGRR) that a sprite shows at a point around its pivot, in pixels of the design, y up.
    static uint32_t At(const Sprite& s, Vec2 point) {
        Vec2 from = (point + s.pivot * s.pixels);
        if (from.x < 0 || from.y < 0 || from.x >= s.pixels.x || from.y >= s.pixels.y) return 0;
        auto texel = [](float start, float end, float part, int size) {
            return static_cast<std::size_t>((start + (end - start) * part) * static_cast<float>(size));
        };
        auto& t = *s.texture;
        auto x = texel(s.uv.min.x, s.uv.max.x, from.x / s.pixels.x, t.Width());
        auto y = texel(s.uv.min.y, s.uv.max.y, 1 - from.y / s.pixels.y, t.Height());
        uint32_t color;
        std::memcpy(&color, &t.Pixels()[(y * static_cast<std::size_t>(t.Width()) + x) * 4], 4);
        return color;
    }

    std::string m_folder = testing::TempDir() + "plimvale-atlas-" + std::to_string(getpid());
    std::vector<std::string> m_before;
};

TEST_F(AtlasTest, PartsLaidOverEachOtherGiveTheWhole) {
    Write({{"art/bird", "bird.svg",
            Svg("width='40' height='20' data-pivot='0.25 0' data-scale='2' data-parts='body wing shut'",
                "<rect id='body' x='4' y='6' width='20' height='14' fill='#f00'/>"
                "<rect id='wing' x='16' y='2' width='21' height='8' fill='#00f'/>"
                "<rect id='shut' x='6' y='8' width='4' height='4' fill='#0f0' display='none'/>")},
           {"art/page", "page.svg", Svg("width='8' height='8'", "<rect width='8' height='8'/>")}});
    auto whole = Atlas::Find("art/bird"), body = Atlas::Find("art/bird#body"), wing = Atlas::Find("art/bird#wing");
    EXPECT_EQ(whole->pixels, Vec2(40, 20));
    EXPECT_LT(wing->pixels.x, 23);
    std::set<uint32_t> colors;
    for (float x = -9.75f; x < 30; x += 0.5f)
        for (float y = 0.25f; y < 20; y += 0.5f) {
            auto top = At(*wing, {x, y});
            ASSERT_EQ(At(*whole, {x, y}), top ? top : At(*body, {x, y})) << x << ", " << y;
            colors.insert(At(*whole, {x, y}));
        }
    EXPECT_EQ(colors, (std::set<uint32_t>{0, 0xFF0000FF, 0xFFFF0000}));
    EXPECT_EQ(At(*Atlas::Find("art/bird#shut"), {-2, 10}), 0xFF00FF00);
}

TEST_F(AtlasTest, WhatOnePageCannotHoldGoesToTheNextAndABackdropGetsItsOwn) {
    constexpr int COUNT = 46, BACKDROP = COUNT - 1;
    auto sideOf = [](int i) { return i == BACKDROP ? 1000 : 300; };
    std::vector<Drawing> drawings;
    for (int i = 0; i < COUNT; ++i) {
        auto side = std::to_string(sideOf(i));
        drawings.push_back({"art/" + std::to_string(i), "",
                            Svg("width='" + side + "' height='" + side + "' data-border='1 2 3 4'",
                                "<path d='M0 0H1000V1000H0Z' fill='rgb(0,0," + std::to_string(i) + ")'/>")});
    }
    Write(drawings);
    std::map<Texture*, int> spritesOnPage;
    for (int i = 0; i < COUNT; ++i) {
        auto sprite = Atlas::Find("art/" + std::to_string(i));
        ++spritesOnPage[sprite->texture.Ptr()];
        EXPECT_EQ(sprite->border, Area({1, 2}, {3, 4}));
        // Two texels beyond each edge belong to the sprite.
        auto texels = 2.0f / static_cast<float>(sprite->texture->Width());
        sprite->uv.min.x -= texels;
        EXPECT_EQ(At(*sprite, {0.1f - sprite->pixels.x / 2, 0}), 0xFF000000u + (static_cast<uint32_t>(i) << 16));
    }
    EXPECT_EQ(spritesOnPage.size(), 3u);
    EXPECT_EQ(spritesOnPage[Atlas::Find("art/" + std::to_string(BACKDROP))->texture.Ptr()], 1);
}

TEST_F(AtlasTest, WhatRepeatsHasATextureOfItsOwn) {
    Write({{"art/soil", "", Svg("width='8' height='4' data-repeats='yes'", "<rect width='8' height='4'/>")},
           {"art/stone", "", Svg("width='8' height='4'", "<rect width='8' height='4'/>")}});
    auto soil = Atlas::Find("art/soil"), stone = Atlas::Find("art/stone");
    EXPECT_EQ(soil->uv, Area({0, 0}, {1, 1}));
    EXPECT_EQ(soil->texture->Width(), 8);
    EXPECT_TRUE(soil->texture->repeats);
    EXPECT_FALSE(stone->texture->repeats);
}

TEST_F(AtlasTest, OneTemplateGivesARowOfDrawings) {
    Drawing form{"art/ui/button", "button.svg.in",
                 Svg("width='4' height='4' data-name='@row@_button'", "<rect width='4' height='4' fill='@fill@'/>")};
    EXPECT_EQ(TableOf(form), "button.json");
    Write(FillTemplate(form, R"({"red": {"fill": "#ff0000"}, "blue": {"fill": "#0000ff"}})"));
    EXPECT_EQ(At(*Atlas::Find("art/ui/red_button"), {0, 0}), 0xFF0000FF);
    EXPECT_EQ(At(*Atlas::Find("art/ui/blue_button"), {0, 0}), 0xFFFF0000);
}

TEST_F(AtlasTest, ADrawingShowsARowOfATemplateAndMissesNoPictureSilently) {
    std::filesystem::create_directories(m_folder);
    std::ofstream(m_folder + "/owl.svg.in")
        << Svg("width='4' height='4'", "<rect width='4' height='4' fill='@fill@'/>");
    std::ofstream(m_folder + "/owl.json") << R"({"red": {"fill": "#ff0000"}, "blue": {"fill": "#0000ff"}})";
    auto showing = [this](const std::string& file) {
        return Drawing{"art/hat", m_folder + "/hat.svg",
                       Svg("width='4' height='4'", "<image href=\"" + file + "\" width='4' height='4'/>")};
    };
    Write({showing("owl_blue.svg")});
    EXPECT_EQ(At(*Atlas::Find("art/hat"), {0, 0}), 0xFFFF0000);
    EXPECT_THROW(Render(showing("owl_green.svg")), Error);
}

TEST_F(AtlasTest, MistakesNameFileAndLine) {
    const std::string size = "width='4' height='4' ";

    struct {
        std::string settings, shapes, problem;
    } cases[] = {
        {size, "<g>\n<path/>\n", "a.svg:5: "},  // The group is still open.
        {size, "<g id='a'/>\n<g id='a'/>", "a.svg:3: the id \"a\" is taken"},
        {size, "\n<rect fill='url(#sky)'/>", "a.svg:3: nothing here has the id \"sky\""},
        {size + "data-part='a'", "<g id='a'/>", "a.svg:1: there is no setting data-part"},
        {size + "data-parts='b'", "<g id='a'/>", "a.svg:1: data-parts: nothing here has the id \"b\""},
        {size + "data-parts='a'", "<g id='a'/>", "a.svg:1: the part \"a\" is empty"},
        {size + "data-border='1 2'", "", "a.svg:1: data-border must be 4 number(s)"},
        {"width='100%' height='4'", "", "a.svg:1: width must be 1 number(s)"},
        {"viewBox='0 0 4 4'", "", "a.svg:1: width times data-scale must be"},
    };

    for (auto& c : cases) {
        std::string problem;
        try {
            Render({"a", "a.svg", Svg(c.settings, c.shapes)});
        } catch (const Error& e) { problem = e.what(); }
        EXPECT_TRUE(problem.starts_with(c.problem)) << problem << "\ninstead of\n" << c.problem;
    }
    EXPECT_THROW(FillTemplate({"a", "a.svg.in", Svg(size, "<g fill='@light@'/>")}, R"({"x": {"lihgt": "#fff"}})"),
                 Error);
    auto twice = Render({"a", "a.svg", Svg(size, "")});
    twice.push_back(twice[0]);
    EXPECT_THROW(WriteAtlas(m_folder, "test", twice), Error);
}

}  // namespace
}  // namespace game::art
