// GroundMesh: the triangles of a Ground: the filling, the shade and rim along its border, and the edge pictures.
#pragma once
#include "engine/physics/Ground.h"

namespace game {

class GroundMesh {
public:
    explicit GroundMesh(const Ground& ground);

    const std::vector<Vec2>& Solid() const { return m_solid; }  // The outline of the filled area.

    std::vector<Vec2> Border() const;  // Returns the path as straight pieces.
    std::vector<Ground::Batch> Build();

private:
    struct Node {      // A point on the border.
        Vec2 at, out;  // The vector out points away from the solid, and is longer at corners.
        float along = 0, thickness = 1;
    };

    using Strip = std::vector<Node>;

    struct Line {   // One of several parallel lines along a strip.
        float out;  // World units from the border.
        uint32_t color;
        float v = 0;  // The texture coordinate across the strip.
    };

    void FindSolid();

    std::size_t Pieces() const { return m_line.size() - !m_closed; }

    Vec2 Direction(std::size_t piece) const;
    const PathPointData& DataOf(std::size_t piece) const;
    GroundSide SideOf(std::size_t piece) const;
    Strip MakeStrip(std::size_t from, std::size_t pieces) const;
    void FitBends(Strip& strip, float distance, bool onlyInwards) const;
    static void PointEnds(Strip& strip);
    void AddFill();
    void AddRim();
    void AddEdges();
    void AddEdge(GroundSide side, std::size_t from, std::size_t pieces);
    void AddBand(const Strip& strip, const std::vector<Line>& lines, const Ref<Texture>& texture = nullptr, float u = 0,
                 float uPerUnit = 0);
    Ground::Batch& BatchFor(const Ref<Texture>& texture, std::size_t vertices);

    const Ground& m_ground;
    const GroundMaterial& m_look;
    bool m_closed;
    float m_out;  // It is 1 if the solid is to the right of the path, and -1 if it is to the left.
    std::vector<PathSample> m_line;
    std::vector<Vec2> m_solid;
    std::vector<Ground::Batch> m_batches;
};

}  // namespace game
