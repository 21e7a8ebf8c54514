// Layers by name, for physics, cameras and drawing. Declared in content/settings/Layers.json, in order.
#pragma once
#include "engine/core/Game.h"

namespace game {

class Layers {
public:
    static constexpr int MOST = 32;
    static int Find(std::string_view name);  // An unknown name is logged once as an error and gives 0, "Default".
    static const std::string& Name(int layer);
    static uint32_t Mask(std::initializer_list<std::string_view> names);
    static constexpr uint32_t ALL = ~0u;
    static bool Meet(int a, int b);  // Returns whether colliders of the two layers touch.

    static int FindSorting(std::string_view name);  // Later sorting layers are drawn above earlier ones.
    static const std::string& SortingName(int layer);

    // Layers are stored by name.
    struct Sorting {
        int index = 0;
    };
};

namespace detail {
extern const FieldType sortingLayerType, layerMaskType;
}

struct LayerMask {  // Content files write it as [ "Touchable", "Booster" ].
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
