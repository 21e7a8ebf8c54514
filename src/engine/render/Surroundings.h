// Surroundings: what the groups and masks above an object do to all that is drawn there. Kept until the tree changes.
#pragma once
#include "engine/render/Mask.h"
#include "engine/render/Renderer.h"

namespace game {

struct Surroundings {
    using Key = std::array<uint64_t, 4>;  // compares as the drawing order

    const Entity* owner = nullptr;  // carries the components below; none for the outermost surroundings
    const Surroundings* outer = nullptr;
    SortingGroup* sorting = nullptr;
    FadeGroup* fade = nullptr;
    Mask* mask = nullptr;
    Key places{};  // of the groups; those inside the third count as one
    std::size_t depth = 0;

    static const Surroundings& Of(const Entity& entity);
    static void Refresh();      // brings the places up to date with the groups' settings
    static uint32_t Version();  // another one when earlier references have ended
    static void Add(SortingGroup& group);
    static void Add(FadeGroup& group);
    static void Add(Mask& mask);
    static void Remove(Component& group);

    static uint64_t Place(int layer, int order, int tree, int component = 0);
    float Alpha() const;
    int LayerOf(const Entity& entity) const;  // by which cameras see it; in a canvas "Default" means the canvas's own
    bool MeasuresInPixels() const;
    const Surroundings* Masked(
        const Entity& entity) const;  // the nearest with a mask for what the object draws, or null
};

}  // namespace game
