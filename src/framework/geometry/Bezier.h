// Bezier: a smooth line through nodes, open or closed, for ground, flights and paths on the screen.
//   path.AddNode({0, 0}, {1, 0});   path.AddNode({3, 1}, {1, 0});   Vec3 p = path.GetPoint(0.5f, false);
// Its parameter runs from 0 to 1, the same part of it between any two nodes, however far apart they are.
#pragma once
#include "framework/data/Math.h"

namespace game::geometry {

struct BezierNode {
    ENUM_MEMBER(TangentType, None, Free, Mirrored)
    // The tangents start at the position and lead to the next and the previous node.
    Vec3 Position, Tangent0, Tangent1;
    TangentType TangentType0 = TangentType::Free, TangentType1 = TangentType::Free;
    void Describe(Fields& f);

    Vec3 ForwardTangent() const { return Tangent0; }

    Vec3 BackwardTangent() const { return Tangent1; }

    void SetForwardTangent(Vec3 tangent);  // If mirrored, the other one turns as well.
    void SetBackwardTangent(Vec3 tangent);
    void Set(Vec3 position, Vec3 tangent0, Vec3 tangent1);
    void SetTangentType(int index, TangentType type);  // 0: of the forward one, 1: of the backward one
};

struct Bezier {
    std::vector<BezierNode> Nodes;

    void Describe(Fields& f) { f("nodes", Nodes); }

    int Count() const { return static_cast<int>(Nodes.size()); }

    BezierNode* Item(int index);  // Returns null if there is none.

    const BezierNode* Item(int index) const { return const_cast<Bezier*>(this)->Item(index); }

    BezierNode& AddNode(Vec3 pos, Vec3 dir) { return AddNode(pos, dir, dir * -1); }

    BezierNode& AddNode(Vec3 pos, Vec3 dir0, Vec3 dir1);
    void RemoveNode(int index);
    void SwapNodes(int node1, int node2);
    void SetNodeIndex(int from, int to);  // Moves it step by step. After the last place comes the first.
    void ConfineToAxisSpace(data::Math::AxisSpace space);

    Vec3 GetPoint(float ct, bool loop, Vec3 root = {}) const;  // Returns zero for less than two nodes.
    Vec3 GetPointBetweenNodes(int node1index, int node2index, float t, Vec3 root = {}) const;
    Area GetBounds(Vec3 center) const;  // They hold the center, all nodes and the ends of their tangents.

    // Of the open line, measured in straight pieces.
    float GetArcLength(float start, float end, int numIntervals) const;
    float FindParameterByArcLength(float s, float tolerance) const;
};

}  // namespace game::geometry
