/*
 * Reads and writes the parts of a key whose layout depends on the value's type. The count that
 * ReadKeyValue returns tells the caller where ReadKeyEase must look for the easing.
 */
#include "engine/tween/ClipKeys.h"

namespace game::detail {

static bool IsNumber(const Json& j) { return j.GetKind() == Json::Int || j.GetKind() == Json::Number; }

std::size_t ReadKeyValue(Fields& f, const Json& key, Vec2& value) {
    if (!IsNumber(key[1]) || !IsNumber(key[2])) f.Fail("a key [time, x, y]", key);
    value = {static_cast<float>(key[1].AsNumber()), static_cast<float>(key[2].AsNumber())};
    return 2;
}

std::size_t ReadKeyValue(Fields& f, const Json& key, Stretch& value) {
    // The entry at 2 decides: [0, 2, 3] scales by 2 and 3, while [0, 2, "OutBack"] scales both
    // axes by 2 and leaves that entry to the easing.
    if (IsNumber(key[2])) return ReadKeyValue(f, key, static_cast<Vec2&>(value));
    FieldTypeOf<float>::value.read(f, key[1], &value.x);
    value.y = value.x;
    return 1;
}

void ReadKeyEase(Fields& f, const Json& key, std::size_t at, Ease& ease) {
    if (key.Size() > at + 1) f.Fail("a key [time, value, easing]", key);
    if (key.Size() > at) FieldTypeOf<Ease>::value.read(f, key[at], &ease);
}

void WriteKeyValue(Json& key, const Vec2& value) { WriteNumbers(key, &value.x, 2); }

}  // namespace game::detail
