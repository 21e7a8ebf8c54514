// ScrollView: shows a part of a larger content, which a finger drags and pushes.
//   "ScrollView": { "content": "#Rows", "horizontal": false }
#pragma once
#include "engine/scene/AuthoredEvent.h"
#include "engine/ui/Pointer.h"

namespace game {

class ScrollView : public Component,
                   public IPotentialDrag,
                   public IDragBegin,
                   public IDrag,
                   public IDragEnd,
                   public IScroll {
public:
    ENUM_MEMBER(Edge, Elastic, Hard, None)  // what happens where the content ends

    // content, viewport, horizontal, vertical, edge, elasticity, inertia, deceleration, onScrolled
    void Describe(Fields& f) override;
    void OnStart() override;
    void OnLateFrame() override;
    void OnDisabled() override;
    void OnPotentialDrag(Pointer& pointer) override;
    void OnDragBegin(Pointer& pointer) override;
    void OnDrag(Pointer& pointer) override;
    void OnDragEnd(Pointer& pointer) override;
    void OnScroll(Pointer& pointer) override;

    const Ref<Entity>& Content() const { return m_content; }

    void SetContent(const Ref<Entity>& content) { m_content = content; }

    Ref<Entity> Viewport() const { return m_viewport ? m_viewport : Owner(); }

    bool IsHorizontal() const { return m_horizontal; }

    bool IsVertical() const { return m_vertical; }

    void SetDirections(bool horizontal, bool vertical);

    // 0 to 1 along each axis: (0, 0) shows the lower left end of the content, (0, 1) the upper left.
    Vec2 NormalizedPosition() const;
    void SetNormalizedPosition(Vec2 position);  // lays the content out first, if that is due
    void ScrollTo(const Ref<Entity>& item);     // as near to the middle as the ends allow

    void Stop() { m_velocity = {}; }

    Vec2 Velocity() const { return m_velocity; }  // canvas units a second

    bool IsDragged() const { return m_dragged; }

    // Where the content was when the drag began. Whoever moves the content meanwhile moves this, too.
    Vec2 DragStartPosition() const { return m_dragStart; }

    void SetDragStartPosition(Vec2 position) { m_dragStart = position; }

    AuthoredEvent<Vec2>& OnScrolled() { return m_onScrolled; }  // the new normalised position

private:
    Area View() const { return Viewport()->Rect().Local(); }

    Area InView(const Ref<Entity>& item) const;  // in the viewport's space
    Area ContentArea() const;                    // in the viewport's space; never smaller than the view
    Vec2 Excess(Vec2 moved = {}) const;          // how far the content's end would be inside the view
    void MoveContent(Vec2 position);             // along the free axes
    void Glide(float seconds);

    Ref<Entity> m_content, m_viewport;
    bool m_horizontal = true, m_vertical = true, m_inertia = true;
    Edge m_edge = Edge::Elastic;
    float m_elasticity = 0.1f;      // seconds, about, to spring back
    float m_deceleration = 0.135f;  // the part of the speed left after a second
    Vec2 m_velocity, m_dragStart, m_fingerStart, m_lastPosition;
    Vec2 m_told{-1, -1};
    bool m_dragged = false;
    int m_finger = 0;  // that drags; others do not
    AuthoredEvent<Vec2> m_onScrolled;
};

}  // namespace game
