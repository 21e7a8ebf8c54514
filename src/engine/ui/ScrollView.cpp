/*
 * Scrolls content inside a viewport by finger, by wheel and by its own momentum. Excess measures
 * how far the content would lie beyond its ends, and the edge mode decides whether that is
 * ignored, cut off or sprung back. A drag sets the position directly while OnLateFrame derives a
 * velocity from it; after the release, Glide spends that velocity. OnLateFrame also reports the
 * new position to the listeners. Code that moves the content for other reasons must keep the drag
 * start and the last position in step, as ShiftContent does.
 */
#include "engine/ui/ScrollView.h"

#include "engine/core/Game.h"
#include "engine/ui/Layout.h"

namespace game {
namespace {

constexpr float WHEEL_STEP = 100;  // In canvas units for one notch of the wheel.
constexpr float AT_REST = 0.5f;    // In units, and in units a second. Nobody sees less.

// A critically damped spring that pulls an excess to zero, exact for any step.
void Spring(float& excess, float& velocity, float seconds, float elasticity) {
    // With elasticity 0.1 the pull is 20, so an excess of 100 at rest shrinks to about 41 after
    // 0.1 seconds. The lower bound prevents a division by zero.
    float pull = 2 / std::max(elasticity, 1e-3f), change = (velocity + pull * excess) * seconds;
    float left = std::exp(-pull * seconds);
    velocity = (velocity - pull * change) * left;
    excess = (excess + change) * left;
}

// The farther it is pulled beyond the end, the less it follows.
float Resist(float excess, float view) {
    // In a view of 1000, an excess of 100 shows as about 52 and one of 1000 as about 355. The
    // result approaches the size of the view without reaching it.
    return view > 0 ? (1 - 1 / (std::abs(excess) * 0.55f / view + 1)) * view * (excess < 0 ? -1.0f : 1.0f) : 0;
}

// The sign is such that subtracting the result brings the content back. In a view from 0 to 100,
// content from -250 to 80 gives -20, and content from 30 to 400 gives 30. Content must be at least
// as long as the view, which ContentArea ensures; otherwise both ends could be wrong at once.
float ExcessAlong(float low, float high, float viewLow, float viewHigh) {
    float excess = high < viewHigh ? high - viewHigh : low > viewLow ? low - viewLow : 0;
    return std::abs(excess) > 0.01f ? excess : 0;  // Rounding must not keep it moving.
}
}  // namespace

void ScrollView::Describe(Fields& f) {
    f("content", m_content)("viewport", m_viewport)("horizontal", m_horizontal)("vertical", m_vertical)("edge", m_edge);
    f("elasticity", m_elasticity)("inertia", m_inertia)("deceleration", m_deceleration)("onScrolled", m_onScrolled);
}

void ScrollView::OnStart() {
    // Otherwise the first drag could take the initial offset for movement.
    if (m_content) m_lastPosition = m_content->Rect().AnchoredPosition();
}

// A disabled component gets no pointer events, so the end of the drag would not arrive and has to
// be handled here.
void ScrollView::OnDisabled() {
    m_dragged = false;
    Stop();
}

void ScrollView::SetDirections(bool horizontal, bool vertical) {
    m_horizontal = horizontal;
    m_vertical = vertical;
}

Area ScrollView::InView(const Ref<Entity>& item) const {
    auto& e = *item;
    Affine place = e.Parent() == Viewport() ? Affine::Of(e.LocalPosition(), e.LocalAngle(), e.LocalScale())
                                            : Viewport()->World().Inverse() * e.World();  // This is less exact.
    return place.Bounds(e.Rect().Local());
}

// Content smaller than the view is treated as if it filled it, growing away from its pivot. With a
// view 500 high, content 300 high and a pivot at the top, the missing 200 go below, so the content
// rests at the top.
Area ScrollView::ContentArea() const {
    Area view = View();
    if (!m_content) return view;
    auto& rect = m_content->Rect();
    Area content = InView(m_content);
    Vec2 missing = view.Size() - content.Size();
    missing = {std::max(0.0f, missing.x), std::max(0.0f, missing.y)};
    return {content.min - missing * rect.Pivot(), content.max + missing * (Vec2(1, 1) - rect.Pivot())};
}

// Tests a movement without making it. A direction that is switched off has no excess.
Vec2 ScrollView::Excess(Vec2 moved) const {
    if (m_edge == Edge::None) return {};
    Area view = View(), content = ContentArea();
    content = {content.min + moved, content.max + moved};
    return {m_horizontal ? ExcessAlong(content.min.x, content.max.x, view.min.x, view.max.x) : 0,
            m_vertical ? ExcessAlong(content.min.y, content.max.y, view.min.y, view.max.y) : 0};
}

void ScrollView::MoveContent(Vec2 position) {
    // A position that is not finite is dropped, because later positions are computed from the
    // current one and would not recover.
    if (!m_content || !position.IsFinite()) return;
    auto& rect = m_content->Rect();
    Vec2 now = rect.AnchoredPosition();
    rect.SetAnchoredPosition({m_horizontal ? position.x : now.x, m_vertical ? position.y : now.y});
}

// Moves the content without it counting as scrolling: a running drag continues from the shifted
// place and the velocity sees no jump. The content must be set.
void ScrollView::ShiftContent(Vec2 by) {
    m_content->Rect().SetAnchoredPosition(m_content->Rect().AnchoredPosition() + by);
    m_dragStart += by;
    m_lastPosition += by;
}

// --- the finger

void ScrollView::OnPotentialDrag(Pointer&) { Stop(); }

void ScrollView::OnDragBegin(Pointer& pointer) {
    Vec2 way = pointer.position - pointer.pressPosition;
    // An exact diagonal is neither, so this view keeps it. A way of (30, 10) is sideways and goes
    // outwards if this view scrolls just vertically.
    bool sideways = std::abs(way.x) > std::abs(way.y), upright = std::abs(way.x) < std::abs(way.y);
    if ((sideways && !m_horizontal) || (upright && !m_vertical)) {  // The drag is for a view around this one.
        // The search starts at the parent so as not to find this view again. Without an outer
        // listener, the drag stays here.
        if (auto outer = Pointers::FindListener<IDrag>(Owner()->Parent())) {
            Pointers::HandDrag(pointer, outer);
            return;
        }
    }
    // A second finger does not take over a running drag.
    if (!m_content || m_dragged) return;
    m_dragged = true;
    m_finger = pointer.id;
    m_dragStart = m_content->Rect().AnchoredPosition();
    // Taken now and not at the press, so the content does not jump by the distance that the finger
    // needed to start the drag.
    m_fingerStart = pointer.On(*Viewport());
}

void ScrollView::OnDrag(Pointer& pointer) {
    if (!m_dragged || !m_content || pointer.id != m_finger) return;
    auto& rect = m_content->Rect();
    // Computed from the start of the drag instead of adding up steps, so the resistance is applied
    // once to the whole excess and does not build up.
    Vec2 position = m_dragStart + pointer.On(*Viewport()) - m_fingerStart;
    Vec2 excess = Excess(position - rect.AnchoredPosition()), view = View().Size();
    position -= excess;
    if (m_edge == Edge::Elastic) position += {Resist(excess.x, view.x), Resist(excess.y, view.y)};
    MoveContent(position);
}

void ScrollView::OnDragEnd(Pointer& pointer) {
    // The velocity is kept, and the content glides on from it.
    if (pointer.id == m_finger) m_dragged = false;
}

void ScrollView::OnScroll(Pointer& pointer) {
    if (!m_content) return;
    // A view that scrolls just horizontally turns the wheel's vertical notches into sideways
    // movement: one notch of +1 moves the content by -100 in x.
    Vec2 way = m_vertical ? Vec2(pointer.scrolled.x, -pointer.scrolled.y) : Vec2(-pointer.scrolled.y, 0);
    Vec2 moved = way * WHEEL_STEP;
    MoveContent(m_content->Rect().AnchoredPosition() + moved - Excess(moved));
}

// --- on its own

void ScrollView::Glide(float seconds) {
    Vec2 position = m_content->Rect().AnchoredPosition(), excess = Excess();
    auto glide = [&](float& at, float& velocity, float over) {
        if (over != 0 && m_edge == Edge::Elastic) {
            float left = over;
            Spring(left, velocity, seconds, m_elasticity);
            // Ends the spring exactly on the edge; otherwise it would creep on in invisible steps.
            if (std::abs(left) < AT_REST && std::abs(velocity) < 10 * AT_REST) left = velocity = 0;
            at += left - over;
        } else {
            // The power makes the slowdown independent of the frame rate: a deceleration of 0.25
            // halves the velocity in half a second. Without inertia it stops at once.
            velocity *= m_inertia ? std::pow(m_deceleration, seconds) : 0;
            if (std::abs(velocity) < AT_REST) velocity = 0;
            at += velocity * seconds;
        }
    };
    glide(position.x, m_velocity.x, excess.x);
    glide(position.y, m_velocity.y, excess.y);
    // The excess is measured for the step still to be made, so the content never shows beyond a
    // hard edge.
    if (m_edge == Edge::Hard) position -= Excess(position - m_content->Rect().AnchoredPosition());
    MoveContent(position);
}

void ScrollView::OnLateFrame() {
    if (!m_content) return;
    // Unscaled, so scrolling also works while the game's time is slowed or stopped. A step of zero
    // is skipped, as it would be divided by.
    float seconds = Time::UnscaledDelta();
    if (seconds > 0) {
        auto& rect = m_content->Rect();
        if (m_dragged) {
            Vec2 now = (rect.AnchoredPosition() - m_lastPosition) / seconds;
            // Smooths out uneven frames: at 60 frames a second, a new value counts for a sixth. A
            // finger that rests before it is lifted lets the velocity fade.
            m_velocity = Lerp(m_velocity, now, Clamp01(seconds * 10));
        } else if (m_velocity != Vec2() || Excess() != Vec2()) {
            Glide(seconds);
        }
        m_lastPosition = rect.AnchoredPosition();
    }
    // In a very long content, a visible move hardly changes the normalised position.
    Vec2 position = NormalizedPosition(), place = m_content->Rect().AnchoredPosition();
    // With 100000 units hidden, a move of 0.8 changes the normalised position by 0.000008, below
    // the first limit, but the second one notices it.
    if (Distance(position, m_told) < 1e-5f && Distance(place, m_toldPlace) < AT_REST) return;
    // Both are stored before the call, so a listener that moves the content is measured against
    // the reported place in the next frame.
    m_toldPlace = place;
    m_told = position;
    m_onScrolled(position);
}

// 0 is the left or lower end and 1 the right or upper one. If 1000 units are hidden and the
// content begins 250 before the view, the result is 0.25. It leaves this range while the content
// is pulled beyond an end, and is 0 when nothing is hidden.
Vec2 ScrollView::NormalizedPosition() const {
    Area view = View(), content = ContentArea();
    Vec2 hidden = content.Size() - view.Size(), before = view.min - content.min;
    return {hidden.x > 0.01f ? before.x / hidden.x : 0, hidden.y > 0.01f ? before.y / hidden.y : 0};
}

void ScrollView::SetNormalizedPosition(Vec2 position) {
    if (!m_content) return;
    // Pending layout could still change the content's size, so it is done before measuring.
    Layout::Update();
    Area view = View(), content = ContentArea();
    Vec2 hidden = content.Size() - view.Size();
    MoveContent(m_content->Rect().AnchoredPosition() + view.min - content.min - hidden * position);
}

void ScrollView::ScrollTo(const Ref<Entity>& item) {
    if (!m_content || !item) return;
    Layout::Update();
    // Brings the item to the middle of the view. Near an end, the excess is taken off again, so
    // the item then stays off centre.
    Vec2 moved = View().Center() - InView(item).Center();
    Stop();
    MoveContent(m_content->Rect().AnchoredPosition() + moved - Excess(moved));
}

COMPONENT(ScrollView);

}  // namespace game
