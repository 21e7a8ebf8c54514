// An enumeration that knows its names:   ENUM(AdType, ExtraMoves, RewardChest, ExtraLife = 5)
//   ToString(AdType::ExtraLife)   ParseEnum<AdType>("ExtraLife")   EnumOf(AdType()).names
// Values may be decimal or hexadecimal numbers, 1 << n, earlier names, and these joined by |.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace game {

struct EnumInfo {
    const char* type;
    std::vector<std::string> names;
    std::vector<int64_t> values;
    EnumInfo(const char* type, std::string_view list);
    EnumInfo Renamed(std::vector<std::string> names) const;  // The old names can still be parsed.
    const std::string* Find(int64_t value) const;
    bool TryParse(std::string_view name, int64_t& value) const;  // Tries the exact name, then any case, then a number.
    int64_t Parse(std::string_view name) const;                  // Throws an error that names the type.
    std::string Name(int64_t value) const;                       // Returns the number if no name has this value.
};

// ENUM_OF takes an underlying type, for flags beyond 32 bits. ENUM_MEMBER is for use inside a class.
#define ENUM(Type, ...) ENUM_OF(Type, int, __VA_ARGS__)
#define ENUM_OF(Type, Underlying, ...)                           \
    enum class Type : Underlying { __VA_ARGS__ };                \
    inline const ::game::EnumInfo& EnumOf(Type) {                \
        static const ::game::EnumInfo info(#Type, #__VA_ARGS__); \
        return info;                                             \
    }
#define ENUM_MEMBER(Type, ...)                                   \
    enum class Type : int { __VA_ARGS__ };                       \
    friend const ::game::EnumInfo& EnumOf(Type) {                \
        static const ::game::EnumInfo info(#Type, #__VA_ARGS__); \
        return info;                                             \
    }

// This gives the values other names on the wire, listed in the same order:
//   WIRE_NAMES(TextState, "unset", "upToDate", "outOfDate")
#define WIRE_NAMES(Type, ...)                                                       \
    inline const ::game::EnumInfo& WireEnumOf(Type) {                               \
        static const ::game::EnumInfo info = EnumOf(Type()).Renamed({__VA_ARGS__}); \
        return info;                                                                \
    }

// For enumerations whose values are joined:  FLAGS(BlastFlag)   a | b   Has(set, flag)
#define FLAGS(Type)                                                                                           \
    constexpr Type operator|(Type a, Type b) { return static_cast<Type>(::game::Bits(a) | ::game::Bits(b)); } \
    constexpr Type operator&(Type a, Type b) { return static_cast<Type>(::game::Bits(a) & ::game::Bits(b)); } \
    constexpr Type operator~(Type a) { return static_cast<Type>(~::game::Bits(a)); }                          \
    constexpr Type& operator|=(Type& a, Type b) { return a = a | b; }                                         \
    constexpr Type& operator&=(Type& a, Type b) { return a = a & b; }                                         \
    constexpr bool Has(Type set, Type flag) { return (set & flag) == flag; }

template <class E> constexpr auto Bits(E e) { return static_cast<std::underlying_type_t<E>>(e); }

template <class E>
std::string ToString(E e)
    requires requires { EnumOf(e); }
{
    return EnumOf(e).Name(static_cast<int64_t>(e));
}

template <class E> E ParseEnum(std::string_view name) { return static_cast<E>(EnumOf(E()).Parse(name)); }

template <class E> bool TryParseEnum(std::string_view name, E& value) {
    int64_t v;
    if (!EnumOf(E()).TryParse(name, v)) return false;
    value = static_cast<E>(v);
    return true;
}

}  // namespace game
