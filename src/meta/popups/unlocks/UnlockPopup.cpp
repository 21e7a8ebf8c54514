#include "meta/popups/unlocks/UnlockPopup.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/player/PlayerProfile.h"
#include "shared/contracts/signals/TutorialSignals.h"
#include "shared/ui/controls/FrameBadgeBase.h"
#include "shared/ui/popups/SpinnerPopup.h"

namespace game::popups {

using contracts::TutorialStepEvent;
using player::PlayerProfile;

void UnlockPopup::Describe(Fields& f) {
    Popup::Describe(f);
    f("m_frameBadge", m_frameBadge);
    f.Operation("Select", this, &UnlockPopup::Select);
}

void UnlockPopup::Setup(int avatarID) {
    if (auto badge = m_badgeSpriteMapping->GetPlayerBadge(avatarID))
        Setup(badge);
    else
        Close();
}

void UnlockPopup::Setup(const Ref<records::BadgeData>& unlockedBadge) {
    m_unlockedBadge = unlockedBadge;
    m_frameBadge->SetBadge(unlockedBadge);
    m_playerProfile->Unlock(PlayerProfile::UnlockType::PlayerBadge, unlockedBadge->id);
    audio::Core::PostEvent("ui/ui_reward_surprise_appear");
    Signals::Send(TutorialStepEvent{"MetaFeature", "AvatarUnlock", 0});
}

void UnlockPopup::Select() {
    if (!m_unlockedBadge) return Close();
    if (std::exchange(m_selected, true)) return;
    Signals::Send(TutorialStepEvent{"MetaFeature", "AvatarChange", 0});
    auto spinner = ui::PopupHost::Show<ui::SpinnerPopup>();
    auto& extra = m_unlockedBadge->ExtraData;
    int frameType = extra ? extra->AvatarFrameType() : Bits(records::AvatarFrameType::Default);
    m_playerProfile->UpdatePlayerAvatar(m_unlockedBadge->id, frameType, [self = Ref(this), spinner](bool) {
        Signals::Send<PlayerProfile::PlayerProfileUpdated>();
        if (spinner) spinner->Close();
        if (self) self->Close();
    });
}

bool UnlockPopup::ShowPopupPreview(int state) {
    if (state == 0) m_frameBadge->SetBadge(m_badgeSpriteMapping->GetPlayerBadge(/*id=*/9));
    return state == 0;
}

COMPONENT(UnlockPopup);

}  // namespace game::popups
