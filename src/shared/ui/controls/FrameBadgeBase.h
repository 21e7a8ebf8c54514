// FrameBadgeBase is the base of views that show a player's avatar in its frame.
#pragma once
#include "engine/scene/Component.h"
#include "foundation/records/Display.h"

namespace game::records {
struct NimbraPeakPlayerData;
}

namespace game::ui {

class FrameBadgeBase : public Component {
public:
    const Ref<records::BadgeData>& CurrentBadge() const { return m_badge; }

    // Without extra data the badge gets its own default frame.
    void SetBadge(const Ref<records::BadgeData>& badge, const Ref<records::IBadgeDataExtra>& extra = nullptr);

    virtual void UpdateBadge() {}

    virtual void UpdateFrame() {}

    virtual void SetNimbraPeakCrown(const records::NimbraPeakPlayerData& /*player*/) {}

    virtual void SetNimbraPeakCrown(bool /*showCrown*/, bool /*ignoreEventFlag*/) {}

protected:
    Ref<records::BadgeData> m_badge;
    Ref<records::IBadgeDataExtra> m_badgeExtra;
};

}  // namespace game::ui
