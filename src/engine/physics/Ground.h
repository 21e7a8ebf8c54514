// Ground: what levels stand on. A path becomes a filled shape, pictures along its edge and a collider.
//   "Ground": { "look": "ground/Meadow", "points": [ { "at": [-2, 0] }, { "at": [2, 0.3] }, { "at": [2, -3] } ] }
//   ground->ClearPath();  ground->InsertPoint(0, {...});  ...  ground->Rebuild();
// An open path is the surface of a ground that reaches down some way below it. The collider is a component of the same
// object, which may have settings of its own.
#pragma once
#include "engine/physics/Path.h"
#include "engine/render/Renderer.h"
#include "engine/render/Sprite.h"

namespace game {

// Which picture lies along an edge. ByAngle: that of the side which it faces.
ENUM(GroundSide, ByAngle, Top, Left, Right, Bottom)

struct PathPointData {  // how the edge looks from a point on
    GroundSide directionOverride = GroundSide::ByAngle;
    std::vector<int> cutOverrides;  // the first one: where in its picture an edge begins, in quarters
    float scale = 1;                // of its thickness

    void Describe(Fields& f) {
        f.Number("directionOverride", directionOverride)("cutOverrides", cutOverrides)("scale", scale);
    }
};

struct GroundPoint : PathPoint {
    PathPointData data;
    void Describe(Fields& f);
};

// Normal: within the path. Invert: around it, for caves; an inverted edge lies with its back to the front.
ENUM(PathSectionMode, Normal, Invert, None)
// Mesh3D stops nothing, but is found by whoever looks for ground at a point.
ENUM(PathColliderMode, None, Polygon2D, Edge2D, Mesh3D)

// How a kind of ground looks. Pictures are of those that repeat; a side without one has only the rim.
class GroundMaterial : public ConfigAsset {
public:
    void Describe(Fields& f) override;
    const Ref<Sprite>& Side(GroundSide side) const;
    Ref<Sprite> fill, top, left, right, bottom;
    Color color;                                      // of the filling
    Color rim{0, 0, 0, 0.6f}, shade{0, 0, 0, 0.35f};  // a line along the border, and what darkens towards it
    float rimWidth = 0.02f, shadeWidth = 0.25f;       // world units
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

    void Rebuild();  // after changes of all these

    const Ref<GroundMaterial>& Look() const { return m_look; }

    void SetLook(const Ref<GroundMaterial>& look);  // seen at once

    void Draw(Painter& painter) override;
    Area Bounds() const override;

private:
    struct Batch {
        Ref<Texture> texture;
        std::vector<Vertex> vertices;  // in the object's own space
        std::vector<uint16_t> indices;
    };

    friend GroundMesh;
    void BuildPicture(GroundMesh& mesh);
    void BuildCollider(const GroundMesh& mesh);

    std::vector<GroundPoint> m_points;
    bool m_closed = true;
    PathSectionMode m_fill = PathSectionMode::Normal, m_edge = PathSectionMode::Normal;
    PathColliderMode m_collider = PathColliderMode::Polygon2D;
    float m_depth = 1;  // how far an open path's ground reaches below its lowest point, an inverted one's around it
    Ref<GroundMaterial> m_look;

    std::vector<Batch> m_batches;
    std::vector<Vertex> m_placed;  // a batch in the world, while it is drawn
    Area m_bounds;
};

}  // namespace game
