#include "framework/ui/scrolling/ScrollViewCulling.h"

#include "engine/core/Game.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/ScrollView.h"

namespace game::ui {

void ScrollViewCulling::OnStart() {
    m_scrollView = OwnerPtr()->FindInParents<game::ScrollView>();
    if (m_scrollView) m_scrollView->OnScrolled().Add(this, &ScrollViewCulling::OnScrolled);
    CheckCulling();
    RegisterLateUpdate();
}

void ScrollViewCulling::OnLateUpdate() {
    if (std::exchange(m_shouldUpdate, false)) CheckCulling();
}

void ScrollViewCulling::OnDestroyed() {
    SceneBehaviour::OnDestroyed();
    if (m_scrollView) m_scrollView->OnScrolled().Remove(this, &ScrollViewCulling::OnScrolled);
}

void ScrollViewCulling::Unregister(const Ref<CullTarget>& target) {
    std::erase_if(m_cullTargets, [&](auto& other) { return other.SameAs(target); });
}

void ScrollViewCulling::CheckCulling() {
    for (auto& target : std::vector(m_cullTargets))
        if (target) target->CheckCulling();
}

void ScrollViewCulling::Refresh() {
    if (!m_scrollView) m_scrollView = OwnerPtr()->FindInParents<game::ScrollView>();
    if (m_scrollView) CheckCulling();
}

COMPONENT(ScrollViewCulling);

void CullTarget::OnAwake() {
    m_graphic = Find<Graphic>();
    if (m_mode == Mode::DisableGraphic && !m_graphic)
        LogError("CullTarget: mode is DisableGraphic but no Graphic component was found on [" + OwnerPtr()->Name() +
                 "].");
}

void CullTarget::OnStart() {
    m_culling = OwnerPtr()->FindInParents<ScrollViewCulling>();
    if (m_culling) m_culling->Register(this);
    CheckCulling();
}

void CullTarget::OnDestroyed() {
    SceneBehaviour::OnDestroyed();
    if (m_culling) m_culling->Unregister(this);
}

bool CullTarget::IsInViewport() const {
    if (!m_culling->ScrollView()) {
        LogError("CullTarget: ScrollViewCulling has no ScrollRect, cannot compute viewport space.");
        return true;
    }
    auto viewport = m_culling->ScrollView()->Viewport();
    Affine toViewport = viewport->World().Inverse() * OwnerPtr()->World();
    return toViewport.Bounds(OwnerPtr()->Rect().Local()).Overlaps(viewport->Rect().Local());
}

void CullTarget::CheckCulling() {
    if (!m_culling) return;
    bool visible = IsInViewport();
    if (m_mode == Mode::DisableObject)
        OwnerPtr()->SetActive(visible);
    else if (m_graphic)
        m_graphic->SetEnabled(visible);
}

COMPONENT(CullTarget);

}  // namespace game::ui
