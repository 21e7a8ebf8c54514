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
    ENUM_MEMBER(Edge, Elastic, Hard, None)  // Chooses what happens at the ends of the content.

    // The fields are content, viewport, horizontal, vertical, edge, elasticity, inertia, deceleration and onScrolled.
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

    // It runs from 0 to 1 along each axis. (0, 0) shows the lower left end of the content and (0, 1) the upper left.
    Vec2 NormalizedPosition() const;
    void SetNormalizedPosition(Vec2 position);  // Lays the content out first if that is pending.
    void ScrollTo(const Ref<Entity>& item);     // Brings the item as near to the centre as the ends allow.

    void Stop() { m_velocity = {}; }

    Vec2 Velocity() const { return m_velocity; }  // In canvas units per second.

    bool IsDragged() const { return m_dragged; }

    // This is where the content was when the drag began. Code that moves the content during a drag must move this too.
    Vec2 DragStartPosition() const { return m_dragStart; }

    void SetDragStartPosition(Vec2 position) { m_dragStart = position; }

    // Moves the content without disturbing a drag that is in progress or the speed that it leaves.
    void ShiftContent(Vec2 by);

    AuthoredEvent<Vec2>& OnScrolled() { return m_onScrolled; }  // Passes the new normalised position.

private:
    Area View() const { return Viewport()->Rect().Local(); }

    Area InView(const Ref<Entity>& item) const;  // In the viewport's space.
    Area ContentArea() const;                    // In the viewport's space. It is never smaller than the view.
    Vec2 Excess(Vec2 moved = {}) const;          // Returns how far the content's end would be inside the view.
    void MoveContent(Vec2 position);             // Moves only along the axes that scroll.
    void Glide(float seconds);

    Ref<Entity> m_content, m_viewport;
    bool m_horizontal = true, m_vertical = true, m_inertia = true;
    Edge m_edge = Edge::Elastic;
    float m_elasticity = 0.1f;      // Roughly the seconds that it takes to spring back.
    float m_deceleration = 0.135f;  // The fraction of the speed that is left after a second.
    Vec2 m_velocity, m_dragStart, m_fingerStart, m_lastPosition;
    Vec2 m_told{-1, -1}, m_toldPlace;
    bool m_dragged = false;
    int m_finger = 0;  // Only this finger drags; others are ignored.
    AuthoredEvent<Vec2> m_onScrolled;
};

}  // namespace game
