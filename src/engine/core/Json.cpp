#include "engine/core/Json.h"

#include <simdjson.h>

#include <charconv>
#include <cmath>

#include "engine/core/Text.h"

namespace game {
static const Json s_null;
static const std::vector<Json> s_noItems;
static const std::vector<Json::Member> s_noMembers;

Json::Json(std::string_view s) : m_kind(Text) { m_text = new std::string(s); }

Json::Json(const Json& o) : m_kind(o.m_kind), m_int(o.m_int) {
    if (m_kind == Text)
        m_text = new std::string(*o.m_text);
    else if (m_kind == Array)
        m_items = new std::vector<Json>(*o.m_items);
    else if (m_kind == Object)
        m_members = new std::vector<Member>(*o.m_members);
}

void Json::Free() {
    if (m_kind == Text)
        delete m_text;
    else if (m_kind == Array)
        delete m_items;
    else
        delete m_members;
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

std::size_t Json::Size() const { return m_kind == Array ? m_items->size() : m_kind == Object ? m_members->size() : 0; }

const std::vector<Json>& Json::Items() const { return m_kind == Array ? *m_items : s_noItems; }

const std::vector<Json::Member>& Json::Members() const { return m_kind == Object ? *m_members : s_noMembers; }

const Json& Json::operator[](std::size_t i) const { return i < Items().size() ? Items()[i] : s_null; }

const Json& Json::operator[](std::string_view name) const {
    for (auto& m : Members())
        if (m.name == name) return m.value;
    return s_null;
}

Json& Json::MakeArray() {
    if (m_kind == Null) {
        m_items = new std::vector<Json>;
        m_kind = Array;
    }
    if (m_kind != Array) throw JsonError("an item was added to a value that is no list");
    return *this;
}

Json& Json::MakeObject() {
    if (m_kind == Null) {
        m_members = new std::vector<Member>;
        m_kind = Object;
    }
    if (m_kind != Object) throw JsonError("a member was set in a value that is no object");
    return *this;
}

Json& Json::Add(Json item) {
    MakeArray();
    m_items->push_back(std::move(item));
    return m_items->back();
}

Json& Json::Append(std::string_view name, Json value) {
    MakeObject();
    if (m_members->empty()) m_members->reserve(4);  // Most objects are this small, and then need one allocation.
    m_members->push_back({std::string(name), std::move(value)});
    return m_members->back().value;
}

Json& Json::Set(std::string_view name, Json value) {
    MakeObject();
    for (auto& m : *m_members)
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
    if (a.m_kind == Json::Array) return a.Items() == b.Items();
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
            list.MakeArray();
            for (auto item : simdjson::dom::array(e)) list.Add(Convert(item));
            return list;
        }
        case Type::OBJECT: {
            Json object;
            object.MakeObject();
            for (auto [name, value] : simdjson::dom::object(e)) object.Append(name, Convert(value));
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

static void Quote(std::string& out, std::string_view s) {
    out += '"';
    auto isPlain = [](unsigned char c) { return c >= 32 && c < 0x80 && c != '"' && c != '\\'; };
    for (std::size_t i = 0; i < s.size();) {
        std::size_t start = i;
        while (i < s.size() && isPlain(static_cast<unsigned char>(s[i]))) ++i;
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
    std::string out;
    WriteTo(out, *this, indented ? 0 : -1);
    return out;
}

}  // namespace game
