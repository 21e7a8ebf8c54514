// Layers by name, for physics, cameras and drawing. Declared in content/settings/Layers.json, in order.
#pragma once
#include "engine/core/Game.h"

namespace game {

class Layers {
public:
    static constexpr int MOST = 32;
    static int Find(std::string_view name);  // an unknown name is an error, logged once, and gives 0, "Default"
    static const std::string& Name(int layer);
    static uint32_t Mask(std::initializer_list<std::string_view> names);
    static constexpr uint32_t ALL = ~0u;
    static bool Meet(int a, int b);  // whether colliders of the two layers touch

    static int FindSorting(std::string_view name);  // later ones are drawn above earlier ones
    static const std::string& SortingName(int layer);

    // Stored as their names.
    struct Sorting {
        int index = 0;
    };
};

namespace detail {
extern const FieldType sortingLayerType, layerMaskType;
}

struct LayerMask {  // [ "Touchable", "Booster" ] in content files
    uint32_t bits = Layers::ALL;

    operator uint32_t() const { return bits; }
};

template <> struct FieldTypeOf<Layers::Sorting> {
    static constexpr const FieldType& value = detail::sortingLayerType;
};

template <> struct FieldTypeOf<LayerMask> {
    static constexpr const FieldType& value = detail::layerMaskType;
};

}  // namespace game
