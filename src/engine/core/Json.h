// Json: a parsed text in memory, and the untyped value of the game.
// Members keep their order; a missing one reads as null.
//   Json j = Json::Parse(text);   j["a"][2].AsInt();   j.Set("name", "Zoe");   j.Write();
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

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

    Json(Json&& o) noexcept : m_kind(o.m_kind), m_room(o.m_room), m_length(o.m_length), m_int(o.m_int) {
        o.m_kind = Null;
    }

    Json& operator=(Json o) noexcept {
        std::swap(m_kind, o.m_kind);
        std::swap(m_room, o.m_room);
        std::swap(m_length, o.m_length);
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

    std::string_view AsText() const [[clang::lifetimebound]] {
        return m_kind == Text ? std::string_view(m_text, m_length) : std::string_view();
    }

    std::size_t Size() const;
    const Json& operator[](std::size_t i) const [[clang::lifetimebound]];

    const Json& operator[](int i) const [[clang::lifetimebound]] { return (*this)[static_cast<std::size_t>(i)]; }

    const Json& operator[](std::string_view name) const [[clang::lifetimebound]];

    const Json& operator[](const char* name) const [[clang::lifetimebound]] { return (*this)[std::string_view(name)]; }

    std::span<const Json> Items() const [[clang::lifetimebound]];      // Empty if this is not an array.
    std::span<const Member> Members() const [[clang::lifetimebound]];  // Empty if this is not an object.
    Json& Add(Json item);                                              // Turns a null into an array.
    Json& Set(std::string_view name, Json value);     // Turns a null into an object. Replaces a member of that name.
    Json& Append(std::string_view name, Json value);  // A faster Set for a name that is known to be new.
    Json& MakeObject(std::size_t room = 0);           // Room for that many members is made at once.
    Json& MakeArray(std::size_t room = 0);
    friend bool operator==(const Json& a, const Json& b);

private:
    void Free();
    template <class T> void Reserve(T*& all, std::size_t count);
    template <class T, class M> T& Push(T*& all, M make);  // The new value is made in its place.
    template <class T> void CopyAll(T*& all, const T* from, uint32_t count);
    Kind m_kind = Null;
    uint8_t m_room = 0;     // A list or an object has room for 2 to this power.
    uint32_t m_length = 0;  // The number of characters, items or members.

    union {
        bool m_bool;
        int64_t m_int = 0;
        double m_number;
        char* m_text;   // It has no final zero.
        Json* m_items;  // Null until there is a first item.
        Member* m_members;
    };
};

struct Json::Member {
    std::string name;
    Json value;
};

using Value = Json;  // Use this name for data that never was a JSON text.

}  // namespace game
