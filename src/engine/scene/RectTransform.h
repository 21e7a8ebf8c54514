// The rectangle of a UI object, placed by anchors: fractions of the parent's rectangle that its edges hold on to.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Math.h"

namespace game {

class RectTransform {
public:
    explicit RectTransform(Entity& owner) : m_owner(owner) {}

    RectTransform& operator=(const RectTransform& o);  // Keeps its own owner.

    Vec2 AnchorMin() const { return m_anchorMin; }

    Vec2 AnchorMax() const { return m_anchorMax; }

    Vec2 Pivot() const { return m_pivot; }

    Vec2 AnchoredPosition() const { return m_position; }  // The pivot's offset from its point between the anchors.

    Vec2 SizeDelta() const { return m_size; }  // The size minus what the anchors span.

    void SetAnchors(Vec2 min, Vec2 max);  // Keeps AnchoredPosition and SizeDelta.
    void SetPivot(Vec2 pivot);
    void SetAnchoredPosition(Vec2 position);
    void SetSizeDelta(Vec2 size);

    Vec2 Size() const;
    void SetSize(Vec2 size);                   // Sets the actual size, whatever the anchors are.
    Area Local() const;                        // Returns the area around the pivot, in the object's own space.
    std::array<Vec2, 4> WorldCorners() const;  // The order is bottom left, top left, top right, bottom right.
    Area World() const;
    Vec2 OffsetMin() const;  // The offset of the lower left corner from the lower left anchor.
    Vec2 OffsetMax() const;
    void SetOffsets(Vec2 min, Vec2 max);

    void Stretch() {  // Makes it fill the parent.
        SetAnchors({0, 0}, {1, 1});
        SetOffsets({}, {});
    }

    uint32_t Changes() const { return m_changes; }  // It increases when the size may have changed.

    // A Change records what happened to one rectangle since the last TakeChanges. The layout uses it.
    struct Change {
        Ref<Entity> object;
        bool resized;
        bool children;  // A child was added, removed, switched on or off, or reordered.
        bool content;   // Its content may want another size.
    };

    static std::vector<Change> TakeChanges();

    void ContentChanged() { Note(CONTENT); }

    // "rect" in content files: { "to": "top", "at": [0, -90], "size": [860, 700] }. "to" is one of center, top,
    // bottom, left, right, topLeft, topRight, bottomLeft, bottomRight (the pivot goes there, too), fill, or fillTop,
    // fillBottom, fillLeft, fillRight for a band along an edge. "margins": [left, bottom, right, top] insets a fill.
    void Describe(Fields& f);

private:
    friend class Entity;
    Vec2 ParentSize() const;
    Vec2 LocalPosition() const;  // The pivot's offset from the parent's pivot.
    Vec2 Reference() const;      // The pivot's point between the anchors, relative to the parent's pivot.
    void Changed(bool size);

    enum : uint8_t { RESIZED = 1, CHILDREN = 2, CONTENT = 4 };

    void Note(uint8_t what);

    Entity& m_owner;
    Vec2 m_anchorMin{0.5f, 0.5f}, m_anchorMax{0.5f, 0.5f}, m_pivot{0.5f, 0.5f}, m_position, m_size{100, 100};
    uint32_t m_changes = 1;
    uint8_t m_noted = 0;
    Vec2 m_toldSize{-1, -1};  // The size that TakeChanges last reported.
};

}  // namespace game
