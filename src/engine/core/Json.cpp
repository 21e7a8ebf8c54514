#include "engine/core/Json.h"

#include <simdjson.h>

#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>
#include <memory>

#include "engine/core/Text.h"

namespace game {
static const Json s_null;

Json::Json(std::string_view s) : m_kind(Text), m_length(static_cast<uint32_t>(s.size())) {
    if (s.size() > UINT32_MAX) throw JsonError("a text is too long");
    m_text = new char[s.size()];
    s.copy(m_text, s.size());
}

Json::Json(const Json& o) : m_kind(o.m_kind), m_int(o.m_int) {
    if (m_kind == Text)
        std::memcpy(m_text = new char[o.m_length], o.m_text, m_length = o.m_length);
    else if (m_kind == Array)
        CopyAll(m_items, o.m_items, o.m_length);
    else if (m_kind == Object)
        CopyAll(m_members, o.m_members, o.m_length);
}

template <class T> static void Delete(T* all, uint32_t count) {
    std::destroy_n(all, count);
    ::operator delete(all);
}

void Json::Free() {
    if (m_kind == Text)
        delete[] m_text;
    else if (m_kind == Array)
        Delete(m_items, m_length);
    else
        Delete(m_members, m_length);
}

template <class T> void Json::Reserve(T*& all, std::size_t count) {
    if (count == 0 || (all && count <= std::size_t(1) << m_room)) return;
    auto room = static_cast<uint8_t>(std::bit_width(count - 1));
    auto* larger = static_cast<T*>(::operator new(sizeof(T) << room));
    m_room = room;
    std::uninitialized_move_n(all, m_length, larger);
    Delete(std::exchange(all, larger), m_length);
}

template <class T> T& Json::Push(T*& all, T one) {
    constexpr std::size_t FIRST_ROOM = 4;  // Most lists and objects need no more.
    Reserve(all, all ? m_length + std::size_t(1) : FIRST_ROOM);
    return *new (all + m_length++) T(std::move(one));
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

Json& Json::Add(Json item) { return MakeArray().Push(m_items, std::move(item)); }

Json& Json::Append(std::string_view name, Json value) {
    return MakeObject().Push(m_members, Member{std::string(name), std::move(value)}).value;
}

Json& Json::Set(std::string_view name, Json value) {
    MakeObject();
    for (auto& m : std::span(m_members, m_length))
        if (m.name == name) return m.value = std::move(value);
    return Append(name, std::move(value));
}

bool operator==(const Json& a, const Json& b) {
    auto number = [](const Json& j) { return j.m_kind == Json::Int || j.m_kind == Json::Number; };
    if (a.m_kind == Json::Int && b.m_kind == Json::Int) return a.m_int == b.m_int;  // a double does not hold them all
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
    thread_local simdjson::dom::parser parser;
    simdjson::dom::element root;
    auto error = parser.parse(text.data(), text.size()).get(root);
    if (error) {
        std::string message = "JSON: ";
        message += Trim(text).empty() ? "the text is empty" : simdjson::error_message(error) + Place(text);
        throw JsonError(message);
    }
    return Convert(root);
}

// --- writing

// Returns the place of the first character from i on that must be escaped or checked.
static std::size_t EndOfPlain(std::string_view s, std::size_t i) {
    constexpr uint64_t ONES = 0x0101010101010101, TOPS = 0x80 * ONES;
    auto hasZero = [](uint64_t bytes) { return (bytes - ONES) & ~bytes & TOPS; };
    for (; i + 8 <= s.size(); i += 8) {  // Eight characters at once.
        uint64_t bytes;
        std::memcpy(&bytes, s.data() + i, sizeof bytes);
        bool isControl = ((bytes - 0x20 * ONES) & ~bytes & TOPS) != 0;
        if ((bytes & TOPS) || isControl || hasZero(bytes ^ '"' * ONES) || hasZero(bytes ^ '\\' * ONES)) break;
    }
    auto isPlain = [](unsigned char c) { return c >= 32 && c < 0x80 && c != '"' && c != '\\'; };
    while (i < s.size() && isPlain(static_cast<unsigned char>(s[i]))) ++i;
    return i;
}

static void Quote(std::string& out, std::string_view s) {
    out += '"';
    for (std::size_t i = 0; i < s.size();) {
        std::size_t start = i;
        i = EndOfPlain(s, i);
        out.append(s, start, i - start);
        if (i == s.size()) break;
        if (static_cast<unsigned char>(s[i]) >= 0x80) {  // one broken byte would make the whole text unreadable
            AppendUtf8(out, NextCodePoint(s, i));
            continue;
        }
        char c = s[i++];
        if (c == '"' || c == '\\') {
            out += '\\';
            out += c;
        } else if (c == '\n') {
            out += "\\n";
        } else if (c == '\t') {
            out += "\\t";
        } else {
            char b[8];
            std::snprintf(b, sizeof b, "\\u%04x", c);
            out += b;
        }
    }
    out += '"';
}

static void WriteNumber(std::string& out, double d) {
    if (!std::isfinite(d)) {
        out += "null";
        return;
    }
    char b[32];
    std::string_view text(b, static_cast<std::size_t>(std::to_chars(b, b + sizeof b, d).ptr - b));
    out += text;
    if (text.find_first_of(".e") == text.npos) out += ".0";
}

static void WriteTo(std::string& out, const Json& j, int indent) {
    auto line = [&](int depth) {
        if (depth < 0) return;
        out += '\n';
        out.append(static_cast<std::size_t>(depth) * 2, ' ');
    };
    int inner = indent < 0 ? -1 : indent + 1;
    bool first = true;
    auto next = [&] {
        if (!std::exchange(first, false)) out += ',';
        line(inner);
    };
    switch (j.GetKind()) {
        case Json::Null: out += "null"; break;
        case Json::Bool: out += j.AsBool() ? "true" : "false"; break;
        case Json::Int: out += std::to_string(j.AsInt()); break;
        case Json::Number: WriteNumber(out, j.AsNumber()); break;
        case Json::Text: Quote(out, j.AsText()); break;
        case Json::Array:
            out += '[';
            for (auto& item : j.Items()) {
                next();
                WriteTo(out, item, inner);
            }
            if (!first) line(indent);
            out += ']';
            break;
        case Json::Object:
            out += '{';
            for (auto& m : j.Members()) {
                next();
                Quote(out, m.name);
                out += indent < 0 ? ":" : ": ";
                WriteTo(out, m.value, inner);
            }
            if (!first) line(indent);
            out += '}';
            break;
    }
}

std::string Json::Write(bool indented) const {
    thread_local std::string buffer;  // It keeps its room, so that a long text need not grow step by step.
    buffer.clear();
    WriteTo(buffer, *this, indented ? 0 : -1);
    return buffer;
}

}  // namespace game
