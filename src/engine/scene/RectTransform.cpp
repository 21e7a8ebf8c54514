/*
 * Works out a UI rectangle from its anchors, pivot, position and size delta, and passes changes
 * on. Size() is computed on request from the parent's size. The setters store a value and call
 * Changed, which tells the owner that it moved and, after a size change, goes down to the
 * children. Note collects changed objects in s_changed until TakeChanges hands them out.
 */
#include "engine/core/Game.h"
#include "engine/scene/Entity.h"

namespace game {
namespace {
std::vector<Ref<Entity>> s_changed;

STATIC_RESET(ForgetChangedRects) { s_changed.clear(); }
}  // namespace

void RectTransform::Note(uint8_t what) {
    if (!m_owner.m_scene) return;  // It is a template, or a copy that is not yet in a scene.
    // A rectangle with notes is already listed, so this test must come before the flag is set.
    if (!m_noted) s_changed.push_back(&m_owner);
    m_noted |= what;
}

std::vector<RectTransform::Change> RectTransform::TakeChanges() {
    std::vector<Change> changes;
    for (auto& object : std::exchange(s_changed, {})) {
        if (!object) continue;
        auto& rect = *object->m_rect;
        auto noted = std::exchange(rect.m_noted, uint8_t());
        Vec2 size = rect.Size();
        // The size is compared with the last one told, so going from 100 to 120 and back between
        // two calls is no resize. The start value of -1, -1 makes a first report with an ordinary
        // size count as one.
        bool resized = std::exchange(rect.m_toldSize, size) != size;
        bool children = noted & CHILDREN, content = noted & CONTENT;
        if (resized || children || content) changes.push_back({object, resized, children, content});
    }
    return changes;
}

void RectTransform::Changed(bool size) {
    m_owner.Moved();
    if (!size) return;
    ++m_changes;
    Note(RESIZED);
    // Anchors that lie apart make the child's size depend on this one; otherwise only its place
    // does.
    for (auto& child : m_owner.m_children)
        if (child->m_rect) child->m_rect->Changed(child->m_rect->m_anchorMin != child->m_rect->m_anchorMax);
}

void RectTransform::SetAnchors(Vec2 min, Vec2 max) {
    if (min == m_anchorMin && max == m_anchorMax) return;
    m_anchorMin = min;
    m_anchorMax = max;
    Changed(true);
}

void RectTransform::SetPivot(Vec2 pivot) {
    if (std::exchange(m_pivot, pivot) != pivot) Changed(true);
}

void RectTransform::SetAnchoredPosition(Vec2 position) {
    if (std::exchange(m_position, position) != position) Changed(false);
}

void RectTransform::SetSizeDelta(Vec2 size) {
    if (std::exchange(m_size, size) != size) Changed(true);
}

Vec2 RectTransform::ParentSize() const {
    return m_owner.m_parent && m_owner.m_parent->m_rect ? m_owner.m_parent->m_rect->Size() : Vec2();
}

Vec2 RectTransform::Size() const {
    if (m_anchorMin == m_anchorMax) return m_size;
    // With a parent 800 wide, anchors from 0 to 1 and a size delta of -40, the width is 760.
    return (m_anchorMax - m_anchorMin) * ParentSize() + m_size;
}

void RectTransform::SetSize(Vec2 size) { SetSizeDelta(size - (m_anchorMax - m_anchorMin) * ParentSize()); }

Area RectTransform::Local() const {
    Vec2 size = Size(), min = -(m_pivot * size);
    return {min, min + size};
}

std::array<Vec2, 4> RectTransform::WorldCorners() const {
    Area r = Local();
    auto& w = m_owner.World();
    return {w * r.min, w * Vec2(r.min.x, r.max.y), w * r.max, w * Vec2(r.max.x, r.min.y)};
}

Area RectTransform::World() const { return m_owner.World().Bounds(Local()); }

// A parent 600 high with its pivot at .5 starts at -300. Anchors at 1 give -300 + 1 * 600 = 300,
// its upper edge.
Vec2 RectTransform::Reference() const {
    if (!m_owner.m_parent || !m_owner.m_parent->m_rect) return {};
    Area parent = m_owner.m_parent->m_rect->Local();
    return parent.min + (m_anchorMin + (m_anchorMax - m_anchorMin) * m_pivot) * parent.Size();
}

Vec2 RectTransform::LocalPosition() const { return Reference() + m_position; }

Vec2 RectTransform::OffsetMin() const { return m_position - m_size * m_pivot; }

Vec2 RectTransform::OffsetMax() const { return m_position + m_size * (Vec2(1, 1) - m_pivot); }

void RectTransform::SetOffsets(Vec2 min, Vec2 max) {
    // The size goes first, because the position is worked out from the new m_size: offsets 20 and
    // -20 with a pivot of .5 give size -40 and position 20 - 20 = 0.
    SetSizeDelta(max - min);
    SetAnchoredPosition(min + m_size * m_pivot);
}

RectTransform& RectTransform::operator=(const RectTransform& o) {
    m_anchorMin = o.m_anchorMin;
    m_anchorMax = o.m_anchorMax;
    m_pivot = o.m_pivot;
    m_position = o.m_position;
    m_size = o.m_size;
    Changed(true);
    return *this;
}

void RectTransform::Describe(Fields& f) {
    struct Place {
        const char* name;
        Vec2 min, max, pivot;
    };

    static const Place PLACES[] = {
        {"center", {.5f, .5f}, {.5f, .5f}, {.5f, .5f}}, {"top", {.5f, 1}, {.5f, 1}, {.5f, 1}},
        {"bottom", {.5f, 0}, {.5f, 0}, {.5f, 0}},       {"left", {0, .5f}, {0, .5f}, {0, .5f}},
        {"right", {1, .5f}, {1, .5f}, {1, .5f}},        {"topLeft", {0, 1}, {0, 1}, {0, 1}},
        {"topRight", {1, 1}, {1, 1}, {1, 1}},           {"bottomLeft", {0, 0}, {0, 0}, {0, 0}},
        {"bottomRight", {1, 0}, {1, 0}, {1, 0}},        {"fill", {0, 0}, {1, 1}, {.5f, .5f}},
        {"fillTop", {0, 1}, {1, 1}, {.5f, 1}},          {"fillBottom", {0, 0}, {1, 0}, {.5f, 0}},
        {"fillLeft", {0, 0}, {0, 1}, {0, .5f}},         {"fillRight", {1, 0}, {1, 1}, {1, .5f}}};
    // The order counts: "to" sets the start values, the single fields override them, and margins
    // come last because SetOffsets needs the final pivot.
    std::string to;
    f("to", to);
    if (!to.empty()) {
        auto place = std::find_if(std::begin(PLACES), std::end(PLACES), [&](auto& p) { return to == p.name; });
        if (place == std::end(PLACES)) f.Fail("a place such as \"top\" or \"fill\"", Json(to));
        m_anchorMin = place->min;
        m_anchorMax = place->max;
        m_pivot = place->pivot;
        m_position = {};
        // An axis that stretches fills its span exactly. The other keeps its size, so fillTop
        // turns 100 by 100 into 0 by 100.
        if (m_anchorMin.x != m_anchorMax.x) m_size.x = 0;
        if (m_anchorMin.y != m_anchorMax.y) m_size.y = 0;
    }
    std::optional<Area> margins;
    f("anchorMin", m_anchorMin)("anchorMax", m_anchorMax)("pivot", m_pivot)("at", m_position)("size", m_size);
    f("margins", margins);
    // Margins of [10, 20, 30, 40] become the offsets (10, 20) and (-30, -40).
    if (margins) SetOffsets(margins->min, -margins->max);
    Changed(true);
}

}  // namespace game
