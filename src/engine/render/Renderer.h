// Renderer: the base of everything that is seen: sprites, meshes, puppets, particles, texts and UI pictures alike.
// One order serves them all: sorting layer, then order, then place in the tree (later is nearer).
#pragma once
#include "engine/render/Painter.h"
#include "engine/scene/Component.h"
#include "engine/scene/Layers.h"

namespace game {

class Renderer : public Component {
public:
    void Describe(Fields& f) override;  // sortingLayer, order, material, color
    void OnEnabled() override;          // overrides call these two
    void OnDisabled() override;

    virtual void Draw(Painter& painter) = 0;  // in world units
    virtual Area Bounds() const = 0;          // in the world; what no camera sees is not drawn

    virtual float OwnAlpha() const { return 1; }  // on top of the alphas that Draw gives

    // Whether it consists of layers that lie over each other. When such a thing is faded, it is drawn at full strength
    // first and then faded as one; otherwise the lower layers would show through.
    virtual bool HasLayers() const { return false; }

    int SortingLayer() const { return m_sortingLayer.index; }

    void SetSortingLayer(int layer);

    int Order() const { return m_order; }

    void SetOrder(int order);

    Color Tint() const { return m_color; }

    void SetTint(Color color) { m_color = color; }

    const Ref<Material>& SharedMaterial() const { return m_material; }

    void SetMaterial(const Ref<Material>& material) { m_material = material; }

    Ref<Material> OwnMaterial();  // a copy for this renderer alone, made on first use

    MaterialValues& Overrides() { return m_overrides; }  // on top of the material, for this renderer alone

    void ClearOverrides() { m_overrides = {}; }

    // The length of one pixel of the art in the object's own units: 1 below a canvas, which measures in pixels.
    float ArtPixel() const;

protected:
    Layers::Sorting m_sortingLayer;
    int m_order = 0;
    Ref<Material> m_material;
    Color m_color;
    MaterialValues m_overrides;
    bool m_behind = false;  // what else its object draws

private:
    friend class Drawing;
    bool m_ownsMaterial = false;
    int m_component = 0;      // which of its object's it is: later ones are nearer
    std::size_t m_place = 0;  // among all renderers, in drawing order
};

// Sorts everything below its object as one: by this layer and order among others, by their own among themselves.
// The UI's canvases are such groups.
class SortingGroup : public Component {
public:
    enum class Rank { Ignored, Nested, Outermost };  // Outermost: whatever other groups it lies in

    virtual Rank GetRank() const { return Rank::Nested; }

    void Describe(Fields& f) override { f("sortingLayer", m_sortingLayer)("order", m_order); }

    void OnEnabled() override;
    void OnDisabled() override;

    int SortingLayer() const { return m_sortingLayer.index; }

    void SetSortingLayer(int layer);

    int Order() const { return m_order; }

    void SetOrder(int order);

    virtual bool MeasuresInPixels() const { return false; }  // what lies below it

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

    static float At(const Entity& entity);  // what all groups at and above an object leave of its alpha

private:
    float m_alpha = 1;
};

}  // namespace game
