#include "engine/text/RichText.h"

#include "Support.h"
#include "engine/render/Pictures.h"
#include "engine/text/Emoji.h"
#include "engine/text/Font.h"
#include "engine/text/FontFace.h"
#include "engine/text/GlyphPages.h"
#include "engine/ui/Canvas.h"

namespace game {
namespace {

struct Sheet : Painter {  // It keeps what was drawn last.

    struct Call {
        Ref<Texture> texture;
        std::vector<Vertex> vertices;
    };

    std::vector<Call> calls;
    float pixel = 1;

    void Triangles(const Ref<Texture>& texture, std::span<const Vertex> vertices, std::span<const uint16_t>,
                   const Material*, const MaterialValues*) override {
        calls.push_back({texture, {vertices.begin(), vertices.end()}});
    }

    float PixelSize() const override { return pixel; }

    void Show(RichText& label) {
        calls.clear();
        label.Draw(*this);
    }

    // How much ink the pictures of the triangles hold.
    int Ink() const {
        int sum = 0;
        for (auto& [texture, v] : calls)
            for (std::size_t i = 0; i < v.size(); i += 4) {
                auto texel = [](float part, int size) {
                    return static_cast<int>(std::lround(part * static_cast<float>(size)));
                };
                int width = texture->Width(), height = texture->Height();
                for (int y = texel(v[i + 1].uv.y, height); y < texel(v[i].uv.y, height); ++y)
                    for (int x = texel(v[i].uv.x, width); x < texel(v[i + 2].uv.x, width); ++x)
                        sum += texture->Pixels()[static_cast<std::size_t>((y * width + x) * 4 + 3)];
            }
        return sum;
    }
};

class RichTextTest : public GameTest {
protected:
    static Ref<RichText> Make(const std::string& text, Vec2 box = {}) {
        auto label = Entity::Make("Label")->Add<RichText>();
        label->SetText(text);
        label->SetBox(box);
        return label;
    }

