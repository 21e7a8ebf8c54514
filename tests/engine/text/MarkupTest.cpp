#include "engine/text/Markup.h"

#include "Support.h"
#include "engine/text/Wording.h"

namespace game {
namespace {

std::string Utf8(std::u32string_view text) {
    std::string s;
    for (char32_t c : text) AppendUtf8(s, c);
    return s;
}

// Each run of one style as [text|what the style says].
std::string Runs(const MarkedText& marked) {
    std::string all;
    for (std::size_t i = 0, next; i < marked.text.size(); i = next) {
        for (next = i; next < marked.text.size() && marked.style[next] == marked.style[i];) ++next;
        auto& s = marked.StyleOf(i);
        all += "[" + Utf8(marked.text.substr(i, next - i)) + "|";
        if (s.bold) all += "b";
        if (s.italic) all += "i";
        if (s.together) all += "n";
        if (s.size != 1) all += std::to_string(std::lround(s.size * 100)) + "%";
        if (s.color) all += s.color->Text();
        if (s.link >= 0) all += "@" + marked.links[static_cast<std::size_t>(s.link)];
        all += s.sprite + (s.tinted ? "!]" : "]");
    }
    return all;
}

TEST(MarkupTest, TagsBecomeStylesAndTheRestIsText) {
    struct {
        const char *text, *runs;
    } cases[] = {
        {"a<b>b<i>c</b>d</i>e", "[a|][b|b][c|bi][d|i][e|]"},
        {"<size=20>x</size><size=150%>y</size>", "[x|50%][y|150%]"},
        {"<color=#ff0000>x<color=green>y</color>z</color>", "[x|#ff0000][y|#00ff00][z|#ff0000]"},
        {"<link=\"id 1\"><b>go</link></b> <link=two>", "[go|b@id 1][ |]"},
        {"1<sprite=\"art/coin\">2<sprite=a/b tint>", "[1|][\uFFFC|art/coin][2|][\uFFFC|a/b!]"},
        {"a<br>b\r\nc<nobr>d e</nobr>", "[a\nb\nc|][d e|n]"},
        {"<3 a<b <what> </b> <size=big> <color=#12> <b", "[<3 a<b <what> </b> <size=big> <color=#12> <b|]"},
        {"<size=-5> <size=1e30> <size=nan>", "[<size=-5> <size=1e30> <size=nan>|]"},
        {"\xC3\x28 \xF0\x9F", "[\uFFFD( \uFFFD|]"},
    };

    for (auto& c : cases) EXPECT_EQ(Runs(MarkedText::Parse(c.text, 40)), c.runs) << c.text;
    auto name = MarkedText::Parse("<b>" + MarkedText::Escape("</b><size=900>Zoe") + "</b>!", 40);
    EXPECT_EQ(Runs(name), "[<\u2060/b><\u2060size=900>Zoe|b][!|]");
}

TEST(MarkupTest, LinesEndWhereReadersExpectIt) {
    struct {
        const char *text, *language;
    } cases[] = {
        {"Tap |the |well-|known |bubble", "en"},
        {"C’est |fini !", "fr"},
        {"新しい|レベル|「２つ」！", "ja"},  // It breaks between phrases.
        {"거품을 |눌러 |보세요", "ko"},
        {"ยินดี|ต้อนรับ|สู่|เกม", "th"},
        {"😀|😀", "en"},
    };

    for (auto& c : cases) {
        std::u32string text;
        std::string cut;
        std::string_view source(c.text);
        for (std::size_t at = 0; at < source.size();)
            if (char32_t letter = NextCodePoint(source, at); letter != '|') text += letter;
        auto starts = LineStarts(text, c.language);
        for (std::size_t i = 0; i < text.size(); ++i) {
            if (starts[i]) cut += '|';
            AppendUtf8(cut, text[i]);
        }
        EXPECT_EQ(cut, c.text);
    }
}

TEST(MarkupTest, WordsFromRightToLeftKeepTheirNumbers) {
    std::u32string text = U"אב 12 x";
    std::u32string seen;
    for (int i : VisualOrder(Directions(text), 0, 7)) seen += text[static_cast<std::size_t>(i)];
    EXPECT_EQ(Utf8(seen), "x 12 בא");
    EXPECT_TRUE(Directions(U"Zoë 12").empty());
}

}  // namespace
}  // namespace game
