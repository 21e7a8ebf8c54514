// Variants of the image, and components that drive the image on their object.
#pragma once
#include "engine/Forward.h"
#include "engine/ui/Image.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

// Joins the vertices of a mesh into a grid of cells. They are listed row by row, from the lower left corner.
void AddGridTriangles(GraphicMesh& mesh, int columns, int rows);

// An image made of a fine grid, so that a vertex shader can bend it.
class MeshImage : public Image {
public:
    void Describe(Fields& f) override;
    void BuildMesh(GraphicMesh& mesh) override;

    Area GetDimensions() const { return DrawingArea(); }

private:
    int m_meshDimension = 50;  // This is the number of cells along the longer side.
};

// An image that shows only outside the nearest mask above it, such as a shade with a hole.
// It inverts that mask, so the mask should hold nothing else.
class InvertedMaskImage : public Image {
public:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Ref<Mask> m_invertedMask;
};

// Takes touches and draws nothing.
class EmptyGraphic : public Graphic {};

// Tells the image's shader where its sprite is in the atlas: "_SpriteUVa" holds the corner and the size.
class SpriteUVHandler : public Component {
public:
    void OnAwake() override;

    void OnEnabled() override { m_appliedSprite = nullptr; }

    void OnLateFrame() override;

private:
    Ref<Image> m_polyImage;
    Ref<Material> m_instanceMaterial;
    Ref<Sprite> m_appliedSprite;
    Ref<Texture> m_appliedTexture;
};

// Cycles the image through a list of sprites.
class ImageAnimation : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnUpdate() override;

    float speed = 1;  // The unit is cycles per second.

private:
    std::vector<Ref<Sprite>> m_sprites;
    bool m_setNativeSize = true, m_randomizeStartTime = false;
    Ref<Image> m_image;
    std::size_t m_currentFrame = 0;
    float m_time = 0;  // This is the phase, from 0 to 1.
};

}  // namespace game::ui