    static std::string Lines(const RichText& label) {
        std::string all;
        int line = 0;
        for (auto& c : label.Characters()) {
            if (c.line != std::exchange(line, c.line)) all += '/';
            if (c.code != '\n') AppendUtf8(all, c.code);
        }
        return all;
    }
};

TEST_F(RichTextTest, WrapsShrinksAndCutsToItsBox) {
    auto label = Make("Free the chick in twelve moves", {220, 0});
    EXPECT_EQ(Lines(*label), "Free the /chick in /twelve /moves");
    float width = label->PreferredSize(220).x;
    EXPECT_LT(width, 220);
    label->SetBox({width, 0});  // The width that it asks for is enough.
    EXPECT_EQ(label->LineCount(), 4);

    label->SetBox({220, 100});
    label->SetLeastSize(10);
    float size = label->ShownSize();
    EXPECT_EQ(label->LineCount(), 3);
    EXPECT_GT(size, 20);
    EXPECT_LT(size, 30);
    label->SetText("9");
    EXPECT_EQ(label->ShownSize(), 40);
    label->SetText("Bubbletastic");  // A word is never cut to stay large.
    EXPECT_EQ(Lines(*label), "Bubbletastic");
    EXPECT_LT(label->ShownSize(), 40);
    EXPECT_LE(label->TextBounds().Size().x, 220);
}

TEST_F(RichTextTest, ATextThatIsTooLongEndsWithDots) {
    auto original = Assets::Template("cut", Json::Parse(R"({"rect": {"size": [220, 100]},
        "RichText": {"text": "Free the <b>chick</b> in twelve moves", "overflow": "Ellipsis"}})"));
    auto label = Instantiate(original)->Find<RichText>();
    EXPECT_EQ(Lines(*label), "Free the /chick in…");
    label->Owner()->Rect().SetSize({220, 300});
    EXPECT_EQ(Lines(*label), "Free the /chick in /twelve /moves");
    label->Owner()->Rect().SetSize({110, 50});
    label->SetText("<sprite=\"art/icons/coin\"> 1234567");
    EXPECT_EQ(Lines(*label), "\uFFFC…");
    EXPECT_LT(label->Characters().back().ink.Size().y, 12);  // These are dots, not another coin.
}

TEST_F(RichTextTest, DigitsStandInTheMiddleAndLinksAreFound) {
    auto label = Make("<size=80>12</size> <link=\"shop\">more</link>", {400, 200});
    label->Owner()->SetPosition({1000, 0});
    auto one = label->Characters()[0], m = label->Characters()[3];
    EXPECT_NEAR(one.ink.Center().y, 0, 1);
    EXPECT_EQ(one.baseline, m.baseline);
    EXPECT_NEAR(label->TextBounds().Center().x, 0, 4);
    EXPECT_EQ(label->LinkAt(Vec2(1000, 0) + m.box.Center()), "shop");
    EXPECT_EQ(label->LinkAt(Vec2(1000, 0) + one.box.Center()), "");
}

TEST_F(RichTextTest, MovedVerticesStayUntilTheTextChanges) {
    auto label = Make("ab c"), other = Make("x");
    std::string told;
    Signals::Connect<TextChanged>([&](TextChanged& e) {
        told += e.label->Text() + ";";
        if (e.label != label) return;
        for (auto& c : e.label->Characters())  // A handler may bend the text before it is shown.
            if (c.visible) e.label->Vertices()[c.firstVertex].at.y = 500;
    });
    RunFrames(2);
    EXPECT_EQ(told, "ab c;x;");
    Sheet sheet;
    sheet.Show(*label);
    ASSERT_EQ(sheet.calls.size(), 1u);
    EXPECT_EQ(sheet.calls[0].vertices.size(), 12u);
    EXPECT_GT(sheet.calls[0].vertices[0].at.y, 400);
    label->Vertices()[0].at.y = 0;
    label->SetTint({1, 0, 0});  // A colour needs no new layout.
    RunFrames(1);
    sheet.Show(*label);
    EXPECT_LT(sheet.calls[0].vertices[0].at.y, 100);
    EXPECT_EQ(sheet.calls[0].vertices[0].light, 0xFF0000FFu);
    EXPECT_EQ(told, "ab c;x;");
    label->SetVisibleCount(1);
    sheet.Show(*label);
    EXPECT_EQ(sheet.calls[0].vertices.size(), 4u);
}

TEST_F(RichTextTest, LettersKeepTheirPicturesWhilePagesGrow) {
    auto label = Make("Bubbles");
    label->SetOutline(0.1f, {0, 0, 0, 1});
    Sheet sheet;
    sheet.Show(*label);
    int ink = sheet.Ink();
    EXPECT_GT(ink, 0);
    auto before = sheet.calls;
    auto& face = *Font::Main()->Face();
    auto fill = [&](int pages) {
        for (float size = 100; GlyphPages::Count() != pages || size < 110; ++size)
            for (char32_t c = 'A'; c <= 'z'; ++c) GlyphPages::Get(face, face.Glyph(c), size, 0);
    };
    fill(1);
    EXPECT_EQ(sheet.Ink(), ink);  // It is drawn, but not yet on the screen.
    sheet.Show(*label);
    EXPECT_NE(sheet.calls[0].texture, before[0].texture);
    EXPECT_EQ(sheet.Ink(), ink);
    fill(GlyphPages::MOST);
    fill(1);  // All were thrown away.
    sheet.Show(*label);
    EXPECT_EQ(sheet.Ink(), ink);
}

TEST_F(RichTextTest, WidenedLettersKeepLargeHolesAndCloseSmallOnesWhole) {
    // How often ink begins in a row of a letter, where most.
    auto stretches = [](const Ref<Font>& font, char32_t letter, float stroke) {
        auto p = GlyphPages::Get(*font->Face(), font->Face()->Glyph(letter), 150, stroke);
        auto& page = *GlyphPages::Page(p.page);
        auto ink = [&](int x, int y) {
            return page.Pixels()[static_cast<std::size_t>((y * page.Width() + x) * 4)] > 127;
        };
        int most = 0;
        for (int y = p.y + 20; y < p.y + p.height - 20; ++y) {
            int count = 0;
            for (int x = p.x + 1; x < p.x + p.width; ++x) count += ink(x, y) && !ink(x - 1, y);
            most = std::max(most, count);
        }
        return most;
    };
    for (auto& font : Font::Main()->Chain())
        for (char32_t letter : {U'0', U'D', U'b', U'd', U'p', U'q', U'4'}) {
            SCOPED_TRACE(font->Path() + " " + static_cast<char>(letter));
            EXPECT_EQ(stretches(font, letter, 1), 2);
            EXPECT_EQ(stretches(font, letter, 24), 1);
        }
}

TEST_F(RichTextTest, FontsFallBackInTheOrderOfTheLanguage) {
    auto font = Font::Main();
    EXPECT_TRUE(font->Has(U'한'));
    EXPECT_FALSE(font->Has(U'한', Font::Search::Alone));
    EXPECT_FALSE(font->Has(U'ก'));
    EXPECT_EQ(font->Chain("zh-TW")[0]->Path(), "fonts/ChineseTraditional");
    EXPECT_EQ(font->Chain("zh_CN")[0]->Path(), "fonts/Chinese");
    EXPECT_EQ(font->Chain("zhuang")[0], font);

    auto label = Make("Иван");
    float width = label->TextBounds().Size().x;
    auto cyrillic = font->Fallbacks()[0];
    font->RemoveFallback(cyrillic);
    EXPECT_NE(label->TextBounds().Size().x, width);
    font->AddFallback(cyrillic);
    EXPECT_EQ(label->TextBounds().Size().x, width);
    EXPECT_THROW(Font::FromData("no font"), Error);
    EXPECT_TRUE(Font::OfSystem("sans-serif")->Has('A'));
}

TEST_F(RichTextTest, ALetterThatTheGamesFontsLackIsDrawnFromTheSystems) {
    auto inkOf = [&](const char* text) {
        Sheet sheet;
        sheet.Show(*Make(text));
        return sheet.Ink();
    };
    int missing = inkOf("\u0378");  // No such character exists.
    for (auto [letter, text] : {std::pair{U'똠', "똠"}, {U'龘', "龘"}}) {
        ASSERT_FALSE(Font::Main()->Has(letter));
        EXPECT_GT(inkOf(text), 0);
        EXPECT_NE(inkOf(text), missing);
    }
}

TEST_F(RichTextTest, EmojiAreShownAsSoonAsTheirPicturesArrive) {
    auto picture = [](int size) { return [size] { return Sprite::Of(New<Texture>(size, size)); }; };
    auto label = Make("Hi \U0001F44D\U0001F3FD\u20AC\u20AC\uFE0F!");
    label->Update();
    Emoji::Add("1f44d", picture(8));
    Emoji::Add("1f44d-1f3fd", picture(16));
    Emoji::Add("20ac", picture(32));
    Sheet sheet;
    sheet.Show(*label);
    std::string sizes;
    for (auto& call : sheet.calls) sizes += std::to_string(call.texture->Width()) + " ";
    EXPECT_EQ(sizes, "512 16 32 ");
    auto all = label->Characters();
    EXPECT_TRUE(all[3].visible && !all[4].visible && all[5].visible && all[6].visible && !all[7].visible);
}

TEST_F(RichTextTest, AGroupGivesATextTheRoomItNeeds) {
    Entity::Make("Camera")->Add<Camera>();
    auto canvas = Entity::Make("Screen");
    canvas->Add<Canvas>();
    auto box = Instantiate(Assets::Template("box", Json::Parse(R"({"rect": {"size": [300, 10]},
        "VerticalLayout": {"controlWidth": true, "controlHeight": true}, "FitToContent": {"vertical": "Preferred"},
        "children": [{"name": "Text", "rect": {}, "RichText": {"text": "Free the chick in twelve moves"}}]})")),
                           canvas);
    RunFrames(1);
    auto label = box->Child(0)->Find<RichText>();
    EXPECT_EQ(label->LineCount(), 3);
    EXPECT_NEAR(box->Rect().Size().y, 3 * 48, 0.1);
    label->SetText("Free");
    RunFrames(1);
    EXPECT_NEAR(box->Rect().Size().y, 48, 0.1);
}

using TextPictureTest = PictureTest;

TEST_F(TextPictureTest, AFadedLetterHidesItsOwnOutline) {
    auto label = Entity::Make("Label")->Add<RichText>();
    label->SetText("I");
    label->SetSize(5);
    label->SetOutline(0.1f, {1, 0, 0});
    EXPECT_EQ(At({0, 0}), "#ffffff");
    label->SetTint({1, 1, 1, 0.5f});
    EXPECT_EQ(At({0, 0}), "#808080");
    label->Owner()->Add<FadeGroup>()->SetAlpha(0.5f);
    EXPECT_EQ(At({0, 0}), "#404040");
}

}  // namespace
}  // namespace game
