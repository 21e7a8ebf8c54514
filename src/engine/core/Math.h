// Numbers in the plane: vectors, colours, areas and placements. Angles are in degrees, counter-clockwise.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>

#include "engine/core/Fields.h"

namespace game {

// Supplies the small value types for work in the plane and describes to the field system how they
// are stored. Operators return new values and leave their operands alone; only the compound
// assignments change an object. Vectors and areas are handed to the readers and writers at the end
// as a pointer to their first float, so the order of their members is also the order of the
// numbers in a file. Adding, removing or reordering members therefore changes the stored format.
constexpr float PI = 3.14159265f;

inline float Radians(float degrees) { return degrees * (PI / 180); }

inline float Degrees(float radians) { return radians * (180 / PI); }

// t is not limited to 0..1, so values outside it extrapolate: from 10 to 20, a t of 1.5 gives 25.
// With an integer T the result loses its fraction when it is returned.
template <class T> T Lerp(const T& a, const T& b, float t) { return a + (b - a) * t; }

// Unlike std::clamp, defined for low > high too: low wins.
template <class T> T Clamp(T v, T low, T high) { return v > high ? (low > high ? low : high) : v < low ? low : v; }

// NaN comes back as NaN, because both comparisons in Clamp are false for it.
inline float Clamp01(float v) { return Clamp(v, 0.0f, 1.0f); }

int ToInt(double v);  // Drops the fraction. NaN and values out of range give the smallest int.
int RoundHalfEven(double v);

struct Vec2 {
    float x = 0, y = 0;
    constexpr Vec2() = default;

    constexpr Vec2(float x, float y) : x(x), y(y) {}

    friend constexpr Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }

    friend constexpr Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }

    friend constexpr Vec2 operator-(Vec2 a) { return {-a.x, -a.y}; }

    // Multiplies component by component, as for a scale per axis; Dot and Cross are the other
    // products.
    friend constexpr Vec2 operator*(Vec2 a, Vec2 b) { return {a.x * b.x, a.y * b.y}; }

    friend constexpr Vec2 operator*(Vec2 a, float s) { return {a.x * s, a.y * s}; }

    friend constexpr Vec2 operator*(float s, Vec2 a) { return a * s; }

    friend constexpr Vec2 operator/(Vec2 a, float s) { return {a.x / s, a.y / s}; }

    Vec2& operator+=(Vec2 b) { return *this = *this + b; }

    Vec2& operator-=(Vec2 b) { return *this = *this - b; }

    Vec2& operator*=(float s) { return *this = *this * s; }

    // Compares the floats exactly, so results that differ by rounding are unequal and a vector
    // that holds NaN does not even equal itself.
    friend constexpr bool operator==(Vec2, Vec2) = default;

    float Length() const { return std::hypot(x, y); }

    // Saves the root when only comparing lengths; the other side must then be squared too, such as
    // 25 for a limit of 5.
    constexpr float LengthSquared() const { return x * x + y * y; }

    Vec2 Normalized() const {
        float l = Length();
        // A vector too short to have a reliable direction gives zero instead of a division by
        // almost nothing. A NaN length also ends here, since the comparison fails.
        return l > 1e-6f ? *this / l : Vec2();
    }

    Vec2 Turned(float degrees) const;

    // Ranges from -180 to 180: (0, 1) gives 90 and (0, -1) gives -90. The zero vector gives 0.
    float Angle() const { return Degrees(std::atan2(y, x)); }

    bool IsFinite() const { return std::isfinite(x) && std::isfinite(y); }
};

constexpr float Dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }

// Positive when b lies counter-clockwise of a, as (1, 0) and (0, 1) give 1; zero when they are
// parallel.
constexpr float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

inline float Distance(Vec2 a, Vec2 b) { return (a - b).Length(); }

struct Vec3 {  // A stored position with its depth.
    float x = 0, y = 0, z = 0;
    constexpr Vec3() = default;

    constexpr Vec3(float x, float y, float z = 0) : x(x), y(y), z(z) {}

    // Not explicit, so a Vec2 can be passed where a Vec3 is expected and gets depth 0. The way
    // back drops the depth and must be spelled XY().
    constexpr Vec3(Vec2 v, float z = 0) : x(v.x), y(v.y), z(z) {}

    constexpr Vec2 XY() const { return {x, y}; }

    friend constexpr Vec3 operator+(Vec3 a, Vec3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }

    friend constexpr Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }

    friend constexpr Vec3 operator*(Vec3 a, float s) { return {a.x * s, a.y * s, a.z * s}; }

    friend constexpr bool operator==(Vec3, Vec3) = default;
};

struct Color {  // The alpha is not premultiplied.
    float r = 1, g = 1, b = 1, a = 1;
    constexpr Color() = default;

    constexpr Color(float r, float g, float b, float a = 1) : r(r), g(g), b(b), a(a) {}

    static Color FromHex(uint32_t rrggbb, float a = 1);
    static bool TryParse(std::string_view text, Color& color);  // Accepts "#ff8800" and "#ff8800cc".
    std::string Text() const;

