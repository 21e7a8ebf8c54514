#include "engine/text/Markup.h"

#include <charconv>

#include "engine/core/Game.h"

namespace game {
namespace {

struct Tag {
    std::string_view name, value;
    bool closing = false, tint = false;
};

// The tag that begins at text[at], a '<'; its length, or 0 when it is none.
std::size_t ReadTag(std::string_view text, std::size_t at, Tag& tag) {
    auto end = text.find('>', at);
    if (end == text.npos) return 0;
    auto inside = text.substr(at + 1, end - at - 1);
    tag.closing = inside.starts_with('/');
    if (tag.closing) inside.remove_prefix(1);
    auto name = std::find_if(inside.begin(), inside.end(), [](char c) { return c < 'a' || c > 'z'; });
    tag.name = inside.substr(0, static_cast<std::size_t>(name - inside.begin()));
    inside.remove_prefix(tag.name.size());
    if (inside.ends_with(" tint")) {
        tag.tint = true;
        inside.remove_suffix(5);
    }
    if (!inside.empty() && !inside.starts_with('=')) return 0;
    if (!inside.empty()) inside.remove_prefix(1);
    if (inside.size() > 1 && inside.starts_with('"') && inside.ends_with('"'))
        inside = inside.substr(1, inside.size() - 2);
    tag.value = inside;
    return tag.name.empty() ? 0 : end - at + 1;
}

bool ReadColor(std::string_view value, Color& color) {
    static constexpr std::pair<std::string_view, uint32_t> NAMES[] = {
        {"white", 0xFFFFFF}, {"black", 0x000000}, {"grey", 0x808080},   {"gray", 0x808080},   {"red", 0xFF0000},
        {"green", 0x00FF00}, {"blue", 0x0000FF},  {"yellow", 0xFFEB04}, {"orange", 0xFF8000}, {"purple", 0xA020F0}};
    for (auto& [name, hex] : NAMES)
        if (name == value) {
            color = Color::FromHex(hex);
            return true;
        }
    return Color::TryParse(value, color);
}

bool ReadSize(std::string_view value, float own, float& size) {
    float number = 0;
    auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), number);
    std::string_view rest(end, static_cast<std::size_t>(value.data() + value.size() - end));
    if (error != std::errc() || !(number > 0) || (rest != "" && rest != "%")) return false;
    size = rest == "%" ? number / 100 : number / own;
    return size < 100;
}

// Takes what an opening tag says into the style; false for a tag that is not understood.
bool Apply(const Tag& tag, float size, MarkedText& to, TextStyle& style) {
    static constexpr std::pair<std::string_view, bool TextStyle::*> FLAGS
    [] = {{"b", &TextStyle::bold},
          {"i", &TextStyle::italic},
          {"u", &TextStyle::underlined},
          {"s", &TextStyle::struck},
          {"nobr", &TextStyle::together}};
    for (auto& [name, flag] : FLAGS)
        if (name == tag.name) return tag.value.empty() && (style.*flag = true);
    if (tag.name == "color") return ReadColor(tag.value, style.color.emplace());
    if (tag.name == "size") return ReadSize(tag.value, size, style.size);
    if (tag.name != "link" || tag.value.empty()) return false;
    style.link = static_cast<int>(to.links.size());
    to.links.emplace_back(tag.value);
    return true;
}

class Parser {
public:
    explicit Parser(float size) : m_size(size) { m_open.push_back({}); }

    void Add(char32_t c) {
        if (c == 0x2028 || c == 0x2029) c = '\n';
        if (c != '\r') Add(c < ' ' && c != '\n' ? U' ' : c, m_open.back().style);
    }

    bool Take(const Tag& tag) {
        if (tag.closing) return Close(tag.name);
        TextStyle style = m_open.back().style;
        if (tag.name == "br") {
            Add('\n');
        } else if (tag.name == "sprite" && !tag.value.empty()) {
            style.sprite = tag.value;
            style.tinted = tag.tint;
            Add(MarkedText::SPRITE, style);
        } else {
            if (!Apply(tag, m_size, m_result, style)) return false;
            m_open.push_back({tag, style});
        }
        return true;
    }

    MarkedText Result() {
        if (m_result.styles.empty()) m_result.styles.emplace_back();
        return std::move(m_result);
    }

private:
    struct Open {
        Tag tag;
        TextStyle style;  // It includes all open tags around it.
    };

    void Add(char32_t c, const TextStyle& style) {
        if (m_result.styles.empty() || m_result.styles.back() != style) m_result.styles.push_back(style);
        m_result.text += c;
        m_result.style.push_back(static_cast<uint16_t>(m_result.styles.size() - 1));
    }

    bool Close(std::string_view name) {  // Tags may end in another order than they began.
        auto last = std::find_if(m_open.rbegin(), m_open.rend() - 1, [&](auto& o) { return o.tag.name == name; });
        if (last == m_open.rend() - 1) return false;
        auto at = m_open.erase(last.base() - 1);
        for (; at != m_open.end(); ++at) {
            at->style = (at - 1)->style;
            Apply(at->tag, m_size, m_result, at->style);
        }
        return true;
    }

    float m_size;
    std::vector<Open> m_open;
    MarkedText m_result;
};
}  // namespace

MarkedText MarkedText::Parse(std::string_view text, float size) {
    Parser parser(size);
    for (std::size_t at = 0; at < text.size();) {
        Tag tag;
        std::size_t length = text[at] == '<' ? ReadTag(text, at, tag) : 0;
        if (length && parser.Take(tag))
            at += length;
        else
            parser.Add(NextCodePoint(text, at));
    }
    return parser.Result();
}

MarkedText MarkedText::Plain(std::string_view text) {
    Parser parser(1);
    for (std::size_t at = 0; at < text.size();) parser.Add(NextCodePoint(text, at));
    return parser.Result();
}

std::string MarkedText::Escape(std::string_view text) {
    static constexpr char JOINER[] = "\u2060";  // It is invisible and parts the '<' from the letter of a tag.
    std::string escaped;
    for (char c : text) {
        escaped += c == '\n' ? ' ' : c;
        if (c == '<') escaped += JOINER;
    }
    return escaped;
}

}  // namespace game
