// The key of a localised text, as records and templates hold it.   "m_key": "QVMR_POPUPS/exitLevel"
#pragma once
#include "engine/core/Fields.h"

namespace game::ui {

struct LocalizationKey {
    std::string Value;

    bool Empty() const { return Value.empty(); }

    friend bool operator==(const LocalizationKey&, const LocalizationKey&) = default;
};

}  // namespace game::ui

namespace game {
template <> struct FieldTypeOf<ui::LocalizationKey> {  // A bare key is read, too.
    static constexpr FieldType value = {
        [](Fields& f, const Json& j, void* p) {
            auto& key = static_cast<ui::LocalizationKey*>(p)->Value;
            detail::stringType.read(f, j.GetKind() == Json::Object ? j["Value"] : j, &key);
        },
        [](Fields&, Json& j, const void* p) { j.Set("Value", static_cast<const ui::LocalizationKey*>(p)->Value); },
        &detail::Assign<ui::LocalizationKey>};
};
}  // namespace game