    // Replaces the alpha rather than multiplying it by the old one.
    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }

    uint32_t Packed() const;  // Returns 0xAABBGGRR.

    // Nothing is clamped and alpha takes part: the sum of two opaque colours has an alpha of 2.
    friend constexpr Color operator+(Color a, Color b) { return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a}; }

    friend constexpr Color operator-(Color a, Color b) { return {a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a}; }

    friend constexpr Color operator*(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }

    // Scales alpha as well. To darken a colour but keep its opacity, multiply by a Color whose
    // alpha is 1.
    friend constexpr Color operator*(Color a, float s) { return {a.r * s, a.g * s, a.b * s, a.a * s}; }

    friend constexpr bool operator==(const Color&, const Color&) = default;
};

struct Area {  // An axis-aligned rectangle.
    // min must not exceed max on either axis; nothing here reorders them, and swapped corners make
    // Contains false for all points. A default Area is the single point at the origin, not an
    // empty area.
    Vec2 min, max;
    constexpr Area() = default;

    constexpr Area(Vec2 min, Vec2 max) : min(min), max(max) {}

    // A center of (5, 5) and a size of (4, 2) give (3, 4) to (7, 6). A negative size would swap
    // the corners.
    static constexpr Area Around(Vec2 center, Vec2 size) { return {center - size * 0.5f, center + size * 0.5f}; }

    constexpr Vec2 Size() const { return max - min; }

    constexpr Vec2 Center() const { return (min + max) * 0.5f; }

    // All four edges count as inside, so a point on a shared edge belongs to both neighbours.
    constexpr bool Contains(Vec2 p) const { return p.x >= min.x && p.x <= max.x && p.y >= min.y && p.y <= max.y; }

    // Areas that merely touch at an edge or corner overlap too, in line with Contains.
    constexpr bool Overlaps(const Area& o) const {
        return min.x <= o.max.x && max.x >= o.min.x && min.y <= o.max.y && max.y >= o.min.y;
    }

    Area Joined(const Area& o) const;

    Area With(Vec2 p) const { return Joined({p, p}); }

    friend constexpr bool operator==(const Area&, const Area&) = default;
};

struct Affine {                        // A transform in the plane: rotation, scale, shear and translation.
    float a = 1, b = 0, c = 0, d = 1;  // The x axis is (a, b) and the y axis is (c, d).
    Vec2 at;
    static Affine Of(Vec2 at, float degrees, Vec2 scale);

    // The axes are applied first and the translation last. With a = 0, b = 1, c = -1, d = 0 and at
    // = (5, 0), a quarter turn, the point (1, 0) goes to (5, 1).
    constexpr Vec2 operator*(Vec2 p) const { return {a * p.x + c * p.y + at.x, b * p.x + d * p.y + at.y}; }

    // Leaves out the translation, for offsets and directions, which have no position.
    constexpr Vec2 Direction(Vec2 v) const { return {a * v.x + c * v.y, b * v.x + d * v.y}; }

    Affine operator*(const Affine& inner) const;
    Affine Inverse() const;  // A transform that has no inverse gives the identity at its position.

    // Measures the turned x axis only, so a negative x scale shows up as a half turn.
    float Angle() const { return Degrees(std::atan2(b, a)); }

    Vec2 Scale() const;  // A mirrored transform has a negative y.

    // The determinant is the factor by which areas grow, and its root is the matching factor for
    // lengths: scales of 4 and 1 give 2. Without abs, a mirrored transform would give NaN.
    float MeanScale() const { return std::sqrt(std::abs(a * d - b * c)); }

    Area Bounds(const Area& local) const;
    friend constexpr bool operator==(const Affine&, const Affine&) = default;
};

// Content files write [x, y], [x, y, z] and "#rrggbb". The plain form writes { "x": 1, "y": 2 }, which is always read
// too.
namespace detail {
void ReadNumbers(Fields&, const Json&, float* to, std::size_t least, std::size_t most);
void WriteNumbers(Json&, const float* from, std::size_t count);
void ReadVector(Fields&, const Json&, float* to, std::size_t least, std::size_t most);
void WriteVector(Fields&, Json&, const float* from, std::size_t count);
void ReadColor(Fields&, const Json&, void* to);
void WriteColor(Fields&, Json&, const void* from);
// V must begin with N adjacent floats, because the object's address is used as a float pointer.
template <class V, std::size_t N, std::size_t LEAST>
constexpr FieldType vectorType = {
    [](Fields& f, const Json& j, void* p) { ReadVector(f, j, static_cast<float*>(p), LEAST, N); },
    [](Fields& f, Json& j, const void* p) { WriteVector(f, j, static_cast<const float*>(p), N); }, &Assign<V>};
}  // namespace detail

template <> struct FieldTypeOf<Vec2> {
    static constexpr const FieldType& value = detail::vectorType<Vec2, 2, 2>;
};

template <> struct FieldTypeOf<Vec3> {
    // Takes two or three numbers, so the depth may be left out.
    static constexpr const FieldType& value = detail::vectorType<Vec3, 3, 2>;
};

// Goes straight to the number functions with exactly four values, since the x and y form does not
// fit two corners.
template <> struct FieldTypeOf<Area> {  // It is written as [left, bottom, right, top].
    static constexpr FieldType value = {
        [](Fields& f, const Json& j, void* p) { detail::ReadNumbers(f, j, static_cast<float*>(p), 4, 4); },
        [](Fields&, Json& j, const void* p) { detail::WriteNumbers(j, static_cast<const float*>(p), 4); },
        &detail::Assign<Area>};
};

template <> struct FieldTypeOf<Color> {
    static constexpr FieldType value = {&detail::ReadColor, &detail::WriteColor, &detail::Assign<Color>};
};

}  // namespace game
