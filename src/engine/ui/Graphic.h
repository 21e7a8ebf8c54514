// Graphic: what is drawn on a rectangle of the UI and catches touches there. By itself it draws nothing: a touch area.
#pragma once
#include "engine/Forward.h"
#include "engine/render/Renderer.h"

namespace game {

struct GraphicMesh {
    Ref<Texture> texture;
    std::vector<Vertex> vertices;  // In the object's own space.
    std::vector<uint16_t> indices;

    void AddVertex(Vec2 at, Vec2 uv, uint32_t color);
    void AddTriangle(std::size_t a, std::size_t b, std::size_t c);
};

// A component on the same object that bends, colours or adds to a graphic's mesh each time it is made.
struct IMeshModifier {
    virtual ~IMeshModifier() = default;
    virtual void ModifyMesh(GraphicMesh& mesh) = 0;
};

class Graphic : public Renderer {
public:
    // The fields are sortingLayer, order, material, color, touchable and touchMargin.
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    static const std::vector<Graphic*>& All();  // Returns the active graphics.
    void Draw(Painter& painter) override;
    Area Bounds() const override;

    virtual void BuildMesh(GraphicMesh&) {}  // Builds in the object's own space, with MeshColor.

    Color MeshColor() const { return m_color * m_shade; }

    void MarkDirty() { m_built = false; }  // The mesh is rebuilt before it is next drawn.

    bool IsTouchable() const { return m_touchable; }  // When false, touches pass through it.

    void SetTouchable(bool touchable) { m_touchable = touchable; }

    void SetTouchSlack(Vec2 slack) { m_touchSlack = slack; }  // Extends the touch area further, temporarily.

    bool Contains(Vec2 local) const;

    virtual bool AcceptsTouch(Vec2 /*local*/) const { return true; }  // Called for points inside the rectangle.

    // The shade is a second colour that multiplies the first. Controls show their state with it. It fades in real time.
    void FadeShade(Color to, float seconds);

    Color Shade() const { return m_shade; }

private:
    void Rebuild();
    GraphicMesh m_mesh;
    std::vector<Vertex> m_placed;  // The mesh in world space.
    uint32_t m_moves = 0, m_changes = 0;
    Color m_builtColor, m_shade;
    Ref<Tween> m_fading;
    Vec2 m_touchMargin, m_touchSlack;
    bool m_touchable = true, m_built = false;
};

}  // namespace game
