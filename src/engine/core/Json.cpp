#include "engine/core/Json.h"

#include <simdjson.h>

#include <algorithm>
#include <array>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>
#include <memory>

#include "engine/core/SmallBlocks.h"
#include "engine/core/Text.h"

namespace game {
static const Json s_null;

static char* NewText(std::string_view s) {
    if (s.empty()) return nullptr;
    auto* text = static_cast<char*>(SmallBlocks::Take(s.size()));
    s.copy(text, s.size());
    return text;
}

Json::Json(std::string_view s) : m_kind(Text), m_length(static_cast<uint32_t>(s.size())) {
    if (s.size() > UINT32_MAX) throw JsonError("a text is too long");
    m_text = NewText(s);
}

Json::Json(const Json& o) : m_kind(o.m_kind), m_int(o.m_int) {
    if (m_kind == Text)
        m_text = NewText({o.m_text, m_length = o.m_length});
    else if (m_kind == Array)
        CopyAll(m_items, o.m_items, o.m_length);
    else if (m_kind == Object)
        CopyAll(m_members, o.m_members, o.m_length);
}

template <class T> static void Delete(T* all, uint32_t count, uint8_t room) {
    std::destroy_n(all, count);
    SmallBlocks::Return(all, sizeof(T) << room);
}

void Json::Free() {
    if (m_kind == Text)
        SmallBlocks::Return(m_text, m_length);
    else if (m_kind == Array)
        Delete(m_items, m_length, m_room);
    else
        Delete(m_members, m_length, m_room);
}

template <class T> void Json::Reserve(T*& all, std::size_t count) {
    if (count == 0 || (all && count <= std::size_t(1) << m_room)) return;
    auto room = static_cast<uint8_t>(std::bit_width(count - 1));
    auto* larger = static_cast<T*>(SmallBlocks::Take(sizeof(T) << room));
    std::uninitialized_move_n(all, m_length, larger);
    Delete(std::exchange(all, larger), m_length, std::exchange(m_room, room));
}

template <class T, class M> T& Json::Push(T*& all, M make) {
    constexpr std::size_t FIRST_ROOM = 4;  // Most lists and objects need no more.
    if (!all || m_length == std::size_t(1) << m_room) {
        T added = make();  // It comes first, because its name may be a part of a member that moves now.
        Reserve(all, all ? m_length + std::size_t(1) : FIRST_ROOM);
        return *new (all + m_length++) T(std::move(added));
    }
    T* added = new (all + m_length) T(make());
    ++m_length;
    return *added;
}

template <class T> void Json::CopyAll(T*& all, const T* from, uint32_t count) {
    all = nullptr;
    Reserve(all, count);
    for (; m_length < count; ++m_length) new (all + m_length) T(from[m_length]);
}

bool Json::AsBool(bool o) const { return m_kind == Bool ? m_bool : m_kind == Int ? m_int != 0 : o; }

int64_t Json::AsInt(int64_t o) const {
    if (m_kind == Int) return m_int;
    if (m_kind == Bool) return m_bool;
    double d = AsNumber(NAN);
    return d > -9.2e18 && d < 9.2e18 ? static_cast<int64_t>(d) : o;
}

double Json::AsNumber(double o) const {
    if (m_kind == Number) return m_number;
    if (m_kind == Int) return static_cast<double>(m_int);
    if (m_kind == Text) {
        auto t = AsText();
        double d;
        auto r = std::from_chars(t.data(), t.data() + t.size(), d);
        if (r.ec == std::errc() && r.ptr == t.data() + t.size()) return d;
    }
    return o;
}

std::size_t Json::Size() const { return m_kind >= Array ? m_length : 0; }

std::span<const Json> Json::Items() const {
    return m_kind == Array ? std::span<const Json>(m_items, m_length) : std::span<const Json>();
}

std::span<const Json::Member> Json::Members() const {
    return m_kind == Object ? std::span<const Member>(m_members, m_length) : std::span<const Member>();
}

const Json& Json::operator[](std::size_t i) const { return i < Items().size() ? m_items[i] : s_null; }

const Json& Json::operator[](std::string_view name) const {
    for (auto& m : Members())
        if (m.name == name) return m.value;
    return s_null;
}

Json& Json::MakeArray(std::size_t room) {
    if (m_kind == Null) {
        m_kind = Array;
        m_length = 0;
        Reserve(m_items = nullptr, room);
    }
    if (m_kind != Array) throw JsonError("an item was added to a value that is no list");
    return *this;
}

Json& Json::MakeObject(std::size_t room) {
    if (m_kind == Null) {
        m_kind = Object;
        m_length = 0;
        Reserve(m_members = nullptr, room);
    }
    if (m_kind != Object) throw JsonError("a member was set in a value that is no object");
    return *this;
}

Json& Json::Add(Json item) {
    return MakeArray().Push(m_items, [&] { return std::move(item); });
}

Json& Json::Append(std::string_view name, Json value) {
    return MakeObject().Push(m_members, [&] { return Member{std::string(name), std::move(value)}; }).value;
}

Json& Json::Set(std::string_view name, Json value) {
    MakeObject();
    for (auto& m : std::span(m_members, m_length))
        if (m.name == name) return m.value = std::move(value);
    return Append(name, std::move(value));
}

bool operator==(const Json& a, const Json& b) {
    auto number = [](const Json& j) { return j.m_kind == Json::Int || j.m_kind == Json::Number; };
    if (a.m_kind == Json::Int && b.m_kind == Json::Int) return a.m_int == b.m_int;  // A double cannot hold all of them.
    if (number(a) && number(b)) return a.AsNumber() == b.AsNumber();
    if (a.m_kind != b.m_kind || a.Size() != b.Size()) return false;
    if (a.m_kind == Json::Bool) return a.m_bool == b.m_bool;
    if (a.m_kind == Json::Text) return a.AsText() == b.AsText();
    if (a.m_kind == Json::Array) return std::ranges::equal(a.Items(), b.Items());
    for (auto& m : a.Members())
        if (!(b[m.name] == m.value)) return false;
    return true;
}

// --- reading

static Json Convert(simdjson::dom::element e) {
    using Type = simdjson::dom::element_type;
    switch (e.type()) {
        case Type::NULL_VALUE: return {};
        case Type::BOOL: return Json(bool(e));
        case Type::INT64: return Json(int64_t(e));
        case Type::UINT64: return Json(static_cast<double>(uint64_t(e)));
        case Type::DOUBLE: return Json(double(e));
        case Type::STRING: return Json(std::string_view(e));
        case Type::ARRAY: {
            Json list;
            simdjson::dom::array items = e;
            list.MakeArray(items.size());
            for (auto item : items) list.Add(Convert(item));
            return list;
        }
        case Type::OBJECT: {
            Json object;
            simdjson::dom::object members = e;
            object.MakeObject(members.size());
            for (auto [name, value] : members) object.Append(name, Convert(value));
            return object;
        }
    }
    return {};
}

// The reader tells no place: a second, slower one finds where it stops.
static void Walk(simdjson::ondemand::value value, int depth = 0) {
    if (depth > 500) throw simdjson::simdjson_error(simdjson::DEPTH_ERROR);
    switch (simdjson::ondemand::json_type(value.type())) {
        case simdjson::ondemand::json_type::array:
            for (auto item : value.get_array()) Walk(item.value(), depth + 1);
            break;
        case simdjson::ondemand::json_type::object:
            for (auto field : value.get_object()) Walk(field.value().value(), depth + 1);
            break;
        case simdjson::ondemand::json_type::number: (void)value.get_number().value(); break;
        case simdjson::ondemand::json_type::string: (void)value.get_string().value(); break;
        case simdjson::ondemand::json_type::boolean: (void)value.get_bool().value(); break;
        case simdjson::ondemand::json_type::null: (void)value.is_null(); break;
    }
}

static std::string Place(std::string_view text) {
    simdjson::padded_string padded(text);
    simdjson::ondemand::parser parser;
    simdjson::ondemand::document document;
    std::size_t stop = text.size();
    if (parser.iterate(padded).get(document) == simdjson::SUCCESS) {
        try {
            Walk(document.get_value());
        } catch (const simdjson::simdjson_error&) {
            const char* at = nullptr;
            if (document.current_location().get(at) == simdjson::SUCCESS)
                stop = std::min(stop, static_cast<std::size_t>(at - padded.data()));
        }
    }
    auto before = text.substr(0, stop);
    auto line = std::count(before.begin(), before.end(), '\n') + 1;
    return " at line " + std::to_string(line) + ", column " + std::to_string(stop - (before.rfind('\n') + 1) + 1);
}

Json Json::Parse(std::string_view text) {
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    if (Trim(text).empty()) throw JsonError("JSON: the text is empty");
    thread_local simdjson::dom::parser parser;
    simdjson::dom::element root;
    auto error = parser.parse(text.data(), text.size()).get(root);
    if (error) throw JsonError(std::string("JSON: ") + simdjson::error_message(error) + Place(text));
    return Convert(root);
}

// --- writing

namespace {

// A text that is written piece by piece. It grows in large steps, so that most pieces are only copied.
class TextWriter {
public:
    void Clear() { m_end = m_text.data(); }

