// Camera: shows a part of the world on the screen. Several draw over each other, by depth, each only its layers.
// Screen points are in pixels from the lower left corner; viewport points are fractions of the screen.
#pragma once
#include "engine/render/Texture.h"
#include "engine/scene/Component.h"
#include "engine/scene/Layers.h"

namespace game {

class Screen {
public:
    static constexpr Vec2 DEFAULT_SIZE{540, 960};

    // The game is laid out for shapes from 9:21 to 3:4. Returns the middle part of a window that has such a shape.
    static Area FitInto(Vec2 window);

    static Vec2 Size() { return s_size; }  // In pixels.

    static float Aspect() { return s_size.x / s_size.y; }

    static Area SafeArea() { return s_safe; }  // The pixels that no notch or rounded corner covers.

    static void SetSize(Vec2 pixels, std::optional<Area> safe = {});  // Fires OnChanged.
    static Actions<>& OnChanged();

private:
    static inline Vec2 s_size = DEFAULT_SIZE;
    static inline Area s_safe{{0, 0}, DEFAULT_SIZE};
};

class Camera : public Component {
public:
    void Describe(Fields& f) override;  // The fields are size, depth, layers and background.
    void OnEnabled() override;
    void OnDisabled() override;

    static std::vector<Ref<Camera>> All();  // Returns the active cameras, lowest depth first.
    static Ref<Camera> WithTag(std::string_view tag);

    // Returns the world units from the centre to the top edge. It grows on a narrow screen, to keep the least width in
    // view.
    float HalfHeight() const { return std::max(m_size, m_leastWidth / 2 / Aspect()); }

    void SetHalfHeight(float size) { m_size = size; }

    void SetLeastWidth(float width) { m_leastWidth = width; }

    Vec2 ViewSize() const { return {2 * HalfHeight() * Aspect(), 2 * HalfHeight()}; }

    Area View() const;

    float Aspect() const { return m_aspect > 0 ? m_aspect : Screen::Aspect(); }  // Width divided by height.

    float Depth() const { return m_depth; }

    void SetDepth(float depth) { m_depth = depth; }

    LayerMask Mask() const { return m_layers; }

    void SetMask(LayerMask mask) { m_layers = mask; }

    std::optional<Color> Background() const { return m_background; }

    void SetBackground(std::optional<Color> color) { m_background = color; }

    // Draws into a texture instead of the screen, each frame before the others: Texture::ForDrawing(1024, 1024).
    const Ref<Texture>& Target() const { return m_target; }

    void SetTarget(const Ref<Texture>& texture) { m_target = texture; }

    Vec2 ToScreen(Vec2 world) const;
    Vec2 ToWorld(Vec2 screen) const;
    Vec2 ToViewport(Vec2 world) const;
    Vec2 FromViewport(Vec2 fraction) const;

    class Shape {  // While it exists, the camera's view has this shape instead of the screen's.
    public:
        Shape(const Camera& camera, float aspect) : m_camera(camera), m_before(camera.m_aspect) {
            camera.m_aspect = aspect;
        }

        ~Shape() { m_camera.m_aspect = m_before; }

        Shape(const Shape&) = delete;

    private:
        const Camera& m_camera;
        float m_before;
    };

private:
    float m_size = 3, m_leastWidth = 0, m_depth = 0;
    mutable float m_aspect = 0;
    LayerMask m_layers;
    Ref<Texture> m_target;
    std::optional<Color> m_background;  // Without one, the camera draws over what is already there.
};

}  // namespace game
