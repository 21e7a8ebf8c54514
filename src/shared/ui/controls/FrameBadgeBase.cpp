#include "shared/ui/controls/FrameBadgeBase.h"

#include "engine/core/Game.h"

namespace game::ui {

void FrameBadgeBase::SetBadge(const Ref<records::BadgeData>& badge, const Ref<records::IBadgeDataExtra>& extra) {
    constexpr int DEFAULT_FRAME_TYPE = 0;
    m_badge = badge;
    m_badgeExtra = extra;
    if (!extra && badge) m_badgeExtra = New<records::BadgeDataExtra>(DEFAULT_FRAME_TYPE, badge->frame, badge);
    UpdateBadge();
    UpdateFrame();
}

}  // namespace game::ui
