// Json: a parsed text in memory, and the untyped value of the game.
// Members keep their order; a missing one reads as null.
//   Json j = Json::Parse(text);   j["a"][2].AsInt();   j.Set("name", "Zoe");   j.Write();
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Log.h"

namespace game {

struct JsonError : Error {
    using Error::Error;
};

class Json {
public:
    enum Kind : uint8_t { Null, Bool, Int, Number, Text, Array, Object };
    struct Member;

    Json() {}

    Json(bool b) : m_kind(Bool) { m_bool = b; }

    Json(int i) : Json(static_cast<int64_t>(i)) {}

    Json(int64_t i) : m_kind(Int) { m_int = i; }

    Json(double d) : m_kind(Number) { m_number = d; }

    Json(std::string_view s);

    Json(const char* s) : Json(std::string_view(s)) {}

    Json(const std::string& s) : Json(std::string_view(s)) {}

    Json(const Json&);

    Json(Json&& o) noexcept : m_kind(o.m_kind), m_int(o.m_int) { o.m_kind = Null; }

    Json& operator=(Json o) noexcept {
        std::swap(m_kind, o.m_kind);
        std::swap(m_int, o.m_int);
        return *this;
    }

    ~Json() {
        if (m_kind >= Text) Free();
    }

    static Json Parse(std::string_view text);  // Throws a JsonError with line and column.
    std::string Write(bool indented = false) const;

    Kind GetKind() const { return m_kind; }

    explicit operator bool() const { return m_kind != Null; }

    bool AsBool(bool otherwise = false) const;
    int64_t AsInt(int64_t otherwise = 0) const;  // Also converts a fraction, or a text that holds a number.
    double AsNumber(double otherwise = 0) const;

    std::string_view AsText() const { return m_kind == Text ? std::string_view(*m_text) : std::string_view(); }

    std::size_t Size() const;
    const Json& operator[](std::size_t i) const;

    const Json& operator[](int i) const { return (*this)[static_cast<std::size_t>(i)]; }

    const Json& operator[](std::string_view name) const;

    const Json& operator[](const char* name) const { return (*this)[std::string_view(name)]; }

    const std::vector<Json>& Items() const;           // Empty if this is not an array.
    const std::vector<Member>& Members() const;       // Empty if this is not an object.
    Json& Add(Json item);                             // Turns a null into an array.
    Json& Set(std::string_view name, Json value);     // Turns a null into an object. Replaces a member of that name.
    Json& Append(std::string_view name, Json value);  // A faster Set for a name that is known to be new.
    Json& MakeObject();
    Json& MakeArray();
    friend bool operator==(const Json& a, const Json& b);

private:
    void Free();
    Kind m_kind = Null;

    union {
        bool m_bool;
        int64_t m_int = 0;
        double m_number;
        std::string* m_text;
        std::vector<Json>* m_items;
        std::vector<Member>* m_members;
    };
};

struct Json::Member {
    std::string name;
    Json value;
};

using Value = Json;  // Use this name for data that never was a JSON text.

}  // namespace game