    std::string_view Text() const { return {m_text.data(), static_cast<std::size_t>(m_end - m_text.data())}; }

    char* Room(std::size_t count) {  // Returns the end of the text, after which that many characters have room.
        if (static_cast<std::size_t>(m_limit - m_end) < count) Grow(count);
        return m_end;
    }

    void EndAt(char* end) { m_end = end; }

    void Add(char c) {
        char* end = Room(1);
        *end = c;
        m_end = end + 1;
    }

    void Add(std::string_view piece) {
        char* end = Room(piece.size());
        m_end = end + piece.copy(end, piece.size());
    }

private:
    [[gnu::noinline]] void Grow(std::size_t count) {
        std::size_t length = Text().size();
        m_text.resize(std::max<std::size_t>(2 * m_text.size(), 4096) + count);
        m_end = m_text.data() + length;
        m_limit = m_text.data() + m_text.size();
    }

    std::string m_text;
    char *m_end = m_text.data(), *m_limit = m_end;
};

constexpr auto IS_PLAIN = [] {  // Whether a character needs neither an escape nor a check.
    std::array<bool, 256> isPlain{};
    for (std::size_t c = 0x20; c < 0x80; ++c) isPlain[c] = c != '"' && c != '\\';
    return isPlain;
}();

bool ArePlain(uint64_t eightCharacters) {
    constexpr uint64_t ONES = 0x0101010101010101, TOPS = 0x80 * ONES;
    auto zeros = [](uint64_t bytes) { return (bytes - ONES) & ~bytes; };
    uint64_t controls = (eightCharacters - 0x20 * ONES) & ~eightCharacters;
    uint64_t quotes = zeros(eightCharacters ^ '"' * ONES) | zeros(eightCharacters ^ '\\' * ONES);
    return ((eightCharacters | controls | quotes) & TOPS) == 0;
}

// Copies the text up to the first character that is not plain, and returns its place.
std::size_t CopyPlain(std::string_view s, char* to) {
    std::size_t at = 0;
    for (uint64_t eight; at + sizeof eight <= s.size(); at += sizeof eight) {
        std::memcpy(&eight, s.data() + at, sizeof eight);
        if (!ArePlain(eight)) break;
        std::memcpy(to + at, &eight, sizeof eight);
    }
    for (; at < s.size() && IS_PLAIN[static_cast<unsigned char>(s[at])]; ++at) to[at] = s[at];
    return at;
}

void Escape(TextWriter& out, char c) {
    char letter = c == '\n' ? 'n' : c == '\t' ? 't' : c;
    if (letter >= ' ') {
        out.Add('\\');
        return out.Add(letter);
    }
    char number[8];
    std::snprintf(number, sizeof number, "\\u%04x", c);
    out.Add(std::string_view(number));
}

void Quote(TextWriter& out, std::string_view s) {
    for (out.Add('"');;) {
        char* end = out.Room(s.size() + 1);
        std::size_t plain = CopyPlain(s, end);
        end += plain;
        if (plain == s.size()) {
            *end = '"';
            return out.EndAt(end + 1);
        }
        out.EndAt(end);
        s.remove_prefix(plain);
        if (static_cast<unsigned char>(s[0]) < 0x80) {
            Escape(out, s[0]);
            s.remove_prefix(1);
        } else {  // One broken byte would make the whole text unreadable.
            std::size_t next = 0;
            std::string character;
            AppendUtf8(character, NextCodePoint(s, next));
            out.Add(character);
            s.remove_prefix(next);
        }
    }
}

template <class N> void WriteNumber(TextWriter& out, N number) {
    constexpr std::size_t LONGEST = 32;
    char* start = out.Room(LONGEST);
    char* end = std::to_chars(start, start + LONGEST, number).ptr;
    out.EndAt(end);
    if (std::is_floating_point_v<N> && std::none_of(start, end, [](char c) { return c == '.' || c == 'e'; }))
        out.Add(".0");
}

void WriteTo(TextWriter& out, const Json& j, int indent) {
    auto line = [&](int depth) {
        if (depth < 0) return;
        out.Add('\n');
        for (int i = 0; i < depth; ++i) out.Add("  ");
    };
    int inner = indent < 0 ? -1 : indent + 1;
    bool first = true;
    auto next = [&] {
        if (!std::exchange(first, false)) out.Add(',');
        line(inner);
    };
    switch (j.GetKind()) {
        case Json::Null: return out.Add("null");
        case Json::Bool: return out.Add(j.AsBool() ? "true" : "false");
        case Json::Int: return WriteNumber(out, j.AsInt());
        case Json::Number: return std::isfinite(j.AsNumber()) ? WriteNumber(out, j.AsNumber()) : out.Add("null");
        case Json::Text: return Quote(out, j.AsText());
        case Json::Array:
            out.Add('[');
            for (auto& item : j.Items()) {
                next();
                WriteTo(out, item, inner);
            }
            if (!first) line(indent);
            return out.Add(']');
        case Json::Object:
            out.Add('{');
            for (auto& m : j.Members()) {
                next();
                Quote(out, m.name);
                out.Add(':');
                if (indent >= 0) out.Add(' ');
                WriteTo(out, m.value, inner);
            }
            if (!first) line(indent);
            return out.Add('}');
    }
}

}  // namespace

std::string Json::Write(bool indented) const {
    thread_local TextWriter writer;  // It keeps its room for the next text.
    writer.Clear();
    WriteTo(writer, *this, indented ? 0 : -1);
    return std::string(writer.Text());
}

}  // namespace game
