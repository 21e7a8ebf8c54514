// Surroundings: what the groups and masks above an object do to all that is drawn there. Kept until the tree changes.
#pragma once
#include "engine/render/Mask.h"
#include "engine/render/Renderer.h"

namespace game {

struct Surroundings {
    using Key = std::array<uint64_t, 4>;  // Keys compare in drawing order.

    const Entity* owner = nullptr;  // It carries the components below. The outermost surroundings have none.
    const Surroundings* outer = nullptr;
    SortingGroup* sorting = nullptr;
    FadeGroup* fade = nullptr;
    Mask* mask = nullptr;
    Key places{};  // The sort keys of the groups. Groups nested inside the third count as one.
    std::size_t depth = 0;

    static const Surroundings& Of(const Entity& entity);
    static void Refresh();      // Updates the sort keys from the groups' settings.
    static uint32_t Version();  // It changes when earlier references become invalid.
    static void Add(SortingGroup& group);
    static void Add(FadeGroup& group);
    static void Add(Mask& mask);
    static void Remove(Component& group);

    static uint64_t Place(int layer, int order, int tree, int component = 0);
    float Alpha() const;
    // Returns the layer that cameras see it on. In a canvas, "Default" means the canvas's layer.
    int LayerOf(const Entity& entity) const;
    bool MeasuresInPixels() const;
    const Surroundings* Masked(const Entity& entity) const;  // Returns the nearest surroundings with a mask, or null.
};

}  // namespace game
