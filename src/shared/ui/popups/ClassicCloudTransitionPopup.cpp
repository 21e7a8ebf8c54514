/*
 * Slides clouds between their anchors and points outside the screen, within the open and close
 * sequence of the base class. InitTransition stores an outside position for each cloud, and the
 * tweens apply a share of it: 0 is at the anchor, 1 is fully out.
 */
#include "shared/ui/popups/ClassicCloudTransitionPopup.h"

#include "engine/core/Game.h"

namespace game::ui {

void ClassicCloudTransitionPopup::Describe(Fields& f) {
    CloudTransitionPopup::Describe(f);
    f("m_cloudRoot", m_cloudRoot)("m_inOutCurve", m_inOutCurve);
}

void ClassicCloudTransitionPopup::Init(const Ref<PopupHost>& host, const Content& content) {
    CloudTransitionPopup::Init(host, content);
    InitTransition();  // The clouds must be outside before the first frame is drawn.
}

void ClassicCloudTransitionPopup::InitTransition() {
    Vec2 size = OwnerPtr()->Rect().Size();
    float distance = std::max(size.x, size.y) * MoveDistanceScale;
    // The base class calls this again a frame later, so old entries must go.
    m_clouds.clear();
    for (auto& anchor : m_cloudRoot->Children())
        m_clouds.emplace_back(anchor->Child(0), anchor->Rect().AnchoredPosition().Normalized() * distance);
    SetCloudsOut(1);
}

void ClassicCloudTransitionPopup::SetCloudsOut(float amount) {
    for (auto& [cloud, outside] : m_clouds) cloud->Rect().SetAnchoredPosition(outside * Clamp01(amount));
}

COMPONENT(ClassicCloudTransitionPopup);

}  // namespace game::ui
