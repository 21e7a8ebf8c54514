// GroundMesh: the triangles of a Ground: the filling, the shade and rim along its border, and the edge pictures.
#pragma once
#include "engine/physics/Ground.h"

namespace game {

class GroundMesh {
public:
    explicit GroundMesh(const Ground& ground);

    const std::vector<Vec2>& Solid() const { return m_solid; }  // the outline of what is filled

    std::vector<Vec2> Border() const;  // the path in straight pieces
    std::vector<Ground::Batch> Build();

private:
    struct Node {      // a place on the border
        Vec2 at, out;  // out: away from the solid, longer at corners
        float along = 0, thickness = 1;
    };

    using Strip = std::vector<Node>;

    struct Line {   // one of several side by side along a strip
        float out;  // world units from the border
        uint32_t color;
        float v = 0;  // of the picture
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
    float m_out;  // 1 where the solid lies to the right of the path, -1 to the left
    std::vector<PathSample> m_line;
    std::vector<Vec2> m_solid;
    std::vector<Ground::Batch> m_batches;
};

}  // namespace game
