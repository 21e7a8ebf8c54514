// UnlockPopup presents a new avatar and lets the player wear it.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"
#include "shared/contracts/IRewardPopups.h"

namespace game::player {
class PlayerProfile;
}

namespace game::popups {

class UnlockPopup : public ui::Popup, public contracts::IUnlockPopup {
public:
    void Describe(Fields& f) override;
    bool ShowPopupPreview(int state) override;

    void BackButtonPress() override { Select(); }

    void Setup(int avatarID) override;  // The popup closes if there is no such avatar.
    void Setup(const Ref<records::BadgeData>& unlockedBadge);
    void Select();  // The popup closes after the server's answer, whatever that is.

private:
    Ref<ui::FrameBadgeBase> m_frameBadge;
    Ref<records::BadgeData> m_unlockedBadge;
    bool m_selected = false;
    Inject<player::PlayerProfile> m_playerProfile;
    Inject<records::IBadgeSpriteMapping> m_badgeSpriteMapping;
};

}  // namespace game::popups
