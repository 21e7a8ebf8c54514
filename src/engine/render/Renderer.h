// Renderer: the base of everything that is seen: sprites, meshes, puppets, particles, texts and UI pictures alike.
// One order serves them all: sorting layer, then order, then place in the tree (later is nearer).
#pragma once
#include "engine/render/Painter.h"
#include "engine/scene/Component.h"
#include "engine/scene/Layers.h"

namespace game {

class Renderer : public Component {
public:
    void Describe(Fields& f) override;  // The fields are sortingLayer, order, material and color.
    void OnEnabled() override;          // Overrides must call these two.
    void OnDisabled() override;

    virtual void Draw(Painter& painter) = 0;  // Draws in world units.
    virtual Area Bounds() const = 0;          // Returns world bounds. What no camera sees is not drawn.

    virtual float OwnAlpha() const { return 1; }  // It multiplies the alphas that Draw gives.

    // Returns true if its parts overlap. Such a renderer is drawn opaque first and then faded as a whole; otherwise the
    // lower parts would show through.
    virtual bool HasLayers() const { return false; }

    int SortingLayer() const { return m_sortingLayer.index; }

    void SetSortingLayer(int layer);

    int Order() const { return m_order; }

    void SetOrder(int order);

    Color Tint() const { return m_color; }

    void SetTint(Color color) { m_color = color; }

    const Ref<Material>& SharedMaterial() const { return m_material; }

    void SetMaterial(const Ref<Material>& material) { m_material = material; }

    Ref<Material> OwnMaterial();  // Returns a copy for this renderer alone, made on first use.

    // These override the material's values for this renderer alone.
    MaterialValues& Overrides() { return m_overrides; }

    void ClearOverrides() { m_overrides = {}; }

    // Returns the size of one art pixel in the object's own units. Below a canvas it is 1.
    float ArtPixel() const;

protected:
    Layers::Sorting m_sortingLayer;
    int m_order = 0;
    Ref<Material> m_material;
    Color m_color;
    MaterialValues m_overrides;
    bool m_behind = false;  // If true, it is drawn behind the other renderers of its object.

private:
    friend class Drawing;
    bool m_ownsMaterial = false;
    int m_component = 0;      // Its index among the object's components. Later ones are nearer.
    std::size_t m_place = 0;  // Its index among all renderers, in drawing order.
};

// Sorts everything below its object as one: by this layer and order among others, by their own among themselves.
// The UI's canvases are such groups.
class SortingGroup : public Component {
public:
    enum class Rank { Ignored, Nested, Outermost };  // An Outermost group ignores the groups around it.

    virtual Rank GetRank() const { return Rank::Nested; }

    void Describe(Fields& f) override { f("sortingLayer", m_sortingLayer)("order", m_order); }

    void OnEnabled() override;
    void OnDisabled() override;

    int SortingLayer() const { return m_sortingLayer.index; }

    void SetSortingLayer(int layer);

    int Order() const { return m_order; }

    void SetOrder(int order);

    // Returns true if the objects below it are measured in pixels.
    virtual bool MeasuresInPixels() const { return false; }

protected:
    Layers::Sorting m_sortingLayer;
    int m_order = 0;
};

// Fades everything below its object, whatever draws it.
class FadeGroup : public Component {
public:
    void Describe(Fields& f) override { f("alpha", m_alpha); }

    void OnEnabled() override;
    void OnDisabled() override;

    float Alpha() const { return m_alpha; }

    void SetAlpha(float alpha) { m_alpha = alpha; }

    static float At(const Entity& entity);  // Returns the product of the alphas of all groups at and above an object.

private:
    float m_alpha = 1;
};

}  // namespace game
