// Ground is the terrain of a level. It turns a path into a filled shape, pictures along its edge and a collider.
//   "Ground": { "look": "ground/Meadow", "points": [ { "at": [-2, 0] }, { "at": [2, 0.3] }, { "at": [2, -3] } ] }
//   ground->ClearPath();  ground->InsertPoint(0, {...});  ...  ground->Rebuild();
// An open path is the surface of a ground that reaches down some way below it. The collider is a component of the same
// object, which may have settings of its own.
#pragma once
#include "engine/physics/Path.h"
#include "engine/render/Renderer.h"
#include "engine/render/Sprite.h"

namespace game {

// Chooses the picture along an edge. ByAngle takes that of the side which the edge faces.
ENUM(GroundSide, ByAngle, Top, Left, Right, Bottom)

struct PathPointData {  // Describes the edge from one point to the next.
    GroundSide directionOverride = GroundSide::ByAngle;
    std::vector<int> cutOverrides;  // The first entry is where an edge begins in its picture, in quarters.
    float scale = 1;                // Scales the edge's thickness.

    void Describe(Fields& f) {
        f.Number("directionOverride", directionOverride)("cutOverrides", cutOverrides)("scale", scale);
    }
};

struct GroundPoint : PathPoint {
    PathPointData data;
    void Describe(Fields& f);
};

// Normal fills the inside of the path. Invert fills the outside, for caves, and flips the edge.
ENUM(PathSectionMode, Normal, Invert, None)
// Mesh3D stops nothing, but a query for ground at a point finds it.
ENUM(PathColliderMode, None, Polygon2D, Edge2D, Mesh3D)

// GroundMaterial is the look of a kind of ground. Its pictures must tile. A side without a picture has only the rim.
class GroundMaterial : public ConfigAsset {
public:
    void Describe(Fields& f) override;
    const Ref<Sprite>& Side(GroundSide side) const;
    Ref<Sprite> fill, top, left, right, bottom;
    Color color;  // Tints the filling.
    // The rim is a line along the border; the shade darkens towards it.
    Color rim{0, 0, 0, 0.6f}, shade{0, 0, 0, 0.35f};
    float rimWidth = 0.02f, shadeWidth = 0.25f;  // In world units.
};

class GroundMesh;

class Ground : public Renderer {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    const std::vector<GroundPoint>& Points() const { return m_points; }

    void ClearPath() { m_points.clear(); }

    void InsertPoint(std::size_t index, GroundPoint point);

    bool IsClosed() const { return m_closed; }

    void SetClosed(bool closed) { m_closed = closed; }

    PathSectionMode Fill() const { return m_fill; }

    void SetFill(PathSectionMode mode) { m_fill = mode; }

    PathSectionMode Edge() const { return m_edge; }

    void SetEdge(PathSectionMode mode) { m_edge = mode; }

    PathColliderMode ColliderMode() const { return m_collider; }

    void SetColliderMode(PathColliderMode mode) { m_collider = mode; }

    void Rebuild();  // Call it after changing any of the above.

    const Ref<GroundMaterial>& Look() const { return m_look; }

    void SetLook(const Ref<GroundMaterial>& look);  // Takes effect at once.

    void Draw(Painter& painter) override;
    Area Bounds() const override;

private:
    struct Batch {
        Ref<Texture> texture;
        std::vector<Vertex> vertices;  // In the object's own space.
        std::vector<uint16_t> indices;
    };

    friend GroundMesh;
    void BuildPicture(GroundMesh& mesh);
    void BuildCollider(const GroundMesh& mesh);

    std::vector<GroundPoint> m_points;
    bool m_closed = true;
    PathSectionMode m_fill = PathSectionMode::Normal, m_edge = PathSectionMode::Normal;
    PathColliderMode m_collider = PathColliderMode::Polygon2D;
    float m_depth = 1;  // How far the ground reaches below an open path, or around an inverted one.
    Ref<GroundMaterial> m_look;

    std::vector<Batch> m_batches;
    std::vector<Vertex> m_placed;  // Holds one batch in world space while it is drawn.
    Area m_bounds;
};

}  // namespace game
