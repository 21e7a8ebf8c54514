#include "engine/ui/Canvas.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"

namespace game {
namespace {
std::vector<Canvas*> s_canvases;
}

void Canvas::Describe(Fields& f) {
    SortingGroup::Describe(f);
    f("overrideSorting", m_overrideSorting)("camera", m_camera)("design", m_design)("fill", m_fill);
}

void Canvas::OnEnabled() {
    SortingGroup::OnEnabled();
    s_canvases.push_back(this);
    Fit();
}

void Canvas::OnDisabled() {
    SortingGroup::OnDisabled();
    std::erase(s_canvases, this);
}

Ref<Canvas> Canvas::Of(const Entity& entity) {
    for (auto* e = &entity; e; e = e->Parent().Ptr())
        if (auto canvas = e->Find<Canvas>(); canvas && canvas->IsActiveAndEnabled()) return canvas;
    return nullptr;
}

Ref<Canvas> Canvas::RootOf(const Entity& entity) {
    auto canvas = Of(entity);
    return canvas ? canvas->Root() : nullptr;
}

Ref<Canvas> Canvas::Root() const {
    Ref<Canvas> root(const_cast<Canvas*>(this));
    for (auto e = OwnerPtr()->Parent(); e; e = e->Parent())
        if (auto canvas = e->Find<Canvas>(); canvas && canvas->IsActiveAndEnabled()) root = canvas;
    return root;
}

bool Canvas::IsRoot() const {
    auto parent = OwnerPtr()->Parent();
    return !parent || !Of(*parent);
}

SortingGroup::Rank Canvas::GetRank() const {
    if (m_overrideSorting) return Rank::Outermost;
    return IsRoot() ? Rank::Nested : Rank::Ignored;
}

Ref<Camera> Canvas::GetCamera() const {
    auto root = Root();
    if (root->m_camera) return root->m_camera;
    if (auto tagged = Camera::WithTag("UICamera")) return tagged;
    Ref<Camera> topmost;
    for (auto& camera : Camera::All())
        if (camera->Mask() >> root->OwnerPtr()->Layer() & 1) topmost = camera;
    return topmost;
}

void Canvas::SetCamera(const Ref<Camera>& camera) {
    Root()->m_camera = camera;
    Root()->Fit();
}

float Canvas::ScaleFactor() const {
    auto root = Root();
    if (!root->m_fill) {
        auto camera = root->GetCamera();
        return camera ? root->OwnerPtr()->WorldScale().x * Screen::Size().y / camera->ViewSize().y : 1;
    }
    return std::min(Screen::Size().x / root->m_design.x, Screen::Size().y / root->m_design.y);
}

Vec2 Canvas::FromScreen(Vec2 pixel) const {
    auto camera = GetCamera();
    return camera ? OwnerPtr()->ToLocal(camera->ToWorld(pixel)) : (pixel - Screen::Size() * 0.5f) / ScaleFactor();
}

Vec2 Canvas::ToScreen(Vec2 point) const {
    auto camera = GetCamera();
    return camera ? camera->ToScreen(OwnerPtr()->ToWorld(point)) : point * ScaleFactor() + Screen::Size() * 0.5f;
}

void Canvas::Fit() {
    if (!m_fill) return;
    auto& e = *OwnerPtr();
    for (auto above = e.Parent(); above; above = above->Parent())
        if (above->Find<Canvas>()) return;  // It keeps its place there, also while that canvas is switched off.
    Vec2 size = m_design;
    if (Screen::Aspect() > size.x / size.y)
        size.x = size.y * Screen::Aspect();
    else
        size.y = size.x / Screen::Aspect();
    e.Rect().SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    e.Rect().SetPivot({0.5f, 0.5f});
    e.Rect().SetSizeDelta(size);
    auto camera = GetCamera();
    if (!camera) return;
    auto parent = e.Parent();
    e.SetPositionAndAngle(camera->OwnerPtr()->Position(), camera->OwnerPtr()->Angle());
    e.SetLocalScale(camera->ViewSize().y / size.y / (parent ? parent->WorldScale().x : 1));
}

void Canvas::FitAll() {
    for (auto& canvas : std::vector<Ref<Canvas>>(s_canvases.begin(), s_canvases.end())) canvas->Fit();
}

COMPONENT_ORDERED(Canvas, -100);  // Whatever awakes below it finds its final size.
COMPONENT(Raycaster);

void SafeArea::OnEnabled() {
    Screen::OnChanged().Add(this, &SafeArea::Fit);
    Fit();
}

void SafeArea::OnDisabled() { Screen::OnChanged().Remove(this, &SafeArea::Fit); }

void SafeArea::Fit() {
    auto canvas = Canvas::RootOf(*OwnerPtr());
    if (!canvas) return;
    Area safe = Screen::SafeArea();
    float scale = canvas->ScaleFactor();
    OwnerPtr()->Rect().SetAnchors({0, 0}, {1, 1});
    OwnerPtr()->Rect().SetOffsets(safe.min / scale, (safe.max - Screen::Size()) / scale);
}

COMPONENT(SafeArea);

}  // namespace game
