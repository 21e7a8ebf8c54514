#include "engine/core/Math.h"

#include <charconv>
#include <limits>

namespace game {

int ToInt(double v) {
    constexpr int SMALLEST = std::numeric_limits<int>::min();
    return v > -2147483649.0 && v < 2147483648.0 ? static_cast<int>(v) : SMALLEST;
}

int RoundHalfEven(double v) { return ToInt(std::nearbyint(v)); }

Vec2 Vec2::Turned(float degrees) const {
    float c = std::cos(Radians(degrees)), s = std::sin(Radians(degrees));
    return {x * c - y * s, x * s + y * c};
}

Color Color::FromHex(uint32_t rgb, float a) {
    auto part = [&](int shift) { return static_cast<float>(rgb >> shift & 255) / 255; };
    return {part(16), part(8), part(0), a};
}

bool Color::TryParse(std::string_view text, Color& color) {
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return false;
    uint32_t v;
    auto r = std::from_chars(text.data() + 1, text.data() + text.size(), v, 16);
    if (r.ec != std::errc() || r.ptr != text.data() + text.size()) return false;
    color = text.size() == 7 ? FromHex(v) : FromHex(v >> 8, static_cast<float>(v & 255) / 255);
    return true;
}

static uint32_t Byte(float v) { return static_cast<uint32_t>(Clamp01(v) * 255 + 0.5f); }

uint32_t Color::Packed() const { return Byte(r) | Byte(g) << 8 | Byte(b) << 16 | Byte(a) << 24; }

std::string Color::Text() const {
    char s[10];
    std::snprintf(s, sizeof s, a < 1 ? "#%02x%02x%02x%02x" : "#%02x%02x%02x", Byte(r), Byte(g), Byte(b), Byte(a));
    return s;
}

Area Area::Joined(const Area& o) const {
    return {{std::min(min.x, o.min.x), std::min(min.y, o.min.y)}, {std::max(max.x, o.max.x), std::max(max.y, o.max.y)}};
}

Affine Affine::Of(Vec2 at, float degrees, Vec2 scale) {
    if (degrees == 0) return {scale.x, 0, 0, scale.y, at};
    float c = std::cos(Radians(degrees)), s = std::sin(Radians(degrees));
    return {c * scale.x, s * scale.x, -s * scale.y, c * scale.y, at};
}

Affine Affine::operator*(const Affine& i) const {
    Vec2 x = Direction({i.a, i.b}), y = Direction({i.c, i.d});
    return {x.x, x.y, y.x, y.y, *this * i.at};
}

Affine Affine::Inverse() const {
    float det = a * d - b * c;
    if (std::abs(det) < 1e-12f) return {1, 0, 0, 1, -at};
    Affine r{d / det, -b / det, -c / det, a / det, {}};
    r.at = -r.Direction(at);
    return r;
}

Vec2 Affine::Scale() const {
    float x = std::hypot(a, b);
    return {x, x > 0 ? (a * d - b * c) / x : std::hypot(c, d)};
}

Area Affine::Bounds(const Area& l) const {
    Vec2 first = *this * l.min;
    return Area(first, first)
        .With(*this * l.max)
        .With(*this * Vec2(l.min.x, l.max.y))
        .With(*this * Vec2(l.max.x, l.min.y));
}

namespace detail {
void ReadNumbers(Fields& f, const Json& j, float* to, std::size_t least, std::size_t most) {
    if (!j) return;
    if (j.GetKind() != Json::Array || j.Size() < least || j.Size() > most)
        f.Fail("a list of " + std::to_string(least) + " numbers", j);
    for (std::size_t i = 0; i < j.Size(); ++i) FieldTypeOf<float>::value.read(f, j[i], to + i);
}

void WriteNumbers(Json& j, const float* from, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i) j.Add(WriteJson(from[i]));
}

static constexpr const char* AXES[] = {"x", "y", "z"};

void ReadVector(Fields& f, const Json& j, float* to, std::size_t least, std::size_t most) {
    if (j.GetKind() != Json::Object) return ReadNumbers(f, j, to, least, most);
    for (std::size_t i = 0; i < most; ++i) FieldTypeOf<float>::value.read(f, j[AXES[i]], to + i);
}

void WriteVector(Fields& f, Json& j, const float* from, std::size_t count) {
    if (f.Form() != JsonForm::Plain) return WriteNumbers(j, from, count);
    for (std::size_t i = 0; i < count; ++i) j.Append(AXES[i], WriteJson(from[i]));
}

void ReadColor(Fields& f, const Json& j, void* to) {
    if (j.GetKind() == Json::Array)
        ReadNumbers(f, j, static_cast<float*>(to), 3, 4);
    else if (j && !Color::TryParse(j.AsText(), *static_cast<Color*>(to)))
        f.Fail("a colour such as \"#ff8800\"", j);
}

void WriteColor(Fields&, Json& j, const void* from) { j = static_cast<const Color*>(from)->Text(); }
}  // namespace detail

}  // namespace game
