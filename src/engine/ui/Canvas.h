// Canvas: a surface for UI. The topmost one fills the view of its camera and is measured in design pixels: a screen of
// 1080 x 1920 shows exactly that, wider and taller ones show more, never less. A canvas below another one belongs to
// it, and may have a sorting of its own.
#pragma once
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"

namespace game {

class Canvas : public SortingGroup {
public:
    void Describe(Fields& f) override;  // The fields are sortingLayer, order, overrideSorting, camera, design and fill.
    void OnEnabled() override;
    void OnDisabled() override;

    static Ref<Canvas> Of(const Entity& entity);  // Returns the nearest canvas at or above the object, or null.
    static Ref<Canvas> RootOf(const Entity& entity);
    bool IsRoot() const;
    Ref<Canvas> Root() const;

    // A canvas below another is drawn in its place in the tree; with this it takes its sorting layer and order among
    // all canvases instead.
    bool OverridesSorting() const { return m_overrideSorting; }

    void SetOverrideSorting(bool override) { m_overrideSorting = override; }

    Rank GetRank() const override;

    bool MeasuresInPixels() const override { return true; }

    // Returns the root canvas's camera: the one set, else the one tagged "UICamera", else the topmost that sees it.
    Ref<Camera> GetCamera() const;
    void SetCamera(const Ref<Camera>& camera);
    float ScaleFactor() const;  // Screen pixels per unit of the canvas.

    Vec2 FromScreen(Vec2 pixel) const;  // Returns a point in the canvas's own space, measured from its centre.
    Vec2 ToScreen(Vec2 point) const;

    void Fit();            // Fits it to the camera and the screen. This runs before layout in every frame.
    static void FitAll();  // Fits all root canvases.

private:
    Ref<Camera> m_camera;
    Vec2 m_design{1080, 1920};
    bool m_overrideSorting = false;
    bool m_fill = true;  // When false, the canvas is in the world and has a size of its own.
};

// A canvas takes touches only with a raycaster on its object, a nested one with its own. Switch it off to block input.
class Raycaster : public Component {};

// Keeps its rectangle, which fills the canvas, clear of notches and rounded corners.
class SafeArea : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;
    void Fit();
};

}  // namespace game
