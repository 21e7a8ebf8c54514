/*
 * Converts between world, viewport and screen points and keeps the list of enabled cameras. World
 * points pass through the viewport, where (0.5, 0.5) is the camera's position, and are then scaled
 * by the screen's size. Cameras enter and leave the list as they are enabled and disabled.
 */
#include "engine/render/Camera.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"

namespace game {
namespace {
std::vector<Camera*> s_cameras;
Actions<> s_screenChanged;
}  // namespace

Actions<>& Screen::OnChanged() { return s_screenChanged; }

// A window of 1920 x 1080 is too wide: the width becomes 1080 * 3/4 = 810, from x = 555 to 1365.
// One of 400 x 1000 is too tall and keeps 934 of its height.
Area Screen::FitInto(Vec2 window) {
    constexpr float NARROWEST = 9 / 21.0f, WIDEST = 3 / 4.0f;
    Vec2 size(std::min(window.x, std::ceil(window.y * WIDEST)), std::min(window.y, std::ceil(window.x / NARROWEST)));
    Vec2 corner(std::floor((window.x - size.x) / 2), std::floor((window.y - size.y) / 2));
    return {corner, corner + size};
}

void Screen::SetSize(Vec2 pixels, std::optional<Area> safe) {
    s_size = pixels;
    s_safe = safe.value_or(Area({}, pixels));
    s_screenChanged();
}

STATIC_RESET(ForgetScreen) {
    // The listeners go first, so that SetSize, which fires the event, reaches none of them.
    s_screenChanged = {};
    Screen::SetSize(Screen::DEFAULT_SIZE);
}

void Camera::Describe(Fields& f) {
    f("size", m_size)("leastWidth", m_leastWidth)("depth", m_depth)("layers", m_layers)("background", m_background);
}

void Camera::OnEnabled() { s_cameras.push_back(this); }

void Camera::OnDisabled() { std::erase(s_cameras, this); }

std::vector<Ref<Camera>> Camera::All() {
    std::vector<Ref<Camera>> all(s_cameras.begin(), s_cameras.end());
    // A stable sort keeps cameras of equal depth in the order in which they were enabled.
    std::stable_sort(all.begin(), all.end(), [](auto& a, auto& b) { return a->m_depth < b->m_depth; });
    return all;
}

Ref<Camera> Camera::WithTag(std::string_view tag) {
    for (auto* c : s_cameras)
        if (c->OwnerPtr()->Tag() == tag) return c;
    return nullptr;
}

Area Camera::View() const { return Area::Around(OwnerPtr()->Position(), ViewSize()); }

Vec2 Camera::ToViewport(Vec2 world) const {
    // Moves first, then turns back. In a view of 4 x 8, a point 2 to the right of an unturned
    // camera gives (1, 0.5).
    Vec2 local = (world - OwnerPtr()->Position()).Turned(-OwnerPtr()->Angle()), view = ViewSize();
    return {local.x / view.x + 0.5f, local.y / view.y + 0.5f};
}

Vec2 Camera::FromViewport(Vec2 f) const {
    return OwnerPtr()->Position() + ((f - Vec2(0.5f, 0.5f)) * ViewSize()).Turned(OwnerPtr()->Angle());
}

Vec2 Camera::ToScreen(Vec2 world) const { return ToViewport(world) * Screen::Size(); }

Vec2 Camera::ToWorld(Vec2 p) const { return FromViewport({p.x / Screen::Size().x, p.y / Screen::Size().y}); }

COMPONENT(Camera);

}  // namespace game
